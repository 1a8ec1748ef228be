#include "score/clipboard/rewritten_layout.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/whole_bars.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <vector>

namespace {

// The bits of a BarBreak say what may follow the bar: this one, that its system goes on.
constexpr int kSystemGoesOn = 1;

bool EndsSystem(BarBreak type) {
    return !(static_cast<int>(type) & kSystemGoesOn);
}

// Of two barlines that have become one.
BarBreak Unite(BarBreak one, BarBreak other) {
    if (EndsSystem(one) != EndsSystem(other)) return EndsSystem(one) ? one : other;
    const int both = static_cast<int>(one) & static_cast<int>(other);
    return both == 0 ? BarBreak::EndOfPage : static_cast<BarBreak>(both);
}

class LayoutTaker {
public:
    LayoutTaker(Music& music, const RewrittenBars& bars, const EditContext& edit)
        : music_(music), bars_(bars), edit_(edit), start_(music.GetBarStartPosition(bars.oldFirst)),
          newStart_(music.GetBarStartPosition(bars.oldEnd)), ends_(bars.count) {
        for (int bar = bars.oldFirst; bar < bars.oldEnd; ++bar)
            ends_[FindNearest(bar)].push_back(bar);
    }

    void TakeAll() {
        for (int i = 0; i < bars_.count; ++i) {
            TakeRoom(music_, bars_.oldEnd + i, FindBarBefore(i), edit_);
            for (const int32_t part : music_.GetParts().GetPartIds()) {
                TakeGapBefore(i, part);
                TakeEnd(i, part);
                TakeShownStaves(i, part);
            }
        }
    }

private:
    // The new bar whose end is nearest to that of the old one.
    int FindNearest(int oldBar) const {
        if (oldBar == bars_.oldEnd - 1) return bars_.count - 1; // can be longer than its music
        const int32_t end = music_.GetBarStartPosition(oldBar + 1) - start_;
        const BarPlace place = music_.PositionToBar(newStart_ + end);
        const bool isBefore = 2 * place.position < music_.GetBarLength(place.bar);
        return std::max(place.bar - isBefore - bars_.oldEnd, 0);
    }
    int32_t GetTime(int newBar) const {
        return music_.GetBarStartPosition(bars_.oldEnd + newBar) - newStart_;
    }
    BarBreak GetBreak(int oldBar, int32_t part) const {
        const BarBreak type = music_.GetScoreBar(oldBar).GetOwnBreak(part);
        return type == BarBreak::Unmarked ? BarBreak::None : type;
    }
    int FindOldBarAt(int32_t time) const {
        return std::min(music_.PositionToBar(start_ + time).bar, bars_.oldEnd - 1);
    }
    // Where a new bar takes its room. A system begins as the one did that began here.
    int FindBarBefore(int index) const {
        if (index > 0)
            for (const int old : ends_[index - 1])
                if (EndsSystem(GetBreak(old, kFullScore))) return old + 1;
        return FindOldBarAt(GetTime(index));
    }

    // Between two pieces of a system, one bar follows the gap.
    void TakeGapBefore(int index, int32_t part) {
        if (index == 0) return;
        const std::vector<int>& before = ends_[index - 1];
        const int gap =
            before.empty() ? 0 : music_.GetScoreBar(before.back() + 1).GetLhsIndent(part);
        music_.GetScoreBar(bars_.oldEnd + index)
            .SetLhsIndent(gap, EditContext(PartSelection(part), edit_));
    }
    void TakeEnd(int index, int32_t part) {
        BarSpacing& bar = music_.GetScoreBar(bars_.oldEnd + index);
        const EditContext edit(PartSelection(part), edit_);
        if (ends_[index].empty()) {
            // In the middle of an old bar nothing could end.
            const int old = FindOldBarAt(GetTime(index + 1));
            return bar.SetBreakType(FindHold(old, part), edit);
        }
        BarBreak type = BarBreak::None;
        bool isFree = false; // from automatic breaks
        bool endsSection = false;
        bool endsMultirest = false;
        for (const int old : ends_[index]) {
            const BarSpacing& from = music_.GetScoreBar(old);
            type = Unite(type, GetBreak(old, part));
            isFree |= from.SuppressesAutoLayout(part);
            endsSection |= from.IsSectionEnd(part);
            endsMultirest |= from.EndsMultirest(part);
        }
        bar.SetBreakType(type, edit);
        bar.SetSuppressAutoLayout(isFree, edit);
        bar.SetSectionEnd(endsSection, edit);
        bar.SetEndsMultirest(endsMultirest, edit);
    }
    // Silent staves stay hidden.
    void TakeShownStaves(int index, int32_t part) {
        const PartSelection view(part);
        const int last = FindOldBarAt(GetTime(index + 1) - 1);
        for (const auto& stave : music_.Staves()) {
            bool isShown = false;
            for (int old = FindOldBarAt(GetTime(index)); old <= last && !isShown; ++old)
                isShown = stave->GetBarAt(old)->MakesStaveVisible(view);
            stave->GetBarAt(bars_.oldEnd + index)
                ->ChangeMakesStaveVisible(isShown, EditContext(view, edit_));
        }
    }
    // What keeps the bar in one system with those beside it, if anything does.
    BarBreak FindHold(int oldBar, int32_t part) const {
        for (const int bar : {oldBar, oldBar - 1}) {
            const BarBreak type = GetBreak(bar, part);
            if (!EndsSystem(type) && type != BarBreak::None) return type;
        }
        return BarBreak::None;
    }

    Music& music_;
    const RewrittenBars& bars_;
    const EditContext& edit_;
    int32_t start_;                      // of the old bars
    int32_t newStart_;                   // behind them
    std::vector<std::vector<int>> ends_; // by new bar: old ones that end there
};

} // namespace

void TakeLayout(Music& music, const RewrittenBars& bars, const EditContext& edit) {
    LayoutTaker(music, bars, edit).TakeAll();
}
