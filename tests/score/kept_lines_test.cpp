#include "score/edits/kept_lines.h"

#include "score/bars/bar_spacing.h"
#include "score/edits/respacer.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

// Six bars that stay in one line, until their staves are so large that it has no room for them.
TEST(KeptLines, AreReleasedWhenTheirBarsNoLongerFit) {
    Music music;
    BuildEmptyScore(music, 1, 7);
    Respacer(music, EditContext()).ResetRange({1, kBarStart}, {7, kBarEnd});
    for (int bar = 1; bar < 6; ++bar)
        music.GetScoreBar(bar).SetBreakType(BarBreak::MiddleOfSystem, EditContext());
    const auto enlarge = [&](float millimetres) {
        const ScopedEdit edit(music, u"Document Setup");
        music.GetEngravingRules().SetStaveHeightmm(millimetres, edit);
        ReleaseFullLines(music, edit);
    };
    const auto isKept = [&] {
        return music.GetScoreBar(1).GetOwnBreak(kFullScore) == BarBreak::MiddleOfSystem;
    };
    enlarge(8);
    EXPECT_TRUE(isKept());
    enlarge(40);
    EXPECT_FALSE(isKept());
    music.GetHistory().Undo();
    EXPECT_TRUE(isKept());
}

} // namespace
