/*
 * Checks the translation between a method as stored in a plug-in file, with parameters, brackets
 * and single quotes, and as shown in the editor. ToStored and FromStored are run one after the
 * other, so the cases cover both directions and the stability of the round trip. A second table
 * reads methods in layouts that ToStored itself would not write.
 */
#include "plugins/editor/method_text.h"

#include <gtest/gtest.h>

TEST(MethodText, KeepsWhatAProgramMeans) {
    struct Case {
        const WChar* typed;
        const WChar* stored;
        const WChar* shown; // null: as typed
    };
    // The line break behind the opening bracket belongs to the stored frame and not to the body.
    // The closing bracket follows the body directly unless a comment would swallow it; then a line
    // break is put between. Quotes inside comments are changed too, except in one that holds an
    // apostrophe of its own. A text left open keeps its single quote when shown.
    const Case cases[] = {
        {u"\tTrace(\"abc\");\n", u"(a, b) {\n\tTrace('abc');\n}", nullptr},
        {u"Trace('abc' & '5');", u"(a, b) {\nTrace('abc' & '5');}", u"Trace(\"abc\" & \"5\");"},
        // An apostrophe would end the text in the file.
        {u"Trace(\"don't\");", u"(a, b) {\nTrace('don\\'t');}", nullptr},
        {u"Trace('don\\'t');", u"(a, b) {\nTrace('don\\'t');}", u"Trace(\"don't\");"},
        // Other programs end the file's value at a double quote.
        {u"x = \"a\\\"b\\\\\" & '\"';", u"(a, b) {\nx = 'a\\'b\\\\' & '\\'';}",
         u"x = \"a'b\\\\\" & \"'\";"},
        // Comments stay, and keep away from the closing bracket.
        {u"x = \"5\"; // it's", u"(a, b) {\nx = '5'; // it's\n}", nullptr},
        {u"/* \"ab\" */ x; // 'ab' }", u"(a, b) {\n/* 'ab' */ x; // 'ab' }\n}",
         u"/* 'ab' */ x; // 'ab' }"},
        {u"x = \"http://a\";", u"(a, b) {\nx = 'http://a';}", nullptr},
        {u"x = \"open", u"(a, b) {\nx = 'open}", u"x = 'open"},
    };
    for (const Case& each : cases) {
        const String stored = MethodText{.parameters = u"a, b", .body = each.typed}.ToStored();
        EXPECT_EQ(stored, each.stored);
        const MethodText again = MethodText::FromStored(stored);
        EXPECT_EQ(again.parameters, u"a, b");
        EXPECT_EQ(again.body, each.shown ? each.shown : each.typed);
        // Storing what was read back must give the same text, or a method would change a little
        // with each save.
        EXPECT_EQ(again.ToStored(), stored);
    }
}

TEST(MethodText, ReadsMethodsHoweverTheyAreWritten) {
    struct Case {
        const WChar* stored;
        const WChar* parameters;
        const WChar* body;
        // Counts the line breaks of the stored text before the body, so that lines of the one can
        // be converted to lines of the other. "\r\n" counts once, and "(a)\n{\nx;\n}" gives 2.
        int firstLine;
    };
    // One blank or line break behind the opening bracket is dropped, while blanks before the
    // closing one stay: "{ x; }" gives "x; ". Parameters may be missing, and an empty text gives
    // an empty method.
    const Case cases[] = {
        {u"(){x = 1;}", u"", u"x = 1;", 0},       {u"(){ ; }", u"", u"; ", 0},
        {u"(a){\r\nx;\r\n}", u"a", u"x;\r\n", 1}, {u"{ x; }", u"", u"x; ", 0},
        {u"(a)\n{\nx;\n}", u"a", u"x;\n", 2},     {u"", u"", u"", 0},
    };
    for (const Case& each : cases) {
        const MethodText method = MethodText::FromStored(each.stored);
        EXPECT_EQ(method.parameters, each.parameters);
        EXPECT_EQ(method.body, each.body);
        EXPECT_EQ(method.firstLine, each.firstLine);
    }
}
