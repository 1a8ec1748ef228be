// The forms of tree-node files: text in two encodings and the typed form in two versions.
#include <gtest/gtest.h>
#include <random>
#include <string>

#include "core/text/text_buffer.h"
#include "core/tree/tree_node.h"
#include "core/tree/tree_node_reader.h"
#include "core/tree/tree_node_writer.h"
#include "core/tree/tree_reading.h"

namespace {

constexpr TreeNodeForm kForms[] = {TreeNodeForm::Text8, TreeNodeForm::Text16, TreeNodeForm::Typed1,
                                   TreeNodeForm::Typed2};

// The reader is not told the form and must find it in the bytes. Just text or typed is compared,
// because Text8 turns to 16 bits when a tree holds letters beyond ASCII. A null result is left to
// the caller to judge.
std::unique_ptr<TreeNode> Reread(const TreeNode& node, TreeNodeForm form) {
    TextBuffer bytes;
    WriteTreeNode(node, form, bytes);
    TreeNodeForm found = {};
    auto tree = ReadTreeNodeFromBytes(bytes.Chars(), bytes.Length(), &found);
    EXPECT_TRUE(!tree || IsTyped(found) == IsTyped(form));
    return tree;
}

// Passes the size along, so the bytes may contain zeros, as 16-bit text does.
std::unique_ptr<TreeNode> ReadBytes(const std::string& bytes) {
    return ReadTreeNodeFromBytes(bytes.data(), bytes.size());
}

// Its labels and values hold what the text form uses itself or could misread: quotes, braces,
// backslashes, line ends, a percent sign before digits, and blanks at the start of a label. The
// node last comes after a nested group, so a block closed at the wrong place would misplace it.
TreeNode DifficultTree() {
    TreeNode root(u"Plug-in");
    root.AddChild(u"Run", u"() { trace(\"a\\b\"); }\r\n\tx = '{';\n");
    root.AddChild(u"Text", u"\\B\\bold\\b\\");
    root.AddChild(u"Hi Wood Block", 76);
    root.AddChild(u"a{b", u"");
    root.AddChild(u" 100%0025\"%\r\n", u"\"");
    root.AddChild(u"");
    TreeNode* group = root.AddChild(u"");
    group->AddChild(u"")->AddChild(u"", u"value alone");
    group->AddChild(u"Clef", u"\U0001D11E \u00E9");
    root.AddChild(u"last");
    return root;
}

TEST(TreeNodeFiles, EveryFormKeepsEveryTree) {
    const TreeNode tree = DifficultTree();
    for (const TreeNodeForm form : kForms) {
        if (form == TreeNodeForm::Typed1) continue; // has no clef in its code page
        const auto reread = Reread(tree, form);
        ASSERT_TRUE(reread);
        EXPECT_TRUE(*reread == tree) << static_cast<int>(form);
    }
    const auto fromString = ReadTreeNodeFromString(tree.WriteToString());
    ASSERT_TRUE(fromString);
    EXPECT_TRUE(*fromString == tree);
}

// The seed is fixed, so a tree that fails can be made again by its number. A node has up to 3
// children and depth ends the recursion: Make(3) gives at most 1 + 3 + 9 + 27 = 40 nodes.
class RandomTrees {
public:
    TreeNode Make(int depth) {
        TreeNode node(Text(), Text());
        for (int children = depth ? Number(4) : 0; children; --children)
            node.AddChild(std::make_unique<TreeNode>(Make(depth - 1)));
        return node;
    }
    // Gives 0 to below - 1; below must be positive, as it divides.
    int Number(int below) { return static_cast<int>(random_() % static_cast<unsigned>(below)); }

private:
    String Text() {
        // Mostly units with a meaning in the text form, and U+FEFF, which at the start of a file
        // would be a byte order mark.
        static constexpr WChar kUnits[] = u"a0F%{}\"\\ \t\r\n\u00E9\uFEFF";
        String text;
        // At least one text in three is empty, and the others have up to 7 units. The - 1 below
        // leaves out the zero that closes the literal.
        for (int units = Number(3) ? Number(8) : 0; units; --units)
            text += kUnits[Number(std::size(kUnits) - 1)];
        return text;
    }

    std::mt19937 random_{20061};
};

TEST(TreeNodeFiles, RandomTreesComeBackEqual) {
    RandomTrees random;
    for (int i = 0; i < 3000; ++i) {
        const TreeNode tree = random.Make(3);
        // Odd trees go through text and even ones through the typed form, so the number in the
        // message tells the form too.
        const auto reread = Reread(tree, i % 2 ? TreeNodeForm::Text8 : TreeNodeForm::Typed2);
        ASSERT_TRUE(reread && *reread == tree) << "tree " << i;
    }
}

TEST(TreeNodeFiles, WritesTheTextFormOfShortcutSets) {
    TreeNode set(u"Version", 2);
    TreeNode* entry = set.AddChild(u"");
    entry->AddChild(u"CommandID", 4);
    entry->AddChild(u"Enabled", true);
    // Numbers and truth values are stored as text, and a block opens on the line after its label.
    EXPECT_EQ(set.WriteToString(), u"Version \"2\"\r\n{\r\n{\r\nCommandID \"4\"\r\n"
                                   u"Enabled \"True\"\r\n}\r\n}\r\n");
}

// Scores in text form indent with blanks, put blanks behind values, open blocks on a later line,
// and go on after the root's end.
TEST(TreeNodeFiles, ReadsScoreText) {
    const auto score =
        ReadBytes("\xEF\xBB\xBFVmfFileVersion \"10270027\" \n"
                  "\n {\n Type \"Score\"\n MajorVersion \"1\" \n Music \n"
                  "  {\n  Type \"Music\"\n  Staves\n  {\n   \n   {\n   Type \"Stave\"\n"
                  "   }\n  }\n  Sizes \"(3) [1 2 3]\" \n  }\n }\n"
                  "PelluxOptions \n {\n Type \"PelluxOptions\"\n }\n");
    ASSERT_TRUE(score);
    EXPECT_EQ(score->Label(), u"VmfFileVersion");
    EXPECT_EQ(score->ValueAsInt(), 10270027);
    EXPECT_EQ(score->GetString(u"Type"), u"Score");
    const TreeNode* music = score->FindChild(u"Music");
    ASSERT_TRUE(music && music->FindChild(u"Staves"));
    // The stave is a block without a label, so it is reached by its index.
    EXPECT_EQ(music->FindChild(u"Staves")->GetChild(0)->GetString(u"Type"), u"Stave");
    EXPECT_EQ(music->FindChild(u"Sizes")->ValueAsInt16Array().size(), 3u);
    // Stands behind the root's closing brace in the text and still becomes a child of the root.
    EXPECT_TRUE(score->FindChild(u"PelluxOptions"));
}

TEST(TreeNodeFiles, KnowsTheEncoding) {
    // One node in four encodings: UTF-8 without and with its mark, single bytes, and 16 bits with
    // the high byte first. E9 before a quote is not valid UTF-8, which tells the third from the
    // first. The last needs its length, 2 + 7 * 2 = 16, because of its zeros.
    const std::string cases[] = {"Name \"\xC3\xA9\"", "\xEF\xBB\xBFName \"\xC3\xA9\"",
                                 "Name \"\xE9\"", // Western
                                 std::string("\xFE\xFF\0N\0a\0m\0e\0\"\0\xE9\0\"", 16)};
    for (const std::string& bytes : cases) {
        const auto node = ReadBytes(bytes);
        ASSERT_TRUE(node);
        EXPECT_EQ(node->Label(), u"Name");
        EXPECT_EQ(node->Value(), u"\u00E9");
    }
}

// Others take bytes for letters of their code page.
TEST(TreeNodeFiles, TextIsEightBitsWideOnlyInAscii) {
    const auto write = [](const WChar* value) {
        TextBuffer bytes;
        WriteTreeNode(TreeNode(u"Name", value), TreeNodeForm::Text8, bytes);
        return std::string(bytes.Chars(), bytes.Length());
    };
    EXPECT_EQ(write(u"e"), "Name \"e\"\r\n");
    // The mark FF FE and ten units with the low byte first: 2 + 10 * 2 = 22 bytes.
    EXPECT_EQ(write(u"\u00E9"), std::string("\xFF\xFEN\0a\0m\0e\0 \0\"\0\xE9\0\"\0\r\0\n\0", 22));
}

TEST(TreeNodeFiles, ReadsOnlyTheHeader) {
    // Breaks off inside Programs, so reading all of it fails, while both labels asked for below
    // come before the break.
    const std::string file = "{\nFileVersion \"20001\"\nMIDIDevice \"GM\"\nPrograms\n{\n\"x\"";
    EXPECT_FALSE(ReadBytes(file));
    const auto head = ReadTreeNodeHeader(file.data(), file.size(), {u"FileVersion", u"MIDIDevice"});
    ASSERT_TRUE(head);
    EXPECT_EQ(head->GetInt(u"FileVersion"), 20001);
    EXPECT_EQ(head->GetString(u"MIDIDevice"), u"GM");
}

TEST(TreeNodeFiles, DamagedTextIsNoTree) {
    // Empty input, a quote or block left open and a brace that closes nothing must all give null
    // rather than part of a tree.
    for (const char* text : {"", " \r\n", "}", "a \"open", "a {", "a { b", "a }", "{ \"x\"\" }"})
        EXPECT_FALSE(ReadBytes(text)) << text;
    // A reader that called itself for each brace without a limit would run out of stack here.
    EXPECT_FALSE(ReadBytes(std::string(100'000, '{')));
    EXPECT_TRUE(ReadBytes("{}"));
}

TEST(TreeNodeFiles, SurvivesDamage) {
    std::mt19937 random(7);
    TreeNode tree = DifficultTree();
    // The tree starts with 8 children, so i % 8 copies the original ones, and 20 copies make 28.
    for (int i = 0; i < 20; ++i)
        tree.AddChild(std::make_unique<TreeNode>(*tree.GetChild(i % 8)));
    for (const TreeNodeForm form : {TreeNodeForm::Text16, TreeNodeForm::Typed2}) {
        TextBuffer good;
        WriteTreeNode(tree, form, good);
        for (int i = 0; i < 10'000; ++i) {
            // On the heap and no byte longer, so that a read past the end is noticed.
            std::vector<char> bad(good.begin(), good.begin() + random() % (good.Length() + 1));
            // Changes up to three bytes; with none, the cut above is the damage. A piece cut down
            // to nothing is skipped, since % 0 is undefined.
            for (unsigned changes = random() % 4; changes && !bad.empty(); --changes)
                bad[random() % bad.size()] = static_cast<char>(random());
            // The result is not looked at: damaged bytes may still make a tree, and what counts is
            // that reading stays within them and returns.
            ReadTreeNodeFromBytes(bad.data(), bad.size());
            TreeGoal everything; // the checksum would refuse nearly all of them
            TreeNode root;
            // The 16-bit text goes through here as well, as bytes that were not meant for this
            // reader.
            ReadTypedTree(reinterpret_cast<const unsigned char*>(bad.data()), bad.size(), 2,
                          everything, root);
        }
    }
}

} // namespace
