/*
 * A field shows distances in spaces while its value is a 16-bit number of 32 to a space; the tests
 * go both ways, over the whole range and past it.
 */
#include "dialogs/controls/space_edit.h"
#include "gui/application/gui_framework.h"
#include "gui/dialogs/gui_dialog.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

TEST(SpaceEdit, ShowsSpacesAndReadsThem) {
    StartGuiFramework();
    UseProgramResources();
    constexpr int tupletDialog = 1270;
    constexpr int field = 101;
    GuiDialog dialog{ResId(tupletDialog)};
    dialog.Create();
    SpaceEdit edit(&dialog, nullptr, field, 40);

    // Two decimals, rounded: 4 / 32 = 0.125 is shown as 0.13.
    const struct {
        int16_t value;
        const WChar* text;
    } shown[] = {{0, u"0"},  {16, u"0.5"},   {40, u"1.25"}, {4, u"0.13"},
                 {96, u"3"}, {-16, u"-0.5"}, {-1, u"-0.03"}};
    for (const auto& [value, text] : shown) {
        edit.SetValue(value);
        EXPECT_EQ(edit.GetText(), text);
    }
    // An int, as an int16_t could not pass INT16_MAX to end the loop. Two decimals are off by at
    // most 0.005 * 32 = 0.16 units, so rounding finds the value again.
    for (int value = INT16_MIN; value <= INT16_MAX; value += 7) {
        edit.SetValue(static_cast<int16_t>(value));
        ASSERT_EQ(edit.GetValue(), value);
    }

    // Text is rounded to the nearest unit: 0.51 * 32 = 16.32 gives 16, 0.52 * 32 = 16.64 gives 17.
    // What is no number counts as 0, and 5000 * 32 stops at the limit.
    const struct {
        const WChar* text;
        int value;
    } typed[] = {{u"0.51", 16}, {u"0.52", 17}, {u"1.234", 39},       {u"-0.5", -16},
                 {u"", 0},      {u"-", 0},     {u"5000", INT16_MAX}, {u"-99999999999", INT16_MIN}};
    for (const auto& [text, value] : typed) {
        edit.SetText(text);
        EXPECT_EQ(edit.GetValue(), value);
    }
}
