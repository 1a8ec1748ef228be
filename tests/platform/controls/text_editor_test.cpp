#include <gtest/gtest.h>

#include "platform/controls/text/text_editor.h"

namespace platform {
namespace {

// Every character is 10 wide and 12 high, in format 1 twice as large.
class FixedMeasure : public TextMeasure {
public:
    int Advance(FormatId format, const char16_t*, int) override { return format == 1 ? 20 : 10; }
    Height HeightOf(FormatId format) override { return format == 1 ? Height{18, 6} : Height{9, 3}; }
};

class TextEditorTest : public testing::Test {
protected:
    void Set(std::u16string_view text) {
        editor.SetText(text);
        Arrange();
    }
    void Arrange() { editor.Arrange(flow, measure); }
    std::u16string Line(size_t index) const {
        const TextLine& line = editor.Layout().Lines().at(index);
        return editor.Text().Units().substr(static_cast<size_t>(line.start),
                                            static_cast<size_t>(line.end - line.start));
    }
    size_t LineCount() const { return editor.Layout().Lines().size(); }

    TextEditor editor;
    TextFlow flow;
    FixedMeasure measure;
};

TEST_F(TextEditorTest, WrapsBehindBlanksAndInsideLongWords) {
    flow = {.width = 75, .wraps = true};
    Set(u"two words  abcdefghij\n\nend");
    ASSERT_EQ(LineCount(), 6u);
    EXPECT_EQ(Line(0), u"two");
    EXPECT_EQ(Line(1), u"words");
    EXPECT_EQ(Line(2), u"abcdefg");
    EXPECT_EQ(Line(3), u"hij");
    EXPECT_EQ(Line(4), u"");
    EXPECT_EQ(Line(5), u"end");
    EXPECT_EQ(editor.Layout().Height(), 72);
    EXPECT_EQ(editor.Layout().Width(), 70);
    // The blanks at a wrapped end stand at the line's edge.
    EXPECT_EQ(editor.Layout().XOf(10), 50);
}

TEST_F(TextEditorTest, PlacesHebrewFromRightToLeftAndCountsAsItIsRead) {
    Set(u"ab \u05D0\u05D1\u05D2 c"); // three letters between Latin ones
    const TextLayout& layout = editor.Layout();
    const int places[] = {0, 10, 20, 30, 50, 40, 30, 70, 80};
    for (int i = 0; i <= 8; ++i)
        EXPECT_EQ(layout.XOf(i), places[i]) << i;
    const std::u16string& units = editor.Text().Units();
    EXPECT_EQ(layout.PositionAt(units, 0, 58), 3) << "the right edge is where the word begins";
    EXPECT_EQ(layout.PositionAt(units, 0, 52), 4);
    EXPECT_EQ(layout.PositionAt(units, 0, 32), 6);
    EXPECT_EQ(layout.PositionAt(units, 0, 500), 8);
    EXPECT_EQ(layout.SpanOf(0, 4, 6).left, 30);
    EXPECT_EQ(layout.SpanOf(0, 4, 6).right, 50);
    EXPECT_FALSE(editor.IsRightToLeft());
    Set(u"\u05D0\u05B8\u05D1"); // a vowel under the first letter
    editor.MoveTo(0, false);
    editor.Move(TextEditor::Step::Character, true, false);
    EXPECT_EQ(editor.Caret(), 2);
    editor.Delete(TextEditor::Step::Character, false);
    EXPECT_EQ(editor.Text().Units(), u"\u05D0\u05D1") << "the vowel alone";
    Set(u"\u05D0\u05D1!");
    EXPECT_TRUE(editor.IsRightToLeft());
    EXPECT_EQ(layout.XOf(3), 0) << "the sign ends the line on the left";
}

TEST_F(TextEditorTest, AlignsLinesAndFindsPositions) {
    flow = {.width = 100, .align = TextAlign::Right};
    Set(u"ab\ncdef");
    EXPECT_EQ(editor.Layout().XOf(0), 80);
    EXPECT_EQ(editor.Layout().XOf(3), 60);
    const std::u16string& units = editor.Text().Units();
    EXPECT_EQ(editor.Layout().PositionAt(units, 0, 84), 0);
    EXPECT_EQ(editor.Layout().PositionAt(units, 0, 86), 1);
    EXPECT_EQ(editor.Layout().PositionAt(units, 1, 500), 7);
    EXPECT_EQ(editor.Layout().LineAt(12), 1);
    EXPECT_EQ(editor.Layout().LineAt(-5), 0);
}

TEST_F(TextEditorTest, PairsAndAccentsStayWhole) {
    Set(u"a\U0001D11Ee\u0301z");
    editor.Select(1, 1);
    editor.Move(TextEditor::Step::Character, true, false);
    EXPECT_EQ(editor.Caret(), 3);
    editor.Move(TextEditor::Step::Character, true, false);
    EXPECT_EQ(editor.Caret(), 5);
    editor.Delete(TextEditor::Step::Character, false);
    editor.Delete(TextEditor::Step::Character, false);
    EXPECT_EQ(editor.Text().Units(), u"az");
}

TEST_F(TextEditorTest, WordsAsUsersSelectThem) {
    Set(u"Allegro, ma non");
    EXPECT_EQ(editor.WordBreak(0, true), 7);
    EXPECT_EQ(editor.WordBreak(7, true), 9);
    EXPECT_EQ(editor.WordBreak(11, false), 9);
    editor.SelectWordAt(10);
    EXPECT_EQ(editor.SelectionStart(), 9);
    EXPECT_EQ(editor.SelectionEnd(), 11);

    Set(u"to 13.75.");
    editor.SelectWordAt(4);
    EXPECT_EQ(editor.SelectionStart(), 3);
    EXPECT_EQ(editor.SelectionEnd(), 8);
}

TEST_F(TextEditorTest, LinesKeepTheirColumn) {
    Set(u"abcdef\na\nabcdef");
    editor.Select(5, 5);
    editor.MoveLines(1, false);
    EXPECT_EQ(editor.Caret(), 8);
    editor.MoveLines(1, true);
    EXPECT_EQ(editor.Caret(), 14);
    EXPECT_EQ(editor.SelectionStart(), 8);
}

TEST_F(TextEditorTest, TypingIsUndoneTogetherAndInOrder) {
    Set(u"one");
    editor.Select(0, 3);
    for (const char16_t* typed : {u"x", u"y"})
        editor.Type(typed);
    editor.Select(0, 0);
    editor.Replace(u"- ");
    EXPECT_EQ(editor.Text().Units(), u"- xy");
    EXPECT_TRUE(editor.Undo());
    EXPECT_EQ(editor.Text().Units(), u"xy");
    EXPECT_TRUE(editor.Undo());
    EXPECT_EQ(editor.Text().Units(), u"one");
    EXPECT_EQ(editor.SelectionEnd(), 3);
    EXPECT_FALSE(editor.Undo());

    EXPECT_TRUE(editor.Redo());
    EXPECT_EQ(editor.Text().Units(), u"xy");
    EXPECT_TRUE(editor.Redo());
    EXPECT_EQ(editor.Text().Units(), u"- xy");
    EXPECT_FALSE(editor.Redo());
    EXPECT_TRUE(editor.Undo());
    editor.Type(u"z"); // instead
    EXPECT_FALSE(editor.Redo());
}

TEST_F(TextEditorTest, FormatsFollowTheCaret) {
    Set(u"abcd");
    editor.Select(1, 3);
    editor.ChangeFormat([](FormatId) { return FormatId{1}; });
    Arrange();
    EXPECT_EQ(editor.Layout().XOf(4), 60);
    EXPECT_EQ(editor.Layout().Lines()[0].ascent, 18);
    editor.Select(3, 3);
    EXPECT_EQ(editor.TypingFormat(), 1);
    editor.Select(1, 1);
    EXPECT_EQ(editor.TypingFormat(), 0);
    // A format set without a selection holds for what is typed there next.
    editor.ChangeFormat([](FormatId) { return FormatId{1}; });
    editor.Type(u"X");
    EXPECT_EQ(editor.Text().FormatAt(1), 1);
    editor.Undo();
    editor.Undo();
    EXPECT_EQ(editor.Text().Runs().size(), 1u);
    // An emptied text keeps the format of what was there.
    editor.Select(0, 4);
    editor.ChangeFormat([](FormatId) { return FormatId{1}; });
    editor.Select(0, 4);
    editor.Replace(u"");
    EXPECT_EQ(editor.TypingFormat(), 1);
}

TEST_F(TextEditorTest, AnEmptyTextKeepsItsFormatWhenAllIsUndone) {
    Set(u"");
    editor.ChangeFormat([](FormatId) { return FormatId{1}; });
    for (const char16_t* typed : {u"a", u"b"})
        editor.Type(typed);
    EXPECT_TRUE(editor.Undo());
    EXPECT_EQ(editor.TypingFormat(), 1);
}

} // namespace
} // namespace platform
