#pragma once

#include "layout/multirest_finder.h"
#include "layout/system.h"

// Chooses the bars of a system, one step after the other, until one does not fit or a break comes.
class SystemBuilder {
public:
    SystemBuilder(System& system, const SystemPlan& plan);
    void Build();

private:
    // Room that a step asks for, without stretching and with it.
    struct StepWidth {
        int fixed = 0;
        int stretch = 0;
    };

    void SetMargins();
    SystemStep NextStep(int bar) const;
    StepWidth Measure(const SystemStep& step);
    void MeasureRest(const SystemStep& step, StepWidth& width);
    void MeasureNotes(const SystemStep& step, StepWidth& width);
    bool Fits(const StepWidth& width) const;
    bool HasRoomFor(const SystemStep& step, StepWidth width) const;
    int WidthOfRepeatSignAfter(int bar) const;
    bool IsRest(const SystemStep& step) const;

    void CountBars(const SystemStep& step, int allowed);
    bool WantsSystemBreak(const SystemStep& step, const StepWidth& width) const;
    // How good a page end is after the step: -1 none, 0 the best, else by the length of the rest.
    int PageBreakWeight(const SystemStep& step, int allowed, bool breaksSystem) const;
    void NotePageBreak(const SystemStep& step, int weight, int& allowed);
    int MeasureCautionary(int nextBar) const;

    System& system_;
    SystemPlan plan_;
    const LayoutSource& source_;
    const ScoreOptions& options_;
    const MusicOptions& rules_;
    PartSelection part_;
    MultirestFinder multirests_;
    int fitWidth_ = 0;
    int countedBars_ = 0;  // that are no upbeats
    int ordinaryBars_ = 0; // of these, the ones without a break of their own
    int pageBreakWeight_ = -1;
};
