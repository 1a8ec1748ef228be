/*
 * Builds trees of word menus by hand or stores them as component files, loads them into a
 * MusicTermsList and compares the words of each menu as one string. Loading joins stored menus
 * with defaults by name: the user's menus and words come first, and what they lack follows. Saving
 * and loading in turn shows that removed entries stay removed and that unknown keys survive. The
 * tests that touch files set up the application and the program resources first and delete the
 * user's folder at the end.
 */
#include "components/music_terms.h"

#include "components/vellomar_component_manager.h"
#include "core/tree/tree_node.h"
#include "support/program_resources.h"
#include "support/test_application.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

namespace {

// A null menu gives an empty string, so a failed FindByName shows up as a wrong text and not as a
// crash. Terms are parted by one space: DB and q give "DB q".
String Words(const MusicTerms* menu) {
    String words;
    for (size_t i = 0; menu && i < menu->terms.size(); ++i)
        words += (i ? u" " : u"") + menu->terms[i].text;
    return words;
}

// The shape that Load expects: an unnamed child for each menu, with its Name and a MusicTerms
// node, below which each term is again an unnamed child. The font flag is set on every term, as it
// belongs to the word and not to the menu.
void AddMenu(TreeNode& root, const String& name, bool isMusic, const std::vector<String>& words) {
    TreeNode& menu = *root.AddChild(String());
    menu.AddChild(u"Name", name);
    TreeNode& terms = *menu.AddChild(u"MusicTerms");
    for (const String& word : words) {
        TreeNode& term = *terms.AddChild(String());
        term.AddChild(u"Text", word);
        term.AddChild(u"UseMusicFont", isMusic);
    }
}

} // namespace

TEST(MusicTerms, UsersKeepTheirMenusAndGetWhatTheyLack) {
    TreeNode defaults(u"WordMenus");
    AddMenu(defaults, u"Notes", true, {u"DB", u"q"});
    AddMenu(defaults, u"Tempo", false, {u"Largo", u"Presto"});
    AddMenu(defaults, u"Technique", false, {u"arco"});
    TreeNode stored(u"WordMenus");
    AddMenu(stored, u"Mine", true, {u"\u00BC"});
    AddMenu(stored, u"Tempo", false, {u"Presto", u"\u00BC vivo"});
    AddMenu(stored, u"Notes", true, {u"\u00BC\u00BD"});

    MusicTermsList list;
    list.Load(&stored, &defaults);
    // Loading the same menus once more, without defaults, must neither double a menu nor a word.
    list.Load(&stored, nullptr);
    // Three stored menus and Technique, which only the defaults have. Notes and Tempo are in both
    // trees and are joined by name.
    ASSERT_EQ(list.GetMenus().size(), 4U);
    EXPECT_EQ(Words(&list.GetMenus()[0]), u"\u00BC") << "no menu of the editor's";
    // The user's order stays and the missing Largo goes to the end. Presto, known to both, comes
    // once.
    EXPECT_EQ(Words(&list.GetMenus()[1]), u"Presto \u00BC vivo Largo");
    // Here the stored text gives way to the words of the default menu, unlike in "Mine", which has
    // no default of its name.
    EXPECT_EQ(Words(&list.GetMenus()[2]), u"DB q");
    EXPECT_EQ(Words(&list.GetMenus()[3]), u"arco");
    // Menu names are told apart by case.
    EXPECT_FALSE(list.FindByName(u"tempo"));
}

TEST(MusicTerms, WhatWasTakenOutStaysAway) {
    TreeNode defaults(u"WordMenus");
    AddMenu(defaults, u"Tempo", false, {u"Largo", u"Presto"});
    AddMenu(defaults, u"Technique", false, {u"arco"});
    MusicTermsList list;
    list.Load(nullptr, &defaults);
    // Largo and the whole Technique menu are taken out, which leaves Tempo with Presto alone.
    list.GetMenus()[0].terms.erase(list.GetMenus()[0].terms.begin());
    list.GetMenus().pop_back();
    AddMenu(defaults, u"Notes", true, {u"q"}); // those of a later version
    // Largo and Technique are still among the defaults and must not come back, while Notes, which
    // the list never had, must be added. The second pass repeats this with Notes already in the
    // saved tree, where it must not appear twice.
    for (const int start : {1, 2}) {
        TreeNode stored(u"WordMenus");
        list.Save(stored);
        list.Load(&stored, &defaults);
        ASSERT_EQ(list.GetMenus().size(), 2U) << start;
        EXPECT_EQ(Words(&list.GetMenus()[0]), u"Presto");
        EXPECT_EQ(list.GetMenus()[1].name, u"Notes");
    }
}

TEST(MusicTerms, KeysOfOtherSystemsGoAlong) {
    TreeNode stored(u"WordMenus");
    AddMenu(stored, u"Tempo", false, {u"Largo"});
    TreeNode& term = *stored.GetChild(0)->FindChild(u"MusicTerms")->GetChild(0);
    // The key goes into the stored tree before loading, so it can reach the saved tree only by way
    // of the list.
    term.AddChild(u"MacHotKey", 77);
    MusicTermsList list;
    list.Load(&stored, &stored);
    TreeNode saved(u"WordMenus");
    list.Save(saved);
    const TreeNode& kept = *saved.GetChild(0)->FindChild(u"MusicTerms")->GetChild(0);
    EXPECT_EQ(kept.GetInt(u"MacHotKey"), 77);
}

TEST(MusicTerms, TheMenusOfAllFilesAreJoined) {
    const TestApplication application;
    UseProgramResources();
    VellomarComponentManager files(ComponentKind::WordMenus);
    for (const WChar* const name : {u"Band", u"Choir"}) {
        TreeNode root(u"WordMenus");
        AddMenu(root, name, false, {u"shout", u"hum"});
        // Each file puts one word, its own name, into a menu that both have, so the joined menu
        // shows which files were read and in what order.
        AddMenu(root, u"Shared", false, {name});
        ComponentName component{String(name)};
        ASSERT_TRUE(
            files.CreateComponent(component, root, VellomarComponentManager::IfExists::Replace));
    }
    MusicTermsList list;
    list.LoadComponent();
    EXPECT_EQ(Words(list.FindByName(u"Band")), u"shout hum");
    EXPECT_EQ(Words(list.FindByName(u"Shared")), u"Band Choir");

    // They can be changed as all others.
    std::erase_if(list.GetMenus(), [](const MusicTerms& menu) { return menu.name == u"Choir"; });
    // Choir is the last word of Shared. Together with the erased menu, nothing that came from the
    // second file is left.
    std::ranges::find(list.GetMenus(), u"Shared", &MusicTerms::name)->terms.pop_back();
    ASSERT_TRUE(list.SaveComponent());
    // The files are read again here, so a change that was not saved to them would be undone by
    // this.
    list.LoadComponent();
    EXPECT_FALSE(list.FindByName(u"Choir"));
    EXPECT_EQ(Words(list.FindByName(u"Shared")), u"Band");
    // The user's folder would otherwise feed these menus to later tests.
    std::filesystem::remove_all(
        TestApplication::GetUserFolder(u"Word Menus").GetPathString().Chars());
}

TEST(MusicTerms, ChangedMenusAreThereAgainAfterTheNextStart) {
    const TestApplication application;
    UseProgramResources();
    MusicTermsList list;
    list.LoadComponent();
    const size_t own = list.GetMenus().size();
    // The program's own menus must be there, since the first of them is changed below.
    ASSERT_GE(own, 4U);
    for (const int round : {1, 2}) { // the second one replaces the first
        list.GetMenus().push_back({u"Jazz", {{u"swing", false, KeyCode('J' | KeyCode::kCtrl)}}});
        list.GetMenus()[0].terms.push_back({u"fpp", true, KeyCode()});
        ASSERT_TRUE(list.SaveComponent());
        // A list of its own stands for the next start: it knows only what was saved.
        MusicTermsList next;
        next.LoadComponent();
        // Each round adds another menu named Jazz, so the second leaves two of them. Menus of the
        // same name within one saved list are kept apart and counted singly.
        ASSERT_EQ(next.GetMenus().size(), own + static_cast<size_t>(round));
        EXPECT_EQ(Words(&next.GetMenus()[0]), Words(&list.GetMenus()[0]));
        EXPECT_TRUE(next.GetMenus()[0].terms.back().usesMusicFont);
        ASSERT_TRUE(next.FindByName(u"Jazz"));
        EXPECT_EQ(next.FindByName(u"Jazz")->terms[0].hotKey, KeyCode('J' | KeyCode::kCtrl));
    }
    std::filesystem::remove_all(
        TestApplication::GetUserFolder(u"Word Menus").GetPathString().Chars());
}
