// The bars of a score: adding, removing and finding them.
#include "score/music.h"
#include "score/music_extras.h"
#include "score/music_parts.h"

#include "core/logging/exceptions.h"
#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/bars/longest_bar.h"
#include "score/bars/uncounted_bars.h"
#include "score/edit_context.h"
#include "score/lines/lines_over_bars.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/undo/score_bars_action.h"
#include "texts/score.h"

#include <algorithm>

namespace {

using BarList = std::vector<std::shared_ptr<Bar>>;

// Saves, for each part, the gap at bar 1 of the system stave and the indent of the first bar.
// DeleteBars calls it when all bars are going, while bar 1 is still there; BeginAsKept gives the
// values to the first bar that comes after. The map is emptied first, so nothing stays from an
// earlier time.
void KeepStart(const Music& music) {
    PartMap<MusicStart>& start = music.GetExtras().start;
    start = PartMap<MusicStart>();
    for (const int32_t part : music.GetParts().GetPartIds()) {
        const StaveGap& gap = music.GetSystemStave().GetBarAt(1)->GapBelowStave().Get(part);
        const int indent = music.GetScoreBar(1).GetLhsIndent(part);
        start.Override(part) = {gap.size, gap.isUsual, static_cast<int16_t>(indent)};
    }
}

// Needs bar 1 both in the score and in the system stave, so AddBars calls it only after inserting
// these.
void BeginAsKept(const Music& music) {
    for (const int32_t part : music.GetParts().GetPartIds()) {
        const MusicStart& start = music.GetExtras().start.Get(part);
        const EditContext building(part);
        music.GetSystemStave().GetBarAt(1)->SetGapBelowStave(
            StaveGap(start.gapAbove, start.isGapUsual), building);
        music.GetScoreBar(1).SetLhsIndent(start.indent, building);
    }
}

} // namespace

int Music::GetBarLength(int index) const {
    return bars_[index]->GetBarLength();
}

// As the time says. Music that shows none goes on in bars like its last one.
int Music::GetLengthOfNewBars() const {
    const TimeSignature& time = GetTimeSignatureInForce(GetNumBars());
    // In an empty score this is entry 0 with length 0, and so the time signature decides.
    const int last = bars_.back()->GetBarLength();
    const bool isFree = !time.GetBar() || time.IsHiddenInScore();
    return isFree && last > 0 ? last : time.GetBarLength();
}

int32_t Music::GetBarStartPosition(int index) const {
    if (index < GetNumBarEntries()) return bars_[index]->GetStartPosition();
    // With entries 0 to 4, a last bar that ends at 4096 and new bars of 1024, index 5 begins at
    // 4096 and index 6 at 5120.
    const BarSpacing& last = *bars_.back();
    return last.GetStartPosition() + last.GetBarLength() +
           (index - GetNumBarEntries()) * GetLengthOfNewBars();
}

BarPlace Music::PositionToBar(int32_t position) const {
    const BarSpacing& last = *bars_.back();
    const int32_t end = last.GetStartPosition() + last.GetBarLength();
    // The end itself belongs to the first bar that would be new. With 5 entries, an end of 4096
    // and new bars of 1024, position 5200 is 1104 past the end: bar 6, position 80.
    if (position >= end) {
        const int length = GetLengthOfNewBars();
        return {GetNumBarEntries() + (position - end) / length,
                static_cast<int16_t>((position - end) % length)};
    }
    // Finds the first bar that begins after the position; the one before it holds the position.
    // The search leaves out entry 0, which starts at 0 just as bar 1 does. Negative positions
    // count as 0.
    const auto next = std::upper_bound(
        bars_.begin() + 1, bars_.end(), std::max(position, 0),
        [](int32_t wanted, const auto& bar) { return wanted < bar->GetStartPosition(); });
    const BarSpacing& bar = **std::prev(next);
    return {bar.BarNum(), static_cast<int16_t>(std::max(position, 0) - bar.GetStartPosition())};
}

const TimeSignature& Music::GetTimeSignatureInForce(int barIndex) const {
    return systemStave_->GetTimeSignatureInForce(barIndex);
}

const BeamGroups& Music::GetMeter(int barIndex) const {
    return GetTimeSignatureInForce(barIndex).GetBeamGroups();
}

// Each start is built on the bar before, so everything ahead of the given bar has to be right
// already. When no start changed, the answer is the number of entries, which is no bar's index.
int Music::RenumberBars(int from) {
    int firstMoved = GetNumBarEntries();
    for (int i = std::max(from, 1); i < GetNumBarEntries(); ++i) {
        const BarSpacing& previous = *bars_[i - 1];
        const int32_t start = previous.GetStartPosition() + previous.GetBarLength();
        if (start != bars_[i]->GetStartPosition()) firstMoved = std::min(firstMoved, i);
        bars_[i]->SetBarNum(i);
        bars_[i]->SetStartPosition(start);
    }
    return firstMoved;
}

void Music::RecomputeBarStarts(int fromBar) {
    const int firstMoved = RenumberBars(fromBar);
    if (firstMoved == GetNumBarEntries()) return; // after nearly every edit
    // Lines can reach out of bars that became shorter, and no longer out of longer ones.
    const auto forgetStates = [&](StaveBase& stave) {
        // Begins one bar before the first that moved, since that is the one whose length changed:
        // a longer bar 3 moves bar 4, and states are forgotten from 3 on. The loop ends where
        // GetBarAt gives null.
        for (int i = firstMoved - 1; Bar* const bar = stave.GetBarAt(i); ++i)
            bar->MarkDrawStateUnknown();
        stave.InvalidateStates(firstMoved - 1);
    };
    forgetStates(*systemStave_);
    for (const auto& stave : staves_)
        forgetStates(*stave);
}

void Music::InsertScoreBars(int index, std::vector<std::shared_ptr<BarSpacing>> bars,
                            const EditContext& edit) {
    // Undoing this takes only the place and the number of bars, while RemoveScoreBars has to hand
    // its action the bars themselves.
    if (edit.IsRecording())
        edit.AddAction(
            std::make_unique<ScoreBarsAction>(*this, index, static_cast<int>(bars.size())));
    edit.Changes().RedrawFrom(index); // all behind have other numbers
    const int behind = index + static_cast<int>(bars.size());
    edit.Changes().AddRespacedBar(behind); // its first notes need their accidentals again
    bars_.insert(bars_.begin() + index, std::make_move_iterator(bars.begin()),
                 std::make_move_iterator(bars.end()));
    RenumberBars(index);
}

void Music::RemoveScoreBars(int first, int count, const EditContext& edit) {
    edit.Changes().RedrawFrom(first);
    edit.Changes().AddRespacedBar(first); // what comes there now
    const auto begin = bars_.begin() + first;
    // The pointers are taken out before the erase, and so the bars live on in the action if the
    // edit records.
    std::vector<std::shared_ptr<BarSpacing>> removed(std::make_move_iterator(begin),
                                                     std::make_move_iterator(begin + count));
    bars_.erase(begin, begin + count);
    RenumberBars(first);
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<ScoreBarsAction>(*this, first, std::move(removed)));
}

bool Music::AddBars(int index, int count, int length, const EditContext& edit, Lines lines) {
    if (count <= 0) return false;
    // Tested before anything is changed. With 32760 bars, 6 more fit and 7 throw; subtracting
    // keeps a huge count from overflowing a sum.
    if (count > kMostBars - GetNumBars() || length > kLongestBar)
        throw MusicException(ResId(Texts::ScoreIsFull));
    // The number of entries is the place behind the last bar, so a larger index appends; 0 or less
    // becomes 1.
    index = std::clamp(index, 1, GetNumBarEntries());
    const bool isFirstMusic = GetNumBars() == 0;
    // Made while the bars still have their old numbers, and applied by CountOn once all the new
    // ones are in. The lines are lengthened before the insertion too.
    const UncountedBars uncounted(*this, index);
    if (lines == Lines::Follow) LengthenLinesOver(*this, index, count * length, edit);

    std::vector<std::shared_ptr<BarSpacing>> shared;
    for (int i = 0; i < count; ++i)
        shared.push_back(std::make_shared<BarSpacing>(index + i, length, parts_->GetPartIds()));
    // Hands over a copy of the list, because makeBars still needs the shared bars for every stave.
    InsertScoreBars(index, shared, edit);

    const auto makeBars = [&](StaveBase& stave) {
        BarList bars;
        for (const auto& spacing : shared)
            bars.push_back(std::make_shared<Bar>(stave, *spacing));
        return bars;
    };
    systemStave_->InsertBars(index, makeBars(*systemStave_), edit);
    if (isFirstMusic) BeginAsKept(*this);
    const EditContext building(edit, nullptr);
    for (const auto& stave : staves_) {
        BarList bars = makeBars(*stave);
        // New bars keep the distance of the bar before (at the start: of that behind) to the next
        // stave, and hide an empty stave in the score and the parts where it does.
        const bool isAlone = stave->GetNumBarEntries() == 1;
        // Inserting at 5 looks at bar 4, inserting at 1 at the present bar 1. A stave with nothing
        // but entry 0 uses that, and its new bars take over the gap but no visibility.
        const Bar& beside = *stave->GetBarAt(isAlone ? 0 : std::max(index - 1, 1));
        for (const auto& bar : bars) {
            bar->SetGapBelowStave(beside.GapBelowStave().Default(), EditContext());
            bar->AddItem(std::make_shared<BarRest>(length));
            if (isAlone) continue;
            for (const int32_t id : parts_->GetPartIds()) {
                const EditContext inPart(PartSelection(id), building);
                const bool isVisible = beside.MakesStaveVisible(inPart);
                // Set only where it differs, so that a part which already agrees is left alone.
                if (isVisible != bar->MakesStaveVisible(inPart))
                    bar->ChangeMakesStaveVisible(isVisible, inPart);
            }
        }
        stave->InsertBars(index, std::move(bars), edit);
    }
    // Has to wait until the new bars are in all staves, unlike the lengthening above.
    if (lines == Lines::Follow) JoinEndings(*this, index, count, edit);
    uncounted.CountOn(edit);
    return true;
}

void Music::DeleteBars(int first, int count, const EditContext& edit, Lines lines) {
    first = std::max(first, 1);
    // Cuts the count off at the last bar: of 8 bars, 5 from bar 7 on become 2.
    count = std::min(count, GetNumBarEntries() - first);
    if (count <= 0) return;
    // From here to the first removal, everything needs the bars still in place: the start to be
    // kept, the lines that get shorter, and the count that goes on at the bar behind.
    if (count == GetNumBars()) KeepStart(*this);
    if (lines == Lines::Follow) ShortenLinesOver(*this, first, count, edit);
    const UncountedBars uncounted(*this, first + count);
    systemStave_->RemoveBars(first, count, edit);
    for (const auto& stave : staves_)
        stave->RemoveBars(first, count, edit);
    // The shared bars go last, after the staves' bars that were made on them; AddBars puts them in
    // first.
    RemoveScoreBars(first, count, edit);
    uncounted.CountOn(edit);
}
