/*
 * Checks ReadMark against a table of texts and zero-based marks, where -1 stands for no result.
 */
#include "score/symbols/rehearsal_mark.h"

#include "core/text/text_buffer.h"

#include <gtest/gtest.h>

namespace {

TEST(RehearsalMark, IsReadAsItIsWritten) {
    constexpr int none = -1;
    const struct {
        const WChar* text;
        // Repeated letters and numbers both count on by 26: "ccc" is 2 + 2 * 26 = 54, "b2" is 1 +
        // 2 * 26 = 53.
        int mark;
    } cases[] = {{u"A", 0},     {u"z", 25},    {u"AA", 26}, {u"ccc", 54},         {u"A1", 26},
                 {u"b2", 53},   {u"1", 0},     {u"12", 11}, {u"0", none},         {u"AB", none},
                 {u"1A", none}, {u"A-", none}, {u"", none}, {u"9999999999", none}};
    for (const auto& [text, mark] : cases)
        EXPECT_EQ(ReadMark(text).value_or(none), mark) << Utf8Buffer(text).Chars();
}

} // namespace
