/*
 * Draws what belongs to a system as a whole: the items of the system stave, barlines, bar numbers
 * and times. Draw prepares the state and the lines, lets earlier bars add what is still open, goes
 * through the ranges of bars from left to right, then ends the lines and announces a change of
 * time that follows. The steps share one state, and the bar it is at decides where items go, so
 * each bar has to be entered before its items are drawn.
 */
#include "score/engraving/system_drawer.h"

#include "score/bars/bar.h"
#include "score/bars/bar_number.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/section_end.h"
#include "score/bars/system_places.h"
#include "score/engraving/start_signs.h"
#include "score/engraving/time_drawing.h"
#include "score/lines/lines_in_progress.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/barline_painting.h"
#include "score/signatures/barline_shape.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_of_stave.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/text/text_item.h"

#include <algorithm>

namespace {

// No key or time signature is narrower, in 1/32 spaces. They stand between the barline and a start
// repeat.
constexpr int kLeastSign = 16;

// Takes null, so callers can ask about the bar after the last one without a test of their own. The
// cast relies on the search being for this type code alone.
const SpecialBarline* FindBarline(const Bar* bar, int16_t position) {
    return bar ? static_cast<const SpecialBarline*>(
                     bar->FindItem(TypeCode::SpecialBarline, position, position))
               : nullptr;
}

bool Is(const SpecialBarline* barline, BarlineType type) {
    return barline && barline->GetBarlineType() == type;
}

} // namespace

SystemDrawer::SystemDrawer(MusicPainter& painter)
    : painter_(painter), stave_(painter.GetMusic()->GetSystemStave()),
      state_(painter.GetPart(), stave_) {}

const BarSpacing& SystemDrawer::GetSpacing(int barIndex) const {
    return painter_.GetMusic()->GetScoreBar(barIndex);
}

void SystemDrawer::Draw(const System& system) {
    // The calls of front() and back() below need at least one range.
    if (system.staves.empty() || system.bars.empty()) return;
    const int32_t part = painter_.GetPart().part;
    const int firstBar = system.bars.front().first;
    const int lastBar = system.bars.back().last;
    const BarSpacing& last = GetSpacing(lastBar);

    painter_.SetStave(&stave_);
    painter_.ClearXOrigin();
    painter_.ClearYOrigin();
    SystemStaveState& state = state_;
    state.SetEngravingRules(painter_.GetEngravingRules());
    state.BeginSystem(system.staves, firstBar, system.left, system.startsSection,
                      system.pageNumber);
    LinesInProgress lines;
    const int left = GetSpacing(firstBar).GetLayout(part).x;
    // The lines cover time up to the end of the last bar, not its start: a last bar that starts at
    // 960 and is 480 long gives 1440.
    lines.BeginSystem({GetSpacing(firstBar).GetStartPosition(),
                       last.GetStartPosition() + last.GetBarLength(), left, system.right,
                       GetStartOfKey(*painter_.GetEngravingRules(), system.left, left)});
    // Has to come before AddOpenLines: items there are handed the state but not the lines.
    state.SetLinesInProgress(&lines);
    AddOpenLines(state, firstBar);

    for (const BarRange& range : system.bars) {
        lines.AddColumns(GetSpacing(range.first), GetSpacing(range.last), part);
        // The last range is known by its address, so the loop has to go by reference; with a copy
        // no range would ever count as the last.
        DrawBar(range, &range == &system.bars.back(), state);
    }
    lines.EndSystem(painter_, state);
    DrawCautionary(system.bars.back(), state);
    painter_.SetBar(nullptr);
    painter_.SetStave(nullptr);
}

// Items of earlier bars are told where this system starts and get no painter. The state is left at
// the last of those bars until DrawBar enters its own.
void SystemDrawer::AddOpenLines(SystemStaveState& state, int firstBar) const {
    const int32_t start = GetSpacing(firstBar).GetStartPosition();
    for (const int index : stave_.GetStateBars(0, firstBar)) {
        const Bar& bar = *stave_.GetBarAt(index);
        state.SetBar(&bar);
        for (const Item* item : bar.Items())
            item->EnterDrawnRange(state, start);
    }
}

// A range of several bars is drawn as one. For bars 5 to 8, the items of bar 5 are drawn except
// those at its end, then those at the end of bar 8; items of 6 and 7 are passed over.
void SystemDrawer::DrawBar(const BarRange& range, bool endsSystem, SystemStaveState& state) const {
    const Bar& bar = *stave_.GetBarAt(range.first);
    const Bar& last = *stave_.GetBarAt(range.last);
    Enter(bar, state);
    for (const Item* item : bar.Items())
        if (&bar == &last || item->Position() != kBarEnd) DrawItem(*item, state);
    // A number that is an item of the bar has been drawn by the loop above; a second one would
    // land on it.
    if (!bar.FindItem(TypeCode::BarNumber, kBarStart, kBarEnd)) DrawNumber(range, state);
    DrawTimesOfBar(range.first, painter_, state);
    if (&bar != &last) {
        // The state has to move on first, since DrawItem looks up the room at a bar's end by the
        // state's bar index.
        Enter(last, state);
        for (const Item* item : last.Items())
            if (item->Position() == kBarEnd) DrawItem(*item, state);
    }
    DrawBarEnd(range.last, endsSystem, state);
}

void SystemDrawer::Enter(const Bar& bar, SystemStaveState& state) const {
    // State and painter have to name the same bar: positions are worked out from the one, while
    // the other goes along to whatever draws.
    state.SetBar(&bar);
    painter_.SetBar(&bar);
}

void SystemDrawer::DrawItem(const Item& item, SystemStaveState& state) const {
    const PartSelection& part = painter_.GetPart();
    // In the first bar of a system, a time signature is drawn only if the spacing of its bar has
    // one at the system's start for this part.
    const bool isLeftOut =
        item.TypeId() == TypeCode::TimeSignature && state.IsAtFirstBar() &&
        !item.GetBar()->GetSpacing().DrawsAtSystemStart(SystemStart::TimeSig, part.part);
    if (isLeftOut) return;
    int x = GetXOfSystemItem(item, part, state.IsAtFirstBar()) + item.GetDx(part);
    const auto* const barline = As<SpecialBarline>(item);
    const int bar = state.GetBarIndex();
    // It stands as far to the left as those signs need.
    if (barline && item.Position() == kBarEnd &&
        IsRoomForSignsLeftOut(*painter_.GetMusic(), bar, part.part))
        x = GetSpacing(bar).GetSpacings(part.part).BarEnd().GetX() -
            BarlinePens(*painter_.GetMusic(), part).GetWidth(barline->GetBarlineType());
    // Moves a start repeat back by the width of one thick line, onto that of the end repeat before
    // it.
    if (SharesThickLine(item, state)) x -= BarlinePens(*painter_.GetMusic(), part).thick;
    item.DrawInSystemPass(x, painter_, state);
}

int SystemDrawer::GetRoomBehindBarline(int barIndex) const {
    // The :: is needed: without it the name would find this method, which takes the bar alone.
    return ::GetRoomBehindBarline(*painter_.GetMusic(), painter_.GetPart(), barIndex);
}

// True for a start repeat right after an end repeat, with less room between them than the
// narrowest key or time signature takes. In a system's first bar it is false, as the bar before
// ends another system.
bool SystemDrawer::SharesThickLine(const Item& item, const SystemStaveState& state) const {
    const auto* barline = As<SpecialBarline>(item);
    return barline && item.Position() == kBarStart && !state.IsAtFirstBar() &&
           GetRoomBehindBarline(item.GetBar()->GetIndex()) < kLeastSign &&
           Is(barline, BarlineType::StartRepeat) &&
           Is(FindBarline(stave_.GetBarAt(state.GetBarIndex() - 1), kBarEnd),
              BarlineType::EndRepeat);
}

void SystemDrawer::DrawBarEnd(int barIndex, bool endsSystem, SystemStaveState& state) const {
    // A special barline at the end is an item, and DrawBar has drawn it by now.
    if (FindBarline(stave_.GetBarAt(barIndex), kBarEnd)) return;
    const Bar* const next = stave_.GetBarAt(barIndex + 1);
    const bool isRepeated = Is(FindBarline(next, kBarStart), BarlineType::StartRepeat);
    // At the end of a system the repeat stands on the next one, so this bar still needs a barline
    // of its own. The same holds if signs stand between the two.
    if (isRepeated && !endsSystem && GetRoomBehindBarline(barIndex + 1) < kLeastSign)
        return; // the repeat's thick line stands here
    const int end = GetSpacing(barIndex).GetSpacings(painter_.GetPart().part).BarEnd().GetX();
    DrawBarline(end, painter_, state, GetSpacing(barIndex), !endsSystem);
}

void SystemDrawer::DrawNumber(const BarRange& range, SystemStaveState& state) const {
    const MusicOptions& rules = *painter_.GetEngravingRules();
    const PartSelection& part = painter_.GetPart();
    const bool centred = range.first != range.last ? rules.GetCentredMultiRestBarNumbers(part)
                                                   : rules.GetCentreBarNumbers(part);
    const BarSpacing& first = GetSpacing(range.first);
    int x = first.GetXForPosition(part.part, kBarStart);
    if (centred) x = (x + first.GetSpacings(part.part).BarEnd().GetX()) / 2;
    // Both ends of the range are passed on: bars 5 to 8, where the first is numbered 5, give 5 and
    // 8.
    const int number = stave_.GetBarNumber(range.first);
    DrawBarNumberOfBar(number, number + range.last - range.first, x, centred, painter_, state);
}

// The players see a change of time coming that begins the next system.
void SystemDrawer::DrawCautionary(const BarRange& last, SystemStaveState& state) const {
    const Bar* const next = stave_.GetBarAt(last.last + 1);
    // Nothing is announced after the last bar of the music or across the end of a section.
    if (!next || GetSpacing(last.last).IsSectionEnd(painter_.GetPart().part)) return;
    const auto* const time = static_cast<const TimeSignature*>(
        next->FindItem(TypeCode::TimeSignature, kBarStart, kBarEnd));
    const PartSelection& part = painter_.GetPart();
    const int end = GetSpacing(last.last).GetXForPosition(part.part, kBarEnd);
    int16_t left = 0;
    int16_t right = 0;
    // Staves are asked for times of their own only if the system stave has none in the next bar.
    for (const DrawnStave& stave : state.GetStaves()) {
        const Text* const own =
            time ? nullptr : FindTimeOfStave(*stave.stave->GetBarAt(last.last + 1));
        if (!own) continue;
        TimeSignature::FindExtent(own->GetStyledString(), part, *painter_.GetEngravingRules(), left,
                                  right);
        // Taking off the left extent puts the edge of the sign, not its origin, at the bar's end:
        // if it reaches from -6, an end at 900 gives 906.
        DrawCautionaryTime(*own, end - left, stave, painter_, state);
    }
    if (!time || !time->IsDrawnBySystem() || !time->GetExtent(part, state, left, right)) return;
    time->DrawInSystemPass(end - left, painter_, state);
}
