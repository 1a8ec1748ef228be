/*
 * Cuts a system into stretches of unbroken stave lines, beginning with one run over its full width
 * and splitting the last run at each later step that has a gap before it.
 */
#include "layout/system_runs.h"

#include "layout/bar_questions.h"
#include "layout/system.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"

std::vector<SystemRun> GetRuns(const System& system, const LayoutSource& source) {
    const int32_t part = source.part.part;
    const int lastBar = system.GetEndBar() - 1;
    std::vector<SystemRun> runs{
        {system.GetFirstBar(), lastBar, system.GetStaveLeftX(), system.GetRightX()}};
    for (const SystemStep& step : system.GetSteps()) {
        const int bar = step.firstBar;
        if (bar == system.GetFirstBar() || GapBefore(source, bar) == 0) continue;
        const BarSpacing::LayoutResult& layout = source.music.GetScoreBar(bar).GetLayout(part);
        const SpacingList& before = source.music.GetScoreBar(bar - 1).GetSpacings(part);
        // With a gap before bar 5, the open run ends at bar 4 and its last spacing.
        runs.back().lastBar = bar - 1;
        runs.back().right = before[before.Count() - 1].GetX();
        runs.push_back({bar, lastBar, layout.x - layout.leadIn, system.GetRightX()});
    }
    return runs;
}
