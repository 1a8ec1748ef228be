/*
 * Sets up one system and answers questions about it. The constructor has SystemBuilder choose the
 * steps and add up their widths; ChooseStaves then goes through those steps to pick staves and
 * gaps, and TakeRoom widens these gaps, so the three have to run in that order. The x of each
 * position is kept in the score's bars and not here, which is why GetShape reads it from there.
 */
#include "layout/system.h"

#include "layout/measured_lines.h"
#include "layout/system_builder.h"
#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>

// The section flags must be set before Build: its SetMargins asks GetNameFormat which margin the
// names need.
System::System(const LayoutSource& source, const SystemPlan& plan) : source_(source), plan_(plan) {
    steps_.reserve(8);
    isNewSection_ = plan.firstBar == 1 ||
                    source.music.GetScoreBar(plan.firstBar - 1).IsSectionEnd(source.part.part);
    startsScore_ = plan.firstBar == 1;
    SystemBuilder(*this, plan).Build();
    // Saved here because Justify changes fixedWidth_ and stretchWidth_ later.
    wantedWidth_ = GetNaturalWidth();
    solidWidth_ = fixedWidth_;
}

int System::GetNameFormat() const {
    const ScoreOptions& options = source_.options;
    // Comes first, since a system at bar 1 also counts as a new section.
    if (startsScore_) return options.GetNameAtStart(source_.part);
    return isNewSection_ ? options.GetNameAtNewSection(source_.part)
                         : options.GetNameSubsequently(source_.part);
}

const SystemStep* System::FindStep(int bar) const {
    // Steps are in order, so only the one before the first that begins after the bar can hold it.
    // With steps 5, 6-9 and 10, bar 8 finds 10 and goes back to 6-9; bar 4 has no step before it
    // and gives null.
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

// The largest that its bars ask for. The user chose it where he chose that of a bar.
StaveGap System::FindGap(const StaveBase& stave) const {
    // One chosen bar makes the whole gap chosen, even if another gives the size: 300 unchosen and
    // 200 chosen make 300, chosen.
    StaveGap gap(0, true);
    for (const SystemStep& step : steps_) {
        const StaveGap own = stave.GetBarAt(step.firstBar)->GapBelowStave().Get(source_.part);
        gap.size = std::max(gap.size, own.size);
        if (own.IsChosen()) gap.isUsual = false;
    }
    return gap;
}

void System::ChooseStaves() {
    const PartSelection& part = source_.part;
    const StaveGap gap = FindGap(source_.music.GetSystemStave());
    systemGap_ = gap.size == 0 ? source_.options.GetDefaultSystemGap(part) : gap.size;
    isGapChosen_ = gap.IsChosen();
    hasStoredGap_ = gap.size != 0;

    staves_.clear();
    const MusicParts::StaveList& shown = source_.music.GetParts().GetPartStaves(part.part);
    int section = 0;
    bool startsSection = true;
    for (Stave* stave : shown) {
        // Counted before hidden staves are skipped, so hiding staves doesn't renumber the
        // sections. startsSection stays true until a stave of the section is shown.
        if (stave != shown.front() && stave->TopOfSection().Get(part)) {
            ++section;
            startsSection = true;
        }
        if (!IsStaveWanted(*stave)) continue;
        AddStave(*stave);
        // The topmost stave shown takes place 0 whatever its section: with section 0 hidden, the
        // first stave of section 1 gets 0, not 1.
        if (startsSection) staves_.back().systemPlace = staves_.size() == 1 ? 0 : section;
        startsSection = false;
    }
    // GetTop and GetBottom need at least one stave.
    if (staves_.empty() && !shown.empty()) { // the bars stay in sight
        const auto hasLines = [&](const Stave* stave) {
            const StaveType* const type = stave->GetStaveTypeAt(GetFirstBar(), 0, part);
            return type && type->StaveLines > 0;
        };
        const auto first = std::ranges::find_if(shown, hasLines);
        AddStave(first == shown.end() ? *shown.front() : **first);
        staves_.back().systemPlace = 0;
    }
}

int System::GetHeight() const {
    int height = systemGap_;
    for (const StaveLayout& stave : staves_)
        height += stave.gapBelow;
    return height;
}

void System::TakeRoom(std::shared_ptr<const LineRoom> room) {
    room_ = std::move(room);
    // Gaps and staves are paired by index, so there must not be more gaps than staves. With 300
    // set, a need of 350 gives 350 and one of 250 leaves 300.
    for (size_t i = 0; i < room_->gaps.size(); ++i)
        if (!staves_[i].isGapChosen)
            staves_[i].gapBelow = std::max(staves_[i].gapBelow, room_->gaps[i]);
}

uint64_t System::GetShape() const {
    uint64_t shape = 0;
    const auto add = [&](uint64_t value) {
        constexpr uint64_t prime = 1099511628211;
        shape = (shape ^ value) * prime;
        // The product carries changes only towards higher bits; this brings them back down.
        shape ^= shape >> 32;
    };
    for (const int x : {leftX_, staveLeftX_, rightX_})
        add(x);
    // Heights and gaps are left out, so moving staves up or down keeps the result. Staves go in by
    // address, which means nothing in another run.
    for (const StaveLayout& stave : staves_) {
        add(reinterpret_cast<uintptr_t>(stave.stave));
        add(stave.systemPlace);
    }
    for (const SystemStep& step : steps_) {
        add(step.lastBar);
        for (const Spacing& entry : EntriesOf(step.firstBar))
            add(entry.GetX());
    }
    return shape;
}

// Staves that are silent through the whole system can be left out.
bool System::IsStaveWanted(const Stave& stave) const {
    const PartSelection& part = source_.part;
    // With the focus on, silence plays no part.
    if (source_.Rules().GetFocusOnStaves(part)) return stave.ShowInFocus().Get(part);
    return std::any_of(steps_.begin(), steps_.end(), [&](const SystemStep& step) {
        return stave.GetBarAt(step.firstBar)->MakesStaveVisible(part);
    });
}

void System::AddStave(Stave& stave) {
    const PartSelection& part = source_.part;
    const StaveGap gap = FindGap(stave);
    const int size = gap.size == 0 ? source_.options.GetDefaultStaveGap(part) : gap.size;
    StaveLayout layout{&stave, source_.music.GetStaveNumber(stave), size, gap.IsChosen()};
    const StaveType* const type = stave.GetStaveTypeAt(GetFirstBar(), kBarStart, part);
    const int ownHeight = type ? type->Height() : 0;
    layout.halfHeight =
        source_.Rules().ScaleForSize(part, ownHeight, stave.Small().Get(part) ? 1 : 0) / 2;
    staves_.push_back(layout);
}
