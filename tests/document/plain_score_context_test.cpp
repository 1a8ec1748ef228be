/*
 * Checks a context that serves a score without a window, and the settings for the line printed at
 * the foot of a page. The context must keep its timing data in step with edits, and has no view
 * and at first no file. The footer settings are turned into a line of wildcards, stored in a tree
 * node and loaded again.
 */
#include "document/plain_score_context.h"

#include "core/files/disk_file.h"
#include "core/tree/tree_node.h"
#include "document/blank_score.h"
#include "document/score.h"
#include "document/score_data_cache.h"
#include "score/music.h"
#include "score/text/print_footer_settings.h"
#include "score/undo/edit_history.h"

#include <gtest/gtest.h>

TEST(PlainScoreContext, FollowsTheEditsOfItsScore) {
    const std::unique_ptr<Score> score = MakeBlankScore();
    PlainScoreContext context(*score);
    Music& music = context.GetMusic();
    const int64_t before = context.GetScoreDataCache()->EndTime();
    {
        const ScopedEdit edit(music, u"Add Bar");
        music.AddBars(2, 1, 1024, edit);
    }
    // The blank score has one bar, and the edit adds a second of the same length, 1024, so the end
    // lies twice as far. The cache is asked for again after the edit has closed.
    EXPECT_EQ(context.GetScoreDataCache()->EndTime(), 2 * before);
    EXPECT_EQ(context.GetView(0), nullptr);
    EXPECT_EQ(context.GetSavedFile(), nullptr);
    context.SetFile(DiskFile(String(u"/music/Sonata.vlm")));
    EXPECT_EQ(context.GetSavedFile()->GetName(), u"Sonata.vlm");
}

TEST(PrintFooterSettings, MakeTheLineOfWildcards) {
    // Wildcards that follow one another are parted by a space, and one stays behind the last
    // unless that is the user. The value 99, which no other row uses, still gives a line, with the
    // long date.
    const struct {
        PrintFooterSettings settings;
        const WChar* text;
    } cases[] = {
        {{0, 0, 0, false}, u""},
        {{1, 2, 0, false}, u"\\$DateShort\\ \\$Time\\ "},
        {{2, 3, 2, true}, u"\\$FileDate\\ \\$FilePath\\ \\$User\\"},
        {{1, 99, 1, false}, u"\\$DateLong\\ \\$Time\\ \\$FileName\\ "},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.settings.GetText(), c.text);
}

TEST(PrintFooterSettings, AreStoredInThePreferences) {
    PrintFooterSettings settings;
    settings.dateFormat = 5;
    settings.hasUserName = true;
    TreeNode node(u"Printing");
    settings.Store(node);
    PrintFooterSettings read;
    read.Load(node);
    EXPECT_EQ(read.dateFormat, 5);
    EXPECT_TRUE(read.hasUserName);
    TreeNode withoutValues;
    withoutValues.AddChild(u"PrintFooterSettings");
    // Loading into settings already in use: values missing in the node go back to their defaults,
    // 2 and false, rather than staying at 5 and true.
    read.Load(withoutValues);
    EXPECT_EQ(read.dateFormat, 2);
    EXPECT_FALSE(read.hasUserName);
}
