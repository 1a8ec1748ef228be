/*
 * Stores a colour scheme in a tree node and reads it back, then reads a node that holds a single
 * setting.
 */
#include "app/mainwindow/colour_scheme.h"

#include "core/tree/tree_node.h"

#include <gtest/gtest.h>

TEST(ColourScheme, ComesBackAsItWasStored) {
    ColourScheme scheme;
    scheme.At(ColourScheme::Score) = {true, u"Laid Paper", 0x102030};
    scheme.At(ColourScheme::PartsBackground).colour = 0x405060;
    EXPECT_EQ(ColourScheme(scheme.ToTreeNode(u"TheColourScheme")), scheme);

    // What older settings lack is plain.
    TreeNode older(u"TheColourScheme");
    older.AddChild(u"Score")->AddChild(u"ShowTexture", true);
    EXPECT_TRUE(ColourScheme(older).At(ColourScheme::Score).showsTexture);
    // The node has no child for the parts, so they must equal those of a new scheme.
    EXPECT_EQ(ColourScheme(older).At(ColourScheme::Parts), ColourScheme().At(ColourScheme::Parts));
}
