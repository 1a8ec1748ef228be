/*
 * Draws bar numbers at their places in a system, and stores and reads the items that set a number.
 * An item's own number goes straight to DrawNumber, while the number of a plain bar or the range
 * of a multirest must first pass ShowsNumber. Both ways fill a Drawing, from which DrawNumber
 * works out text, style, alignment and height before it hands a callback to StaveSigns for each
 * place of the style. The system state answers for the first bar, section starts and the left
 * edge, so it must stand at the bar being drawn.
 */
#include "score/bars/bar_number.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/system_item_positions.h"
#include "score/bars/system_places.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave_base.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/text/styled_string.h"

#include <algorithm>

namespace {

// "BarNumberFreq": which bars show their numbers.
enum Frequency : int32_t { EveryBar, EveryFifth, EveryTenth, EverySystem };
// "MultiRestBarNumberStyle"
enum MultirestStyle : int32_t { LikeFirstBar, WholeRange };
// "AlignmentOfBarNumbersAtStartOfSystem"
enum StartAlignment : int32_t { LeftAtStart, LikeElsewhere, StyleAtStart };

struct Drawing {
    DrawRequest request;
    int first;
    int last;
    int x;
    // Kept apart from x because DrawNumber can replace x with the start of the system; dx is added
    // after that and still counts.
    int dx;
    int dy;
    bool centred = false;
};

// A multirest that shows a range passes under each of the four frequencies. Any other bar depends
// on the section rule first and then on the frequency.
bool ShowsNumber(const Drawing& drawing, const MusicOptions& rules, const PartSelection& part,
                 const SystemStaveState& state) {
    const bool isRange =
        drawing.first != drawing.last && rules.GetMultiRestBarNumberStyle(part) != LikeFirstBar;
    const bool atSection = state.IsAtSectionStart();
    const bool sectionShown = atSection && rules.GetBarNumbersAtSectionStart(part);
    // The section rule can withhold a number even under EveryBar or at the first bar of a system,
    // but not a range.
    if (atSection && !sectionShown && !isRange) return false;
    const bool always = isRange || sectionShown;
    switch (rules.GetBarNumberFreq(part)) {
    case EveryBar:
        return true;
    case EveryFifth:
        // A single bar 7 is left out, as 7 % 5 is 2, while a range from 7 to 10 is shown.
        return always || drawing.first % 5 == 0;
    case EveryTenth:
        return always || drawing.first % 10 == 0;
    case EverySystem:
        // A section start that shows its number elsewhere gains nothing here: it still has to be
        // the first bar of the system.
        return isRange || state.IsAtFirstBar();
    default:
        return false;
    }
}

String TextOf(const Drawing& drawing, const MusicOptions& rules, const PartSelection& part) {
    const String first(drawing.first);
    // A style value other than the two named ones passes as a range in ShowsNumber, yet writes
    // just the first number here. Only WholeRange joins both, as in 5–8.
    if (drawing.first == drawing.last || rules.GetMultiRestBarNumberStyle(part) != WholeRange)
        return first;
    return first + u"\u2013" + String(drawing.last);
}

// How far a box reaches below the digits: that much higher it is as clear of clefs as they are.
int GetRoomOfBox(const StyledString& text, const PartSelection& part) {
    const TextStyle& style = *text.GetTextStyle();
    if (!style.HasFlag(TextStyle::Box) && !style.HasFlag(TextStyle::Circle)) return 0;
    constexpr int percent = 100;
    const TextExtents size = text.Measure(part);
    // The margin is a percentage of the text height: depth 40, height 200 and a bottom margin of
    // 10 give 40 + 20 = 60.
    return size.depth + size.height * style.GetMargins().bottom / percent;
}

void DrawNumber(const Drawing& drawing, MusicPainter& painter, SystemStaveState& state) {
    const MusicOptions& rules = *painter.GetEngravingRules();
    const PartSelection& part = painter.GetPart();
    const StyleTable<TextStyle>& styles = painter.GetMusic()->GetHouseStyle().TextStyles();
    TextStyle* style = styles.Find(rules.GetBarNumberTextStyleId(part));
    if (!style) style = styles.Find(StyleIds::TextSystemBarnumber); // the other was deleted
    if (!style) return;
    const StyledString text(TextOf(drawing, rules, part), style);

    using Align = TextStyle::Align;
    Align alignment = drawing.centred ? Align::Centre : style->GetAlignment();
    int x = drawing.x;
    const int32_t atStart = rules.GetAlignmentOfBarNumbersAtStartOfSystem(part);
    // In the first bar of a system the number moves to the system's start, unless it is centred,
    // aligned right or ruled to be as elsewhere. LeftAtStart also changes the alignment, whereas
    // StyleAtStart keeps that of the style.
    if (!drawing.centred && state.IsAtFirstBar() && !rules.GetCentreBarNumbers(part) &&
        alignment != Align::Right && atStart != LikeElsewhere) {
        x = state.GetStartX();
        if (atStart == LeftAtStart) alignment = Align::Left;
    }
    // Tests the final alignment: a style that centres gets its default offset after all once
    // LeftAtStart has made it left-aligned.
    if (alignment != Align::Centre) {
        const EditableTypeOptions& place = style->GetDefaultPosition();
        x += part.part == kFullScore ? place.DefaultDx : place.DefaultDxInParts;
    }

    for (const auto& [stave, place] : PlacesOfStyle(*style, state)) {
        const StaveType* const type = state.GetStaveTypeOf(*stave);
        const int height = type ? type->Height() : 0;
        const bool countsFromStave = style->GetSnapType() == TextStyle::Snap::AboveStave ||
                                     style->GetSnapType() == TextStyle::Snap::OverStaveHeight;
        // Only styles that measure from the stave need the mirrored height; the others keep their
        // own default even below the system.
        const bool isBelow = place == SystemItemPositions::kBelowSystem && countsFromStave;
        constexpr int usualHeight = 128; // of five lines: as far below any other last line
        int y = drawing.dy + style->GetDefaultY(part, isBelow ? usualHeight : height) +
                GetRoomOfBox(text, part);
        // Under a stave of height 128 this takes off 256 plus the text height. At height 64 it
        // takes off (128 - 64) / 2 = 32 less; taller staves change nothing, because the difference
        // stops at 0.
        if (isBelow)
            y -= 2 * usualHeight + text.Measure(part).FullHeight() -
                 std::max(usualHeight - height, 0) / 2;
        const StaveOrigin origin(painter, *stave, style->GetSizes() > 1);
        // Any vertical offset, however small, turns the sign from BarNumber into Fixed.
        const SignKind kind = drawing.dy == 0 ? SignKind::BarNumber : SignKind::Fixed;
        const PagePoint point{x + drawing.dx, y};
        // The callback has its own copies of text, point and alignment but refers to the painter,
        // so it must not outlive it.
        StaveSigns::Draw(stave->signs, painter,
                         {.kind = kind,
                          .isAbove = y > 0,
                          .type = style->CountsFromLines() && !isBelow ? nullptr : type},
                         [=, &painter, request = drawing.request] {
                             text.Draw(request, painter, point, {.alignment = alignment});
                         });
    }
}

} // namespace

void BarNumber::DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const {
    // x holds the offset of the item already.
    DrawNumber({.request = {.item = this},
                .first = number_,
                .last = number_,
                .x = x,
                .dx = 0,
                .dy = GetDy(painter.GetPart())},
               painter, state);
}

void AddHiddenNumber(Bar& bar, int number, const EditContext& edit) {
    auto hidden = std::make_shared<BarNumber>(number);
    // Hidden before it joins the bar and with an empty context, so the caller's edit receives only
    // the adding of the item.
    hidden->Hide(BarEditContext(EditContext(), 0));
    bar.AddItemUndoable(std::move(hidden), edit);
}

void DrawBarNumberOfBar(int first, int last, int x, bool centred, MusicPainter& painter,
                        SystemStaveState& state) {
    constexpr uint8_t numberOfBar = 2; // which part of the bar's record the number is
    const BarSpacing& bar = painter.GetBar()->GetSpacing();
    const PartSelection& part = painter.GetPart();
    const Drawing drawing{
        .request = {.item = &bar, .flags = DrawRequest::Selectable, .subPart = numberOfBar},
        .first = first,
        .last = last,
        .x = x,
        .dx = bar.GetBarNumDx(part.part),
        .dy = bar.GetBarNumDy(part.part),
        .centred = centred};
    // The frequency rules apply to these numbers only; a BarNumber item is drawn without asking
    // them.
    if (ShowsNumber(drawing, *painter.GetEngravingRules(), part, state))
        DrawNumber(drawing, painter, state);
}

// Read takes the fields in this same order, including the empty section, so a change here needs
// its counterpart there.
void BarNumber::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    stream.Int16(u"Number", number_);
    stream.Bool(u"Shown", shown_);
    stream.SizedSection([] {});
}

void BarNumber::Read(ScoreInStream& stream) {
    Item::Read(stream);
    stream.Int16(u"Number", number_);
    stream.Bool(u"Shown", shown_);
    stream.SizedSection([] {});
    // Shown counts only in files from before 3, 3, where false hides the item. In later ones the
    // value is read and kept without effect on hiding.
    if (!stream.IsFrom(3, 3) && !shown_) Hide(BarEditContext(EditContext(), 0));
    if (stream.IsFrom(27, 27)) return;
    // Older versions let numbers stray.
    const auto limited = [](int16_t dy) {
        constexpr int16_t limit = 96;
        return std::clamp<int16_t>(dy, -limit, limit);
    };
    // The limited heights go into a new map, since the loop still reads the old one. A height of
    // 150 becomes 96 and one of -200 becomes -96, in the default as in each part's override.
    PartMap<int16_t> heights(limited(DyMap().Default()));
    for (const auto& [part, dy] : DyMap().Overrides())
        heights.Set(PartSelection(part), limited(dy));
    DyMap() = std::move(heights);
}
