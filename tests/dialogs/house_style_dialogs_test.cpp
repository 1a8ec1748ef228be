/*
 * Checks what the dialogs for house styles and stave types make of their controls. The import
 * tests tick boxes, send the command of OK or Cancel by hand and look at the choice object that
 * the dialog was given. The others check how a typed file name is cleaned or refused, and how a
 * distance field treats text that is no number.
 */
#include "dialogs/staves/general_stave_type_dialog.h"
#include "dialogs/staves/stave_type_draft.h"
#include "dialogs/styles/export_house_style_dialog.h"
#include "dialogs/styles/import_house_style_dialog.h"
#include "gui/application/gui_framework.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "platform/dialogs.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

namespace {

class HouseStyleDialogs : public testing::Test {
protected:
    HouseStyleDialogs() {
        StartGuiFramework();
        UseProgramResources();
    }
};

} // namespace

TEST_F(HouseStyleDialogs, StaveTypesBringWhatTheyAreDrawnWith) {
    constexpr int staveTypes = 107;
    HouseStyleImport choice;
    ImportHouseStyleDialog dialog(nullptr, choice, false);
    dialog.Create();
    dialog.CheckButton(staveTypes, true);
    // Ticking a box from code sends no command, so the test passes on the one that a click would
    // bring.
    dialog.OnCommand(staveTypes, 0, nullptr);
    dialog.OnCommand(IDOK, 0, nullptr);
    // Only the stave types were ticked; the other three come along because stave types are drawn
    // with them.
    EXPECT_TRUE(choice.staveTypes && choice.noteStyles && choice.symbols && choice.textStyles);
    EXPECT_FALSE(choice.lines || choice.clefs || choice.engravingRules || choice.keywords);
}

// The command offers everything, and the user unticks the rest.
TEST_F(HouseStyleDialogs, TextStylesCanComeAlone) {
    constexpr int textStyles = 104;
    HouseStyleImport choice = HouseStyleImport::Everything();
    ImportHouseStyleDialog dialog(nullptr, choice, false);
    dialog.Create();
    for (int box = 101; box <= 111; ++box)
        dialog.CheckButton(box, box == textStyles);
    dialog.OnCommand(IDOK, 0, nullptr);
    EXPECT_TRUE(choice.textStyles);
    EXPECT_FALSE(choice.pens || choice.engravingRules);
}

TEST_F(HouseStyleDialogs, PartsHaveRulesAndSpacingAlone) {
    HouseStyleImport choice;
    ImportHouseStyleDialog dialog(nullptr, choice, true);
    dialog.Create();
    // For parts, just two of the eleven boxes can be ticked, 101 and 109.
    for (int box = 101; box <= 111; ++box)
        EXPECT_EQ(dialog.IsEnabled(box), box == 101 || box == 109) << box;
    dialog.OnCommand(IDCANCEL, 0, nullptr);
}

TEST_F(HouseStyleDialogs, NamesAreThoseOfFiles) {
    const struct {
        const WChar* typed;
        const WChar* name; // empty: refused
    } cases[] = {{u"Mine.LIB", u"Mine"}, {u" Mine ", u"Mine"},      {u"  ", u""},
                 {u"A/B", u""},          {u"New House Style", u""}, {u".lib", u""}};
    for (const auto& [typed, name] : cases)
        EXPECT_EQ(ExportHouseStyleDialog::CheckName(typed), name);
}

TEST_F(HouseStyleDialogs, LettersAreNoDistance) {
    constexpr int barlines = 107;
    const struct {
        const WChar* typed;
        // Text without a number keeps the old 24, but a typed 0 counts. Zero can't serve as the
        // sign of a failed reading.
        int reach;
    } cases[] = {{u"abc", 24}, {u"", 24}, {u"0", 0}, {u"-12", -12}};
    for (const auto& [typed, reach] : cases) {
        // Each case starts from a new type with 24, so that no result of an earlier case can pass
        // for a kept value.
        StaveType type;
        type.BarlineDy = 24;
        StaveTypeDraft draft(type);
        PropertySheetPageList pages;
        // The sheet takes the list while it is empty, because the page needs the sheet first. The
        // page must be in the list before Create.
        TabbedPropertySheet sheet(nullptr, u"Stave", pages);
        GeneralStaveTypeDialog page(&sheet, draft);
        pages.push_back(&page);
        sheet.Create();
        page.SetControlText(barlines, typed);
        EXPECT_TRUE(page.Apply());
        EXPECT_EQ(draft.Get().BarlineDy, reach) << reach;
    }
}
