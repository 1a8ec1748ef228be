/*
 * Checks how VellomarComponentManager keeps named components of one kind as files: shortcuts,
 * styles, chord shapes, scores and plugins. Rescan fills its list from the folders of the user and
 * of the editor, and creating, renaming and deleting change list and disk together. Refusals come
 * back as false and leave things as they were. Files outlive the manager that wrote them, so each
 * test removes what it made.
 */
#include "components/vellomar_component_manager.h"
#include "core/logging/errors.h"
#include "core/resources/resource.h"
#include "core/tree/tree_node.h"
#include "document/score.h"
#include "gui/dialogs/not_again_messages.h"
#include "gui/gui_window.h"
#include "score/music.h"
#include "support/test_application.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

// The two names had the same hash once, and one went with the other.
TEST(ComponentManager, ChangesOnlyWhatTheNameMeans) {
    const TestApplication application;
    VellomarComponentManager sets(ComponentKind::Shortcuts);
    sets.Rescan();
    ComponentName first(u"Set 1P"), second(u"Set 21");
    using IfExists = VellomarComponentManager::IfExists;
    // The number in each tree is its mark: it shows later which of them a name leads to.
    ASSERT_TRUE(sets.CreateComponent(first, TreeNode(u"Version", 1), IfExists::Replace));
    ASSERT_TRUE(sets.CreateComponent(second, TreeNode(u"Version", 2), IfExists::Replace));
    // Names are compared without regard to case.
    EXPECT_EQ(sets.LoadComponentTree(String(u"SET 1p"))->ValueAsInt(), 1);

    // Without a yes nothing goes.
    EXPECT_FALSE(sets.DeleteComponent(first));
    // This manager was given no messages to ask with, so Ask ends as a no and the old component
    // stays.
    EXPECT_FALSE(sets.CreateComponent(first, TreeNode(u"Version", 3), IfExists::Ask));
    EXPECT_TRUE(sets.DeleteComponent(first, true));
    EXPECT_FALSE(sets.Exists(first));
    EXPECT_EQ(sets.LoadComponentTree(second)->ValueAsInt(), 2);

    // A copy, because TakeOtherName writes the name it chose back into its argument: Set 21 is
    // taken, so this becomes Set 21 2.
    ComponentName other = second;
    ASSERT_TRUE(sets.CreateComponent(other, TreeNode(u"Version", 4), IfExists::TakeOtherName));
    EXPECT_EQ(other.name, u"Set 21 2");
    EXPECT_FALSE(sets.RenameComponent(other, u"Set 21"));
    EXPECT_FALSE(sets.RenameComponent(other, u"SET 21")); // is the same name
    EXPECT_TRUE(sets.RenameComponent(other, u"Mine"));

    ComponentName louder(u"SET 21");
    // Another spelling replaces the same component, and the file keeps its old name. Otherwise two
    // files would compete for one name on a disk that tells cases apart.
    ASSERT_TRUE(sets.CreateComponent(louder, TreeNode(u"Version", 5), IfExists::Replace));
    EXPECT_EQ(sets.GetFile(louder).GetName(), u"Set 21.vfs");

    // Another start finds the same.
    VellomarComponentManager later(ComponentKind::Shortcuts);
    // This manager shares no list with the first and knows only what is on the disk.
    later.Rescan();
    EXPECT_EQ(later.LoadComponentTree(String(u"Mine"))->ValueAsInt(), 4);
    EXPECT_TRUE(later.DeleteComponent(String(u"Mine"), true));
    EXPECT_TRUE(later.DeleteComponent(second, true));
}

TEST(ComponentManager, TellsWhenTheDiskRefuses) {
    const TestApplication application;
    const DiskFolder folder = TestApplication::GetUserFolder(u"Arrange Styles");
    ASSERT_TRUE(folder.GetParent().EnsureExists());
    const std::filesystem::path path = folder.GetPathString().Chars();
    std::filesystem::remove_all(path);
    // A plain file now has the name of the folder, so neither the folder nor anything in it can be
    // created, whatever rights the user has.
    std::ofstream(path) << "no folder";
    // Static, so that the lambda can count without a capture. It is set to 0 separately because
    // the value would otherwise survive a repeated run of the test.
    static int told;
    told = 0;
    SetMessageBoxHook([](const String&, const String&) { return ++told; });
    GuiWindow window;
    NotAgainMessages messages(window);
    VellomarComponentManager styles(ComponentKind::ArrangeStyles, &messages);
    styles.Rescan();
    ComponentName name(u"Mine");
    EXPECT_FALSE(styles.CreateComponent(name, TreeNode(u"ArrangeStyle"),
                                        VellomarComponentManager::IfExists::Replace));
    EXPECT_EQ(told, 1);
    // The hook is shared by the whole program and would swallow the messages of later tests.
    SetMessageBoxHook(nullptr);
    std::filesystem::remove(path);
}

TEST(ComponentManager, KeepsWhatItCannotRead) {
    const TestApplication application;
    VellomarComponentManager shapes(ComponentKind::ChordShapes);
    ComponentName jazz(u"Jazz");
    ASSERT_TRUE(shapes.CreateComponent(jazz, TreeNode(u"Diagram"),
                                       VellomarComponentManager::IfExists::Replace));
    const std::filesystem::path path = shapes.GetFile(jazz).GetPathString().Chars();
    const std::filesystem::path kept = path.string() + ".damaged";
    // The old file can be read here, so it is overwritten and no copy is kept.
    ASSERT_TRUE(shapes.SaveComponentTree(jazz, TreeNode(u"Diagram")));
    EXPECT_FALSE(std::filesystem::exists(kept));

    const auto size = std::filesystem::file_size(path) - 1;
    // Without its last byte the file counts as damaged; the size identifies it from here on.
    std::filesystem::resize_file(path, size);
    // A folder with something in it bars the name of the copy. If the damaged file cannot be put
    // aside, saving has to fail and leave it untouched, as it may be all the user has.
    std::filesystem::create_directories(kept / "in the way");
    EXPECT_FALSE(shapes.SaveComponentTree(jazz, TreeNode(u"Diagram")));
    EXPECT_EQ(std::filesystem::file_size(path), size);
    std::filesystem::remove_all(kept);
    // With the name free again, the damaged file is kept under it first and the new one is
    // written.
    ASSERT_TRUE(shapes.SaveComponentTree(jazz, TreeNode(u"Diagram")));
    ASSERT_TRUE(std::filesystem::exists(kept));
    EXPECT_EQ(std::filesystem::file_size(kept), size);
    std::filesystem::remove(kept);
    EXPECT_TRUE(shapes.DeleteComponent(jazz, true));
}

TEST(ComponentManager, ScoresOfTheUserHideThoseOfTheEditor) {
    const TestApplication application;
    VellomarComponentManager papers(ComponentKind::ManuscriptPaper);
    papers.Rescan();
    const ComponentName piano(u"Piano");
    ASSERT_TRUE(papers.Exists(piano));
    EXPECT_FALSE(papers.IsUserComponent(piano));
    const std::unique_ptr<Score> paper = papers.LoadScore(piano);
    EXPECT_EQ(paper->GetMusic().GetNumStaves(), 2);
    // What comes with the editor can be neither overwritten nor deleted, not even with a yes.
    EXPECT_FALSE(papers.SaveScore(piano, *paper));
    EXPECT_FALSE(papers.DeleteComponent(piano, true));

    // Two copies, since CreateComponent may change the name it is given.
    ComponentName mine = piano, beside = piano;
    const std::unique_ptr<Score> solo = papers.LoadScore(String(u"Blank"));
    using IfExists = VellomarComponentManager::IfExists;
    // Names of the editor count as taken too, hence Piano 2.
    ASSERT_TRUE(papers.CreateComponent(beside, *solo, IfExists::TakeOtherName));
    EXPECT_EQ(beside.name, u"Piano 2");
    EXPECT_TRUE(papers.DeleteComponent(beside, true));
    // Creates a score of the user beside that of the editor. It has 1 stave instead of 2, so the
    // number of staves shows which one is loaded.
    ASSERT_TRUE(papers.CreateComponent(mine, *solo, IfExists::Replace));
    EXPECT_TRUE(papers.IsUserComponent(piano));
    EXPECT_EQ(papers.LoadScore(piano)->GetMusic().GetNumStaves(), 1);
    // Deletes only the user's score, and the editor's with its 2 staves appears again.
    EXPECT_TRUE(papers.DeleteComponent(piano, true));
    EXPECT_EQ(papers.LoadScore(piano)->GetMusic().GetNumStaves(), 2);
}

TEST(ComponentManager, FindsPluginsInSubFoldersAndSurvivesLoopsOfLinks) {
    const TestApplication application;
    const DiskFolder tools(TestApplication::GetUserFolder(u"Plugins"), u"Tools");
    const std::filesystem::path path = tools.GetPathString().Chars();
    std::filesystem::remove_all(path); // of a run that was ended
    ASSERT_TRUE(tools.EnsureExists());
    ASSERT_TRUE(DiskFile(tools, u"Sort.plg").AppendText(u"{}"));
    // The link leads back to its own folder. A scan that followed it without end would never
    // return, and one that followed it once would list Sort a second time.
    std::filesystem::create_directory_symlink(path, path / "Again");
    VellomarComponentManager plugins(ComponentKind::Plugins);
    plugins.Rescan();
    StringList found;
    // The editor's own examples are left out, so that the list holds only what this test made.
    for (const ComponentName& plugin : plugins.ListComponents())
        if (!plugin.ToPathText().StartsWith(u"Examples/")) found.Append(plugin.ToPathText());
    EXPECT_EQ(found, StringList{u"Tools/Sort"});
    EXPECT_TRUE(plugins.Exists(u"Examples/Count Notes"_s)); // it ships
    // Removes the link itself and doesn't follow it, so the loop does no harm here.
    std::filesystem::remove_all(path);
}
