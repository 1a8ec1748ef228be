/*
 * Lists the line styles of a score for staves or for the whole system, and draws a sample of each
 * in its row. Fill builds the rows: first the styles of a fixed order, then the others in the
 * order of the style table, and last the widths kept for keys. Rows hold style ids, and GetStyle
 * looks the style up in the house style at each call. The owner must call Fill again after adding
 * or deleting a style. DrawStyle measures a sample before it paints it, to centre it in the row.
 */
#include "dialogs/styles/line_style_list_control.h"

#include "commands/command.h"
#include "commands/vellomar_command_set.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/painting/ink.h"
#include "score/painting/music_painter.h"

#include <algorithm>
#include <span>

namespace {

constexpr int kScale = 4;

// These come first, in this order.
constexpr const WChar* kStaffLines[] = {
    u"line.staff.slur.up", u"line.staff.slur.down", u"line.staff.hairpin.crescendo",
    u"line.staff.hairpin.diminuendo", u"line.staff.trill", u"line.staff.octava.plus8",
    u"line.staff.octava.minus8", u"line.staff.octava.plus15", u"line.staff.octava.minus15",
    u"line.staff.arpeggio", u"line.staff.arpeggio.up", u"line.staff.arpeggio.down",
    u"line.staff.gliss.wavy", u"line.staff.gliss.straight", u"line.staff.plain", u"line.staff.bend",
    u"line.staff.box", u"line.staff.beam", u"line.staff.pedal", u"line.staff.tuplet",
    u"line.staff.lyric", u"line.staff.pedal.noline", u"line.staff.pedal.lift",
    u"line.staff.pedal.lift.again", u"line.staff.pedal.lift.finally",
    u"line.staff.bracket.vertical", u"line.staff.bracket.vertical.2",
    u"line.staff.bracket.above.start", u"line.staff.bracket.above", u"line.staff.bracket.above.end",
    u"line.staff.bracket.below.start", u"line.staff.bracket.below", u"line.staff.bracket.below.end",
    u"line.staff.vertical", u"line.staff.dashed.vertical", u"line.staff.dashed",
    u"line.staff.dotted", u"line.staff.arrow.black.vertical", u"line.staff.arrow.black.right",
    u"line.staff.arrow.black.right.left", u"line.staff.arrow.black.right.dashed",
    u"line.staff.arrow.white.vertical", u"line.staff.arrow.white.right",
    u"line.staff.arrow.white.right.left", u"line.staff.arrow.white.right.dashed",
    u"line.staff.slur.up.dashed", u"line.staff.slur.down.dashed", u"line.staff.slur.up.dotted",
    u"line.staff.slur.down.dotted", u"line.staff.slur.up.bracketed",
    u"line.staff.slur.down.bracketed", u"line.staff.hairpin.crescendo.fromsilence",
    u"line.staff.hairpin.diminuendo.tosilence", u"line.staff.hairpin.crescendo.dashed",
    u"line.staff.hairpin.diminuendo.dashed", u"line.staff.hairpin.crescendo.dotted",
    u"line.staff.hairpin.diminuendo.dotted", u"line.staff.hairpin.crescendo.bracketed",
    u"line.staff.hairpin.diminuendo.bracketed", u"line.staff.port.straight", u"line.staff.vibrato",
    u"line.staff.vibrato.wide", u"line.staff.vibrato.bar", u"line.staff.slide",
    u"line.staff.harmonics", u"line.staff.rake", u"line.staff.bend.hold",
    u"line.staff.harmonic.artificial", u"line.staff.harmonic.harp", u"line.staff.harmonic.pinch",
    u"line.staff.harmonic.touch", u"line.staff.mute.palm", u"line.staff.pick.scrape",
    u"line.staff.letring", u"line.staff.guitareffect", u"line.staff.string.above.1",
    u"line.staff.string.below.1", u"line.staff.string.above.2", u"line.staff.string.below.2",
    u"line.staff.string.above.3", u"line.staff.string.below.3", u"line.staff.string.above.4",
    u"line.staff.string.below.4", u"line.staff.string.above.5", u"line.staff.string.below.5",
    u"line.staff.string.above.6", u"line.staff.string.below.6", u"line.staff.string.above.7",
    u"line.staff.string.below.7", u"line.staff.string.above.8", u"line.staff.string.below.8",
};
// For this list too the order here is the order of the rows; an id that the score lacks is passed
// over.
constexpr const WChar* kSystemLines[] = {
    u"line.system.repeat.1st", u"line.system.repeat.1st_n_2nd", u"line.system.repeat.2nd",
    u"line.system.repeat.2nd.closed", u"line.system.repeat.3rd", u"line.system.repeat.closed",
    u"line.system.repeat.open", u"line.system.dashed", u"line.system.dashed.wide",
    u"line.system.tempo.arrowright", u"line.system.tempo.rit", u"line.system.tempo.rall",
    u"line.system.tempo.accel", u"line.system.tempo.rit.textonly",
    u"line.system.tempo.rall.textonly", u"line.system.tempo.accel.textonly",
    u"line.system.tempo.rit.poco", u"line.system.tempo.rall.poco", u"line.system.tempo.accel.poco",
    u"line.system.tempo.rit.poco.textonly", u"line.system.tempo.rall.poco.textonly",
    u"line.system.tempo.accel.poco.textonly", u"line.system.tempo.rit.molto",
    u"line.system.tempo.rall.molto", u"line.system.tempo.accel.molto",
    u"line.system.tempo.rit.molto.textonly", u"line.system.tempo.rall.molto.textonly",
    u"line.system.tempo.accel.molto.textonly", u"line.system.tempo.rit.italic",
    u"line.system.tempo.rall.italic", u"line.system.tempo.accel.italic",
    u"line.system.tempo.rit.italic.textonly", u"line.system.tempo.rall.italic.textonly",
    u"line.system.tempo.accel.italic.textonly",
};
// Notes have them, not the user.
constexpr const WChar* kOtherLines[] = {u"line.staff.tie", u"line.staff.arrow"};

bool Contains(std::span<const WChar* const> ids, const StyleId& id) {
    return std::ranges::any_of(ids, [&](const WChar* each) { return id.Text() == each; });
}

// Where a line of the style shows best in a row.
struct Ends {
    PagePoint from;
    PagePoint to;
};
// The category goes before Vertical. Sloping lines run down towards the far corner, upright ones
// down the middle and the rest across the middle. With width 400 and height 132, left is 40 and
// right is 360; a glissando goes from 26 down to 105, an upright line from 16 to 115, and a plain
// one stays at 66.
Ends GetEnds(const LineStyle& style, int width, int height) {
    const int left = width / 10;
    const int right = width * 9 / 10;
    switch (style.Category) {
    case LineCategory::Glissando:
    case LineCategory::Box:
    case LineCategory::Beam:
        return {{left, height / 5}, {right, height * 4 / 5}};
    default:
        if (style.Vertical) return {{width / 2, height / 8}, {width / 2, height * 7 / 8}};
        return {{left, height / 2}, {right, height / 2}};
    }
}

bool CanBeCreated(const LineStyle& style) {
    return style.Category != LineCategory::Tuplet && style.Category != LineCategory::Lyric;
}

bool IsHairpin(const LineStyle& style) {
    return style.Category == LineCategory::Crescendo || style.Category == LineCategory::Diminuendo;
}

// The two kinds of hairpin count as one. Otherwise the category decides, so the relation carries
// over from neighbour to neighbour, and FindKeyRooms needs to compare only adjacent rows.
bool AreAlike(const LineStyle& one, const LineStyle& other) {
    return one.Category == other.Category || (IsHairpin(one) && IsHairpin(other));
}

} // namespace

LineStyleListControl::LineStyleListControl(EventWindow* dialog, ListViewControlCallback* callback,
                                           int id, Music& music, bool isForStaves, Shown shown,
                                           const VellomarCommandSet* commands)
    : StyleIdListControl(dialog, callback, id, music, kScale,
                         commands ? &commands->GetShortcutMap() : nullptr),
      isForStaves_(isForStaves), shown_(shown), commands_(commands) {
    // The members above must be set by now, as Fill reads isForStaves_ and shown_.
    Fill();
}

void LineStyleListControl::Fill() {
    ClearItems();
    const StyleTable<LineStyle>& styles = GetMusic().GetHouseStyle().LineStyles();
    const std::span<const WChar* const> first =
        isForStaves_ ? std::span<const WChar* const>(kStaffLines) : kSystemLines;
    // Find gives null for a style that this score does not have, and no row is made for it.
    for (const WChar* const id : first)
        if (const LineStyle* const style = styles.Find(StyleId(String(id)))) AddRow(*style);
    for (const auto& style : styles) {
        const bool isHere = style->IsStaffLine() == isForStaves_;
        // Styles of the fixed order have had their turn above, so they must not get a second row
        // here. Those of kOtherLines are left out even when all styles are shown.
        if (isHere && !Contains(first, style->GetId()) && !Contains(kOtherLines, style->GetId()))
            AddRow(*style);
    }
    // Comes last, since it needs the finished rows: keyRooms_ has one entry for each.
    FindKeyRooms();
}

void LineStyleListControl::AddRow(const LineStyle& style) {
    if (shown_ == Shown::All || CanBeCreated(style)) AddStyleId(GetItemCount(), style.GetId());
}

// Lines of one kind that follow each other are drawn equally long, whatever their keys are.
void LineStyleListControl::FindKeyRooms() {
    const int count = GetItemCount();
    // GetKeyRoom indexes this by row without a check, so its length must equal the number of rows.
    keyRooms_.assign(static_cast<size_t>(count), 0);
    // Each turn takes one run of alike rows, from start up to but not including end, and gives
    // them the widest key of the run. Keys of 10, 30 and 12 for a crescendo, a diminuendo and a
    // slur give 30, 30 and 12. The do loop measures at least one row, so start moves on every
    // time.
    for (int start = 0, end = 0; start < count; start = end) {
        int room = 0;
        do
            room = std::max(room, MeasureKey(end++));
        while (end < count && AreAlike(*GetStyle(end - 1), *GetStyle(end)));
        std::fill(keyRooms_.begin() + start, keyRooms_.begin() + end, room);
    }
}

LineStyle* LineStyleListControl::GetStyle(int row) const {
    return GetMusic().GetHouseStyle().LineStyles().Find(GetStyleId(row));
}

// LineStylesDialog takes null from here as nothing selected in this list.
LineStyle* LineStyleListControl::GetSelectedStyle() const {
    return GetStyle(GetSelectedIndex());
}

// Those two come with the words and the tuplets that are created.
int LineStyleListControl::GetEntryCommand(int row) const {
    const StyleId id = GetStyleId(row);
    if (id == StyleIds::LineStaffLyric) return Command::LyricsLine1;
    if (id == StyleIds::LineStaffTuplet) return Command::Triplet;
    return commands_->FindCommandByStyleId(id);
}

void LineStyleListControl::DrawStyle(MusicPainter& painter, const StyleId& id, int width,
                                     int height) {
    LineStyle* const style = GetMusic().GetHouseStyle().LineStyles().Find(id);
    if (!style) return;
    auto [from, to] = GetEnds(*style, width, height);
    InkBox ink;
    {
        // The first drawing only collects the extent of the ink. The block ends the measuring
        // before the same line is drawn to be seen.
        const InkScope measuring(painter, &ink, InkScope::Use::Measure);
        Line::DrawStyleSample(*style, from, to, painter);
    }
    // Curves, captions and signs reach further to one side than to the other.
    const int toMiddle = ink.IsEmpty() ? 0 : (height - ink.Get().top - ink.Get().bottom) / 2;
    // Both ends move equally, so the slope stays. With height 132 and ink from 30 to 70, the shift
    // is (132 - 100) / 2 = 16; the ink then reaches from 46 to 86, with 46 left on both sides.
    // Without ink the shift is 0.
    from.y += toMiddle;
    to.y += toMiddle;
    Line::DrawStyleSample(*style, from, to, painter);
}
