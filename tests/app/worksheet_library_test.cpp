/*
 * Checks the worksheet library and its index with small scores that differ in little more than the
 * worksheet name, so that a test can tell which document a library name opens. One test takes a
 * list file through import, export and deletion. The other puts file nodes into a tree, refreshes
 * the index and counts what the criteria select. Both remove from the library the scores that they
 * added.
 */
#include "app/worksheets/worksheet_criteria.h"
#include "app/worksheets/worksheet_index.h"
#include "app/worksheets/worksheet_library.h"
#include "core/settings/configuration_file.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "document/score_file.h"
#include "gui/application/gui_application.h"
#include "gui/dialogs/not_again_messages.h"
#include "gui/gui_window.h"
#include "score/music.h"
#include "score/music_summary.h"
#include "support/test_score.h"

#include <gtest/gtest.h>

namespace {

struct Application : GuiApplication {
    Application() : GuiApplication({u"Test Maker", u"Test", u"Test", u"Worksheets", u"Worksheets"}) {}
    void Run() override {}
};

class WorksheetLibraryTest : public testing::Test {
protected:
    WorksheetLibraryTest()
        : folder(DiskFolder::GetTemporaryFolder(), u"worksheets-from-elsewhere") {
        folder.EnsureExists();
    }

    static std::unique_ptr<Score> MakeScore(const String& name) {
        auto score = std::make_unique<Score>();
        BuildEmptyScore(score->GetMusic(), 1, 2);
        MusicSummary::Worksheet& sheet = score->GetMusic().GetMusicSummary().worksheet;
        sheet.name = name;
        // Performed, but not on paper: the counting test relies on this pair to find nothing at
        // first and one sheet later.
        sheet.studentsPerform = true;
        sheet.studentsOnPaper = false;
        return score;
    }
    void Write(const DiskFolder& target, const String& file, const String& name) const {
        ScoreOutFile out(DiskFile(target, file, u"vlm"));
        MakeScore(name)->WriteDocument(out);
        out.Close();
    }
    // A file that does not open gives an empty name, so the comparison in the test fails and no
    // null score is used.
    static String NameIn(const WorksheetLibrary& library, const TreeNode& file) {
        const auto score = library.OpenScore(WorksheetKind::Worksheet, file.Value());
        return score ? score->GetMusic().GetMusicSummary().worksheet.name : String();
    }

    // Members are built in this order and destroyed in reverse: the messages are given the window,
    // so it has to come first.
    const Application application;
    GuiWindow window;
    NotAgainMessages messages{window};
    DiskFolder folder;
};

// A list that somebody sends names files; nothing outside its folder is read, and worksheets that
// have the name already stay.
TEST_F(WorksheetLibraryTest, TakesOnlyTheFilesBesideAList) {
    WorksheetLibrary library(messages);
    ASSERT_TRUE(library.AddScore(WorksheetKind::Worksheet, u"Scales", *MakeScore(u"Mine")));
    Write(folder, u"Scales", u"Theirs");
    Write(DiskFolder::GetTemporaryFolder(), u"secret", u"Secret");
    TreeNode list(u"Category", u"Keys");
    // The first is a real score one folder above the list, the second has a name that the library
    // uses already, and the third has no file. Just the second may come in, hence one child below.
    for (const WChar* const file : {u"../secret", u"Scales", u"Missing"})
        list.AddChild(u"File", file);
    const DiskFile file(folder, u"list", u"vww");
    ASSERT_TRUE(WriteConfigurationFile(list, file.GetPathString(), TreeNodeForm::Text8));

    TreeNode root(u"Worksheets");
    ASSERT_TRUE(library.Import(file, root));
    const TreeNode* const imported = root.FindChild(u"UserCategory");
    ASSERT_TRUE(imported);
    ASSERT_EQ(imported->ChildCount(), 1);
    EXPECT_EQ(NameIn(library, *imported->GetChild(0)), u"Theirs");
    EXPECT_NE(imported->GetChild(0)->Value(), u"Scales");

    // And out again.
    const DiskFolder exported(folder, u"out");
    ASSERT_TRUE(library.Export(*imported, exported));
    EXPECT_TRUE(DiskFile(exported, imported->GetChild(0)->Value(), u"vlm").Exists());
    // This removes the scores but leaves the nodes, so the imported name can still be read from
    // the tree afterwards. The user's own "Scales" is not in this tree and has to survive.
    library.DeleteUserFiles(root);
    EXPECT_FALSE(library.Contains(WorksheetKind::Worksheet, imported->GetChild(0)->Value()));
    EXPECT_TRUE(library.DeleteScore(WorksheetKind::Worksheet, u"Scales"));
}

TEST_F(WorksheetLibraryTest, CountsWhatIsSearchedFor) {
    WorksheetLibrary library(messages);
    ASSERT_TRUE(library.AddScore(WorksheetKind::Worksheet, u"Played", *MakeScore(u"Played")));
    TreeNode root(u"Worksheets");
    TreeNode& keys = *root.AddChild(u"Category", u"Keys");
    WorksheetIndex::AddUserFile(keys, u"Played", u"Played");
    keys.AddChild(u"File", u"Gone");
    library.RefreshIndex(root);
    WorksheetCriteria criteria;
    criteria.anyCompletion = false;
    const auto count = [&] {
        WorksheetIndex::CountFiles(root, criteria);
        return std::pair(root.GetInt(u"nsel"), keys.GetInt(u"nfiles"));
    };
    // "Gone" has no score: it is one of the 2 files but is not selected.
    EXPECT_EQ(count(), std::pair(0, 2)); // on paper
    criteria.uses.performed = true;
    EXPECT_EQ(count(), std::pair(1, 2));
    EXPECT_EQ(WorksheetIndex::GetCategoryPath(*WorksheetIndex::FindFile(root, u"Played")), u"Keys");
    EXPECT_TRUE(library.DeleteScore(WorksheetKind::Worksheet, u"Played"));
}

} // namespace
