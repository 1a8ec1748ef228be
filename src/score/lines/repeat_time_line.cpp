/*
 * Handles the brackets over the endings of a repeat: which passes they are played in, whether they
 * are the last ending, and how they are drawn. Passes are read from the caption of the line style
 * and kept as one bit for each pass. They go into a repeat marker together with the length and the
 * last-ending flag. The marker holds copies, so the setters here update or rebuild it after a
 * change. Drawing moves the outer edges to the barlines without touching the stored line.
 */
#include "score/lines/repeat_time_line.h"

#include "core/resources/res_id.h"
#include "core/text/regular_expression.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/bars/system_places.h"
#include "score/bit_mask192.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/symbol.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/repeat_marker.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/text/styled_string.h"
#include "score/undo/set_property.h"
#include "texts/score.h"

#include <algorithm>

namespace {

// The name of the last-ending flag among recorded properties. SetLastTimeEnding records with it
// and ApplyPlainUndoValue recognises it.
constexpr int32_t kLastTimeId = TypeCode::RepeatTimeLine * 1000;

constexpr uint8_t kPlainLine = 4; // a style's "RepeatTimeLineType": means nothing to playback
constexpr uint32_t kLastTimeFlag = 1;
// As many as an 8-bit mask has room for.
constexpr int kPasses = 8;

String CaptionOf(const LineStyle& style) {
    // The text goes first, then the name of the start symbol, then its character if that is a
    // digit from 1 to 9.
    const String caption = style.GetCaption().GetPlainText(PartSelection());
    const Symbol* const symbol = style.StartSymbol.symbol;
    if (caption.IsNotEmpty() || !symbol) return caption;
    if (symbol->GetName().IsNotEmpty()) return symbol->GetName();
    const uint8_t character = symbol->GetCharacter();
    return character >= '1' && character <= '9' ? String(static_cast<WChar>(character)) : String();
}

// An empty pattern would be found in every caption.
bool MatchesText(const String& caption, int pattern) {
    const String text = ResId(pattern).GetString();
    return text.IsNotEmpty() && RegularExpression(text).Matches(caption);
}

// At its barline, before a new key or time. A system, or a half of one, begins behind its signs.
int FindStartOfBar(const Bar& bar, const PartSelection& part) {
    const Music& music = bar.GetStave().GetMusic();
    const int index = std::max(bar.GetIndex(), 1);
    const int room = GetRoomBehindBarline(music, part, index);
    // The room is taken off only if nothing but signs stands in it. With the bar's start at 200
    // and room of 40 the bracket begins at 160.
    const bool holdsSigns = room > 0 && HoldsOnlySignsBehindBarline(music, part, index);
    return bar.GetSpacing().GetXForPosition(part.part, kBarStart) - (holdsSigns ? room : 0);
}

} // namespace

// Goes back from one ending to the next until it meets the one for the first pass, and returns the
// bar before that. With a first ending in bar 5 and a second in bar 6, bar 6 gives 4. The result
// is 0 if the bar has no ending, if its ending already includes the first pass, or if the chain
// breaks.
int FindBarBeforeEndings(const Music& music, int bar) {
    constexpr uint8_t firstPass = 1;
    constexpr int tolerance = 1; // imported ones end just before their barline
    const auto findEnding = [&](int index) {
        return static_cast<const RepeatTimeLine*>(music.GetSystemStave().GetBarAt(index)->FindItem(
            TypeCode::RepeatTimeLine, kBarStart, 0));
    };
    const RepeatTimeLine* ending = findEnding(bar);
    int32_t start = music.GetBarStartPosition(bar);
    for (int first = bar; ending && !(ending->PlayTimes() & firstPass);) {
        do {
            // An ending may last several bars, so bars without one are skipped, down to the first
            // bar.
            if (--first < 1) return 0;
            ending = findEnding(first);
        } while (!ending);
        const int32_t before = music.GetBarStartPosition(first);
        // The earlier ending must reach the later one. From 3000 with a duration of 999 it still
        // joins one at 4000, thanks to the tolerance.
        if (before + ending->GetDuration() + tolerance < start) return 0; // of another repeat
        start = before;
        if (ending->PlayTimes() & firstPass) return first - 1;
    }
    return 0;
}

std::vector<int> ParseEndingNumbers(const String& caption) {
    // Captions in words are tried before digits are looked for.
    if (MatchesText(caption, Texts::FirstTimePattern)) return {1};
    if (MatchesText(caption, Texts::SecondTimePattern)) return {2};

    std::vector<int> numbers;
    const auto add = [&](int pass) {
        // Drops a number that repeats the one before it, such as the start of a range that has
        // already been added.
        if (numbers.empty() || numbers.back() != pass) numbers.push_back(pass);
    };
    int last = 0; // digit that was read
    bool isPending = false;
    bool inRange = false;
    for (const WChar unit : caption) {
        if (unit == u'-') {
            inRange = true;
            continue;
        }
        if (unit < u'0' || unit > u'9') {
            // A digit is added only once another character follows, as a hyphen could still make
            // it the start of a range.
            if (isPending) add(last);
            isPending = inRange = false;
            continue;
        }
        const int digit = unit - u'0';
        // In "1.-3." the point adds 1, the hyphen opens a range, and 3 then adds 2 and 3. A range
        // without a first number starts at 0, which UpdatePassesFromCaption leaves out.
        for (int pass = last; inRange && pass <= digit; ++pass)
            add(pass);
        // The end of a range has been added by the loop and must not wait to be added again.
        isPending = !inRange;
        inRange = false;
        last = digit;
    }
    if (isPending) add(last);
    return numbers;
}

RepeatTimeLine::RepeatTimeLine(int16_t position, int32_t duration, LineStyle* style, int16_t dx,
                               int dy, int16_t rhDx, int rhDy)
    : SystemLine(position, duration, style, dx, dy, rhDx, rhDy) {
    UpdatePassesFromCaption();
}

void RepeatTimeLine::UpdatePassesFromCaption() {
    const LineStyle* const style = GetLineStyle();
    if (style && style->RepeatTimeLineType != kPlainLine) {
        uint8_t passes = 0;
        for (int pass : ParseEndingNumbers(CaptionOf(*style)))
            if (pass >= 1 && pass <= kPasses) passes |= 1 << (pass - 1);
        // A caption without usable numbers counts as the first pass, and the flag remembers that
        // this was assumed.
        arePassesDefaulted_ = passes == 0;
        StorePlayTimes(passes ? passes : 1);
        // An ending that stays open leads on.
        isLastTimeEnding_ = style->EndCapNotchDy == 0;
    }
    // Comes last, because the marker copies the passes and the flag set above.
    MakeRepeatMarker();
}

void RepeatTimeLine::MakeRepeatMarker() {
    const LineStyle* const style = GetLineStyle();
    // A plain line has no marker at all, so code that edits the marker has to allow for null.
    if (!style || style->RepeatTimeLineType == kPlainLine) return SetRepeatMarker(nullptr);
    SetRepeatMarker(std::make_unique<RepeatMarker>(
        RepeatMarker{.kind = RepeatMarker::Ending,
                     .type = 0,
                     .passMask = PlayTimes(),
                     .length = GetDuration(),
                     .flags = isLastTimeEnding_ ? kLastTimeFlag : 0}));
}

void RepeatTimeLine::SetLastTimeEnding(bool on, const BarEditContext& context) {
    // Without a change nothing is recorded for undo.
    if (on == isLastTimeEnding_) return;
    context.Changes().SetPlaybackChanged();
    // The old value has to be recorded before it is replaced.
    RecordProperty(*this, kLastTimeId, isLastTimeEnding_, context, DrawAgain::Nothing);
    isLastTimeEnding_ = on;
    MakeRepeatMarker();
}

void RepeatTimeLine::SetPlayTimes(uint8_t passes, const BarEditContext& context) {
    SystemLine::SetPlayTimes(passes, context);
    // The marker is changed in place here, as its other values stay the same.
    if (EditRepeatMarker()) EditRepeatMarker()->passMask = passes;
}

void RepeatTimeLine::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                         const BarEditContext& context) {
    // Undo goes through the setter, which records the value it replaces and rebuilds the marker.
    if (id == kLastTimeId) return SetLastTimeEnding(value.AsBool(), context);
    SystemLine::ApplyPlainUndoValue(id, value, context);
}

// It begins with its bar.
void RepeatTimeLine::ResetPosition(const BitMask192& selected, const StaveState& state,
                                   const BarEditContext& context, bool horizontal, bool vertical) {
    SystemLine::ResetPosition(selected, state, context, horizontal, vertical);
    // This follows the general reset and applies only if the start handle is selected and
    // positions are reset horizontally, not cleared.
    if (horizontal && !context.clear && selected.Test(StartHandle)) SetPosition(0, context);
}

ItemTypeSet RepeatTimeLine::GetUserPropertyIds() const {
    return SystemLine::GetUserPropertyIds().Union({UserProperty::IsLastEnding});
}

ItemCreateSpec RepeatTimeLine::GetUserProperty(int id, const PartSelection& part) const {
    if (id == UserProperty::IsLastEnding)
        return ItemCreateSpec::FromSwitches(id, isLastTimeEnding_);
    return SystemLine::GetUserProperty(id, part);
}

void RepeatTimeLine::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (value.Id() != UserProperty::IsLastEnding)
        return SystemLine::SetUserProperty(value, context);
    // An empty value leaves the flag as it is.
    if (!value.IsEmpty()) SetLastTimeEnding(value.AsBool(), context);
}

// An ending of whole bars reaches from barline to barline.
void RepeatTimeLine::Draw(const LinePiece& piece, MusicPainter& painter,
                          DrawnStaveState& state) const {
    constexpr int clearance = 16; // from the next ending, in 1/32 spaces
    const PartSelection& part = painter.GetPart();
    // The changes are made to a copy, for this drawing only.
    LinePiece whole = piece;
    // Only the piece with the true start is moved. The offset is added again because the new place
    // replaces the one that contained it.
    if (piece.HasStart() && Position() <= 0)
        whole.startX = FindStartOfBar(*GetBar(), part) + GetDx(part);
    const Music& music = *painter.GetMusic();
    const BarPlace end = music.PositionToBar(GetEnd());
    // A position of 0 means that the line ends at a barline. The edge is then taken from the end
    // of the bar before, not from the start of the next, which may stand on another system.
    if (piece.HasEnd() && end.position == 0 && end.bar > 1)
        whole.endX = music.GetScoreBar(end.bar - 1).GetSpacings(part.part).BarEnd().GetX() -
                     clearance + GetRhDx(part);
    SystemLine::Draw(whole, painter, state);
}

void RepeatTimeLine::Serialize(ScoreOutStream& stream) const {
    SystemLine::Serialize(stream);
    // Read has to take this section at the same place, right after the data of SystemLine.
    stream.SizedSection([&] { stream.Bool(u"IsLastTimeEnding", isLastTimeEnding_); });
}

void RepeatTimeLine::Read(ScoreInStream& stream) {
    SystemLine::Read(stream);
    stream.SizedSection([&] {
        // The section is opened for older scores too, but the flag is read only from those that
        // have it.
        if (stream.IsFrom(8, 22)) stream.Bool(u"IsLastTimeEnding", isLastTimeEnding_);
    });
    if (stream.IsFrom(8, 22))
        MakeRepeatMarker();
    else
        UpdatePassesFromCaption();
}
