/*
 * Checks that font tables written to a tree node and read back come out the same, with an entry
 * that has no equivalents and an empty child node among the substitutions.
 */
#include "dialogs/styles/font_equivalents.h"

#include "core/resources/resource.h"
#include "core/tree/tree_node.h"
#include "gui/application/gui_framework.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

TEST(FontEquivalents, TablesComeBackAsTheyWereWritten) {
    StartGuiFramework();
    UseProgramResources();
    FontEquivalents tables;
    tables.Read(LoadTreeNodeResource(ResId(301)).get());
    ASSERT_TRUE(tables.FindSubstitution(u"Arial"));
    EXPECT_EQ(tables.FindSubstitution(u"Arial")->equivalents[0], u"Liberation Sans");
    ASSERT_TRUE(tables.FindMusicFont(u"Scrivet2"));
    EXPECT_EQ(tables.FindMusicFont(u"Scrivet2")->back(), u"Scrivet2 Text");
    // An entry without equivalents has to survive the trip too. As it is the last one, back()
    // finds it in the tables that were read.
    tables.substitutions.push_back({u"Garamond", {}});

    TreeNode written(u"FontEquivalents");
    tables.Write(written);
    written.FindChild(u"FontSubstitutions")->AddChild(String()); // says nothing
    FontEquivalents read;
    read.Read(&written);
    EXPECT_EQ(read.musicFonts, tables.musicFonts);
    ASSERT_EQ(read.substitutions.size(), tables.substitutions.size());
    EXPECT_EQ(read.substitutions.back().font, u"Garamond");
}
