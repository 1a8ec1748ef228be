#include "layout/system.h"

#include "layout/bar_questions.h"
#include "layout/system_builder.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

// The largest gap that a stave asks for below it, 0 when it asks for none.
int LargestGap(const StaveBase& stave, const std::vector<SystemStep>& steps, int32_t part) {
    int gap = 0;
    for (const SystemStep& step : steps)
        gap = std::max<int>(gap, stave.GetBarAt(step.firstBar)->GapBelowStave().Get(part).size);
    return gap;
}

} // namespace

System::System(const LayoutSource& source, const SystemPlan& plan)
    : source_(source), pageNumber_(plan.pageNumber), steps_{} {
    steps_.reserve(8);
    isNewSection_ = plan.firstBar == 1 ||
                    source.music.GetScoreBar(plan.firstBar - 1).IsSectionEnd(source.part.part);
    startsScore_ = plan.firstBar == 1;
    SystemBuilder(*this, plan).Build();
    wantedWidth_ = GetNaturalWidth();
    solidWidth_ = fixedWidth_;
}

int System::GetNameFormat() const {
    const ScoreOptions& options = source_.options;
    if (startsScore_) return options.GetNameAtStart(source_.part);
    return isNewSection_ ? options.GetNameAtNewSection(source_.part)
                         : options.GetNameSubsequently(source_.part);
}

const SystemStep* System::FindStep(int bar) const {
    const auto after =
        std::upper_bound(steps_.begin(), steps_.end(), bar,
                         [](int number, const SystemStep& step) { return number < step.firstBar; });
    if (after == steps_.begin() || !std::prev(after)->Contains(bar)) return nullptr;
    return &*std::prev(after);
}

int System::StepFirstBar(int bar) const {
    const SystemStep* const step = FindStep(bar);
    return step ? step->firstBar : bar;
}

int System::StepLastBar(int bar) const {
    const SystemStep* const step = FindStep(bar);
    return step ? step->lastBar : bar;
}

const StaveLayout* System::FindStaveLayout(const Stave& stave) const {
    for (const StaveLayout& layout : staves_)
        if (layout.stave == &stave) return &layout;
    return nullptr;
}

int System::StackStaves(int height) {
    const PartSelection& part = source_.part;
    const ScoreOptions& options = source_.options;
    systemGap_ = LargestGap(source_.music.GetSystemStave(), steps_, part.part);
    if (systemGap_ == 0) systemGap_ = options.GetDefaultSystemGap(part);
    height -= systemGap_;

    staves_.clear();
    const MusicParts::StaveList& shown = source_.music.GetParts().GetPartStaves(part.part);
    int section = 0;
    bool startsSection = true;
    for (Stave* stave : shown) {
        if (stave != shown.front() && stave->TopOfSection().Get(part)) {
            ++section;
            startsSection = true;
        }
        if (!IsStaveWanted(*stave)) continue;
        AddStave(*stave, height);
        if (startsSection) staves_.back().systemPlace = staves_.size() == 1 ? 0 : section;
        startsSection = false;
    }
    if (staves_.empty() && !shown.empty()) { // the bars stay in sight
        const auto hasLines = [&](const Stave* stave) {
            const StaveType* const type = stave->GetStaveTypeAt(GetFirstBar(), 0, part);
            return type && type->StaveLines > 0;
        };
        const auto first = std::ranges::find_if(shown, hasLines);
        AddStave(first == shown.end() ? *shown.front() : **first, height);
        staves_.back().systemPlace = 0;
    }
    remainingHeight_ = height;
    return height;
}

void System::SetSystemGap(int gap) {
    remainingHeight_ += systemGap_ - gap;
    systemGap_ = gap;
}

// Staves that are silent through the whole system can be left out.
bool System::IsStaveWanted(const Stave& stave) const {
    const PartSelection& part = source_.part;
    if (source_.Rules().GetFocusOnStaves(part)) return stave.ShowInFocus().Get(part);
    return std::any_of(steps_.begin(), steps_.end(), [&](const SystemStep& step) {
        return stave.GetBarAt(step.firstBar)->MakesStaveVisible(part);
    });
}

void System::AddStave(Stave& stave, int& height) {
    const PartSelection& part = source_.part;
    int gap = LargestGap(stave, steps_, part.part);
    if (gap == 0) gap = source_.options.GetDefaultStaveGap(part);

    StaveLayout layout{&stave, source_.music.GetStaveNumber(stave), gap};
    const StaveState& state = stave.GetPartStateAtBar(part, GetFirstBar());
    const int ownHeight = state.GetStaveType() ? state.GetStaveType()->Height() : 0;
    layout.halfHeight =
        source_.Rules().ScaleForSize(part, ownHeight, stave.Small().Get(part) ? 1 : 0) / 2;
    staves_.push_back(layout);
    height -= gap;
}
