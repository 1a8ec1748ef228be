/*
 * Changes the layout by dragging: spacings and indents of bars, bar numbers, gaps between staves,
 * and the ends of brackets and barlines. A false result means that nothing was moved. Bars and
 * staves take a step that is added to the present value. Group ends work otherwise: FindGroupEnd
 * records the end once, and MoveBracketEnd and MoveBarlineEnd then take the whole distance from
 * there, so the record must stay unchanged during the drag.
 */
#include "view/edit/layout_mover.h"

#include "layout/page.h"
#include "layout/place_finder.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/instruments/instrument_list.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "view/edit/hit_object.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"

#include <algorithm>
#include <optional>

namespace {

// Parts of a bar's record that can be taken.
// The upper end of a bracket or barline, and all of it, are the parts before.
constexpr int kBottomEnd = 2;

constexpr int kEmptyBar = 96; // with room for its rest, in 1/32 spaces

} // namespace

LayoutMover::LayoutMover(ScoreView& view, const EditContext& edit)
    : view_(view), music_(view.GetMusic()), edit_(edit) {}

bool LayoutMover::MovePosition(int bar, int position, int dx) {
    if (dx == 0) return false;
    bool isMoved = false;
    music_.GetScoreBar(bar).ChangeSpacings(edit_, [&](SpacingList& list) {
        const int index = position == kBarEnd ? list.Count() - 2 : list.FindFrom(position);
        // The first and the last entry are not moved: of five, indexes 1 to 3 can be, and kBarEnd
        // stands for 3.
        if (index <= 0 || index > list.Count() - 2) return;
        Spacing& entry = list[index];
        const int solid = entry.GetSolidAtStart() + entry.GetSolidAtEnd();
        const int needed = list.IsEmpty() ? kEmptyBar : std::max(solid, 1);
        // A gap stops at the needed room, but one that is already narrower keeps its width instead
        // of jumping wider. With 40 needed, 60 moved by -30 ends at 40, and 25 moved by -5 stays
        // 25. Needed is at least 1, as std::clamp requires its bounds in order.
        const int least = std::clamp<int>(entry.GetGapBefore(), 1, needed);
        const int gap = std::max(entry.GetGapBefore() + dx, least);
        isMoved = gap != entry.GetGapBefore();
        entry.SetGapBefore(gap);
    });
    return isMoved;
}

bool LayoutMover::MoveBarPart(const HitObject& hit, int dx, int dy) {
    const int bar = hit.bar->GetIndex();
    BarSpacing& spacing = music_.GetScoreBar(bar);
    if (hit.part == BarSpacing::Number) {
        spacing.SetBarNumDx(spacing.GetBarNumDx(edit_.part) + dx, edit_);
        spacing.SetBarNumDy(spacing.GetBarNumDy(edit_.part) + dy, edit_);
        return true;
    }
    if (hit.part != BarSpacing::LeftIndent && hit.part != BarSpacing::RightIndent)
        return MovePosition(bar, kBarEnd, dx);

    const System* const system = view_.FindSystem(bar);
    if (!system || dx == 0) return false;
    // A short example keeps an eighth of the line.
    const auto move = [&](int indent, int by) {
        // The present indent is added back to the width to get the full line: 700 wide with an
        // indent of 100 allows 800 * 7 / 8 = 700.
        return std::clamp(indent + by, 0, (system->GetWidth() + indent) * 7 / 8);
    };
    // The right indent grows when it is dragged to the left, hence the negative dx.
    if (hit.part == BarSpacing::LeftIndent)
        spacing.SetLhsIndent(move(spacing.GetLhsIndent(edit_.part), dx), edit_);
    else
        spacing.SetRhsIndent(move(spacing.GetRhsIndent(edit_.part), -dx), edit_);
    return true;
}

// The gap under a stave of a system. That to the next system is kept above the latter.
LayoutMover::Gap LayoutMover::FindGapBelow(const System& system, int stave) const {
    // Here the stave is an index into the staves of the system's layout, not a stave number in the
    // music.
    const StaveLayout& layout = system.GetStaves()[stave];
    const Page& page = *view_.GetPage(view_.GetGeometry().GetPageIndexOfBar(system.GetFirstBar()));
    const int next = page.IndexOfSystem(system) + 1;
    const bool isLowest = stave + 1 == system.GetStaveCount();
    if (isLowest && next < page.GetSystemCount())
        return {&music_.GetSystemStave(), &page.GetSystem(next),
                page.GetSystem(next).GetSystemGap()};
    return {layout.stave, &system, layout.gapBelow};
}

void LayoutMover::SetGap(const Gap& gap, int size) {
    const PartIdSet& parts = music_.GetParts().GetPartIds();
    // The size is written to each bar of the system without the end bar: from 8 to 12 these are 8
    // to 11.
    for (int bar = gap.system->GetFirstBar(); bar < gap.system->GetEndBar(); ++bar)
        gap.stave->GetBarAt(bar)->ChangeGapBelowStave(static_cast<int16_t>(size), parts, edit_);
}

bool LayoutMover::MoveStaves(int bar, int dy, bool keepsBelow) {
    const System* const system = view_.FindSystem(bar);
    const StaveSet staves = music_.GetSelectionList().GetRange().FilteredStaves(music_, edit_);
    if (!system || staves.IsEmpty()) return false;
    const std::vector<StaveLayout>& layouts = system->GetStaves();
    const auto indexOf = [&](int stave) {
        const auto found =
            std::find_if(layouts.begin(), layouts.end(),
                         [&](const StaveLayout& each) { return each.index == stave; });
        return static_cast<int>(found - layouts.begin());
    };
    // A negative stave number counts as stave 0. A stave that the system does not show gets the
    // index past the end: for the top one that stops the move, for the bottom one only the gap
    // below is left alone.
    const int top = indexOf(std::max(staves.First(), 0));
    const int bottom = indexOf(staves.Last());
    const int count = static_cast<int>(layouts.size());
    if (top >= count) return false;
    // The room above a system is kept as the gap below the system stave.
    const Gap above = top > 0 ? Gap{layouts[top - 1].stave, system, layouts[top - 1].gapBelow}
                              : Gap{&music_.GetSystemStave(), system, system->GetSystemGap()};
    std::optional<Gap> below;
    if (keepsBelow && bottom < count) below = FindGapBelow(*system, bottom);
    // A positive dy narrows the gap above and widens the one below. With 100 above and 60 below,
    // dy stays within -59 to 99 so that neither gap falls under 1, and a dy of 20 makes both 80:
    // their sum stays the same.
    dy = std::min(dy, above.size - 1);
    if (below) dy = std::max(dy, 1 - below->size);
    if (dy == 0) return false;
    SetGap(above, above.size - dy);
    if (below) SetGap(*below, below->size + dy);
    return true;
}

// --- Brackets and barlines ---

LayoutMover::GroupEnd LayoutMover::FindGroupEnd(const HitObject& hit) const {
    const auto& group = static_cast<const StaveGroup&>(*hit.object);
    GroupEnd end;
    end.isBottom = hit.part == kBottomEnd;
    end.bar = hit.bar->GetIndex();
    const System* const system = view_.FindSystem(end.bar);
    if (!system) return end;
    // The top end stops at the first stave of the group in this system, while the bottom end runs
    // on to the last.
    for (const StaveLayout& layout : system->GetStaves()) {
        if (!group.Contains(*layout.stave)) continue;
        end.y = end.isBottom ? layout.Bottom() : layout.Top();
        end.stave = layout.index;
        if (!end.isBottom) break;
    }
    if (hit.TypeId() == TypeCode::Barline) end.joins = FindJoins();
    return end;
}

std::vector<bool> LayoutMover::FindJoins() const {
    std::vector<bool> joins;
    // Entry i stands for the join between staves i and i + 1, so four staves give three entries.
    for (int stave = 0; stave + 1 < music_.GetNumStaves(); ++stave)
        joins.push_back(music_.GetInstruments().AreBarlinesJoined(stave, edit_.part));
    return joins;
}

int LayoutMover::FindStaveBeside(const GroupEnd& end, int totalDy) const {
    const Page* const page = view_.GetPage(view_.GetGeometry().GetPageIndexOfBar(end.bar));
    const System* const system = page ? page->FindSystemOfBar(end.bar) : nullptr;
    if (!system || system->GetStaveCount() == 0) return end.stave;
    return PlaceFinder(*page).FindStaveAt(*system, end.y + totalDy).index;
}

template <typename Group>
Group& LayoutMover::TakeHold(HitObject& dragged, PartGroups<Group>& groups) {
    auto& shown = static_cast<Group&>(*dragged.object);
    Group& own = groups.Edit(shown, edit_);
    // Edit may return another group than the one shown. The drag and the selection then have to
    // change over to it, or the next step would start from the old one again.
    if (&own == &shown) return own;
    dragged.object = &own;
    music_.GetSelectionList().SelectItem(*dragged.stave, *dragged.bar, own, dragged.part, edit_);
    return own;
}

bool LayoutMover::MoveBracketEnd(HitObject& dragged, const GroupEnd& end, int totalDy) {
    const auto& bracket = static_cast<const Bracket&>(*dragged.object);
    if (bracket.IsEmpty()) return false;
    const int first = music_.GetStaveNumber(*bracket.GetStaves().front());
    const int last = music_.GetStaveNumber(*bracket.GetStaves().back());
    // With fewer staves it would not be seen any more.
    const Stave& kept = *(end.isBottom ? bracket.GetStaves().front() : bracket.GetStaves().back());
    const bool mayHoldOne =
        bracket.GetBracketType() == BracketType::Brace || first == last ||
        FindContaining(music_.GetInstruments().GetBrackets(edit_.part), kept) != &bracket;
    // The smallest distance between the first and last stave. For staves 2 to 5 with the bottom
    // end dragged to 0, a least of 1 leaves 2 to 3, and 0 leaves only 2.
    const int least = mayHoldOne ? 0 : 1;
    const int stave = FindStaveBeside(end, totalDy);
    const int newFirst = end.isBottom ? first : std::min(stave, last - least);
    const int newLast = end.isBottom ? std::max(stave, first + least) : last;
    if (newFirst == first && newLast == last) return false;

    Bracket& changed = TakeHold(dragged, music_.GetInstruments().Brackets());
    for (int i = first; i <= last; ++i)
        if (i < newFirst || i > newLast) changed.RemoveStave(music_.GetStaveAt(i), edit_);
    // Going through the numbers in rising order keeps i - newFirst the right index: 3 to 4 widened
    // to 2 to 5 puts 2 at index 0 and 5 at index 3.
    for (int i = newFirst; i <= newLast; ++i)
        if (!changed.Contains(music_.GetStaveAt(i)))
            changed.InsertStaveAtIndex(music_.GetStaveAt(i), i - newFirst, edit_);
    return true;
}

// It joins all staves on its way, and is cut where it goes back. What it passed is as before when
// it leaves that again.
bool LayoutMover::MoveBarlineEnd(HitObject& dragged, const GroupEnd& end, int totalDy) {
    const int stave = FindStaveBeside(end, totalDy);
    std::vector<bool> joins = end.joins;
    const auto join = [&](int from, int to) {
        for (int i = from; i < to; ++i)
            joins[i] = true;
    };
    if (end.isBottom) {
        join(end.stave, stave);
        // Only one join is cut: from stave 3 back to 1, the join of 1 and 2 goes, and that of 2
        // and 3 stays as it was.
        if (stave < end.stave) joins[stave] = false;
    } else {
        join(stave, end.stave);
        if (stave > end.stave) joins[stave - 1] = false;
    }
    InstrumentList& instruments = music_.GetInstruments();
    // Compared with the present joins, not with those at the start, so that going back to the
    // start still writes the old ones.
    if (joins == FindJoins()) return false;
    const Barline& barline = TakeHold(dragged, instruments.Barlines());
    for (int i = 0; i < static_cast<int>(joins.size()); ++i)
        instruments.JoinBarlines(i, joins[i], barline, edit_);
    return true;
}
