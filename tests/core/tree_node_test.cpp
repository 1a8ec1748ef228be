/*
 * Builds small trees in memory and reads them back, to pin down how nodes keep typed values as
 * text, find children by label, take in or replace whole branches and guide a visitor. Labels need
 * not be unique, so several tests turn on which of two equal labels wins. Ownership matters as
 * well: a branch given to a node by unique pointer belongs to it, and a refused one stays with the
 * caller.
 */
#include "core/tree/tree_node.h"

#include <gtest/gtest.h>

namespace {

TEST(TreeNode, ReadsValuesOfChildrenOrTheFallback) {
    TreeNode node;
    node.AddChild(u"Name", u"Flute");
    node.AddChild(u"On", true);
    node.AddChild(u"Old", u"1");
    node.AddChild(u"Off", u"yes");
    node.AddChild(u"Half", 0.5);
    node.AddChild(u"Time", int64_t{1} << 40);
    node.AddPoint(u"At", {3, -4});
    node.AddRect(u"Frame", {1, 2, 30, 40});
    // A second child of the same label is kept beside the first. GetString still answers "Flute",
    // and FindChildWithValue can tell the two apart.
    node.AddChild(u"Name", u"second");

    EXPECT_EQ(node.GetString(u"Name"), u"Flute");
    EXPECT_TRUE(node.GetBool(u"On") && node.GetBool(u"Old"));
    // The child exists, so its text decides and the fallback of true is not used: "1" counts as
    // true, "yes" does not.
    EXPECT_FALSE(node.GetBool(u"Off", true));
    EXPECT_EQ(node.FindChild(u"Half")->Value(), u"0.500000");
    EXPECT_EQ(node.GetFloat(u"Half"), 0.5f);
    EXPECT_EQ(node.GetInt64(u"Time"), int64_t{1} << 40);
    EXPECT_EQ(node.GetPoint(u"At", {9, 9}), (TreePoint{3, -4}));
    EXPECT_EQ(node.GetRect(u"Frame"), (TreeRect{1, 2, 30, 40}));
    EXPECT_EQ(node.GetPoint(u"Missing", {9, 9}), (TreePoint{9, 9}));
    EXPECT_EQ(node.GetInt(u"Missing", 7), 7);
    EXPECT_EQ(TreeNode::GetInt(nullptr, u"Name", 7), 7);
    EXPECT_EQ(TreeNode::GetString(nullptr, u"Name", u"none"), u"none");
    EXPECT_TRUE(node.FindChildWithValue(u"Name", u"second"));
    EXPECT_FALSE(node.FindChildWithValue(u"Name", u"third"));
}

TEST(TreeNode, KeepsSeveralNumbersInOneValue) {
    TreeNode node;
    node.SetPoint16({48, -3});
    EXPECT_EQ(node.Value(), u"48,-3");
    EXPECT_EQ(node.ValueAsPoint16(), (TreePoint{48, -3}));
    node.SetInt16Array({1, -2, 32767});
    // The count stands in front, in parentheses, and the numbers follow in brackets.
    EXPECT_EQ(node.Value(), u"(3) [1 -2 32767]");
    EXPECT_EQ(node.ValueAsInt16Array(), (std::vector<int16_t>{1, -2, 32767}));
    const std::vector<uint8_t> bytes = {0, 0x7F, 0xFF};
    node.SetBytes(bytes.data(), bytes.size());
    EXPECT_EQ(node.ValueAsBytes(), bytes);
}

TEST(TreeNode, NeverGoesBelowItself) {
    auto root = std::make_unique<TreeNode>(u"root");
    TreeNode* leaf = root->AddChild(u"middle")->AddChild(u"leaf");
    // The root owns the leaf, so taking it in would close a ring of owners. AddChild returns null
    // and leaves the pointer unmoved.
    EXPECT_FALSE(leaf->AddChild(std::move(root)));
    ASSERT_TRUE(root);
    EXPECT_EQ(root->GetChild(0)->GetChild(0), leaf);
}

TEST(TreeNode, SetChildReplacesTheContentsOfTheSameLabel) {
    TreeNode node;
    node.AddChild(u"A", 1)->AddChild(u"old");
    node.AddChild(u"B", 2);
    auto fresh = std::make_unique<TreeNode>(u"A", 3);
    fresh->AddChild(u"new");
    node.SetChild(std::move(fresh));
    // No child is called C yet, so this one is added: A, B and C make three.
    node.SetChild(std::make_unique<TreeNode>(u"C", 4));
    ASSERT_EQ(node.ChildCount(), 3);
    EXPECT_EQ(node.GetInt(u"A"), 3);
    EXPECT_TRUE(node.GetChild(0)->FindChild(u"new"));
    EXPECT_FALSE(node.GetChild(0)->FindChild(u"old"));
}

TEST(TreeNode, AssignsFromItsOwnBranch) {
    TreeNode node(u"top");
    node.AddChild(u"inner", 5)->AddChild(u"leaf");
    // The source belongs to the node that is overwritten, so its contents must outlive the old
    // children.
    node = *node.GetChild(0);
    EXPECT_EQ(node.Label(), u"inner");
    ASSERT_EQ(node.ChildCount(), 1);
    EXPECT_EQ(node.GetChild(0)->Label(), u"leaf");
}

// With many children the search uses a table, which every change has to reach.
TEST(TreeNode, FindsChildrenAfterChanges) {
    TreeNode node;
    for (int i = 0; i < 100; ++i)
        node.AddChild(String(i), i);
    TreeNode* renamed = node.FindChild(u"50");
    // Two children are now called 99, at places 50 and 99, and the search must give the earlier
    // one. Deleting it uncovers the other, whose value is 99; inserting a third in front hides
    // that again with -1.
    renamed->SetLabel(u"99");
    EXPECT_FALSE(node.FindChild(u"50"));
    EXPECT_EQ(node.FindChild(u"99"), renamed);
    node.DeleteChild(renamed);
    EXPECT_EQ(node.GetInt(u"99"), 99);
    node.InsertChild(0, std::make_unique<TreeNode>(u"99", -1));
    EXPECT_EQ(node.GetInt(u"99"), -1);
}

TEST(TreeNode, VisitorChoosesWhereToDescend) {
    struct Visitor : TreeNodeVisitor {
        String seen;
        bool Visit(TreeNode& node, TreeNode* parent, int depth) override {
            EXPECT_EQ(parent == nullptr, depth == 0);
            seen += node.Label() + String(depth);
            return node.Label() != u"b";
        }
        void Leave(TreeNode& node, TreeNode*, int) override { seen += u"/" + node.Label(); }
    } visitor;
    TreeNode root(u"r");
    root.AddChild(u"a")->AddChild(u"x");
    root.AddChild(u"b")->AddChild(u"y");
    root.Accept(visitor);
    // Returning false for b skips its child y, but Leave is still called for b.
    EXPECT_EQ(visitor.seen, u"r0a1x2/x/ab1/b/r");
}

} // namespace
