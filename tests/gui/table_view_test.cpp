/*
 * Tests a table control inside a dialog, partly by direct calls and partly by driving a second
 * process with mouse and keys. The dialog holds the names and bars itself; the table asks for each
 * text through a callback and reports edits and double clicks through others. Those reports are
 * appended to the text of control 80, where the driving test reads them in the list of windows.
 * DISABLED_Runs is the program which that test starts.
 */
#include "gui/application/gui_framework.h"
#include "gui/controls/table_view_control.h"
#include "gui/dialog_gallery.h"
#include "gui/dialogs/gui_dialog.h"
#include "platform/base.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "support/driven_program.h"

#include <gtest/gtest.h>

#include <cstdio>

namespace {

// Hit points: a name and a bar, of which the third may not be changed.
class HitPointsDialog : public GuiDialog, public TableViewControlCallback {
public:
    HitPointsDialog() : GuiDialog(ResId(15)) {}

    void BuildControls() override {
        ShowControl(10, false);
        table = std::make_unique<TableViewControl>(this, this, 20, 10, 10, 300, 110);
        table->InsertColumn(0, TableViewControl::kText, u"Name", 7);
        table->InsertColumn(1, TableViewControl::kNumber, u"Bar", 8, TableViewControl::kRight);
        table->SetColumnWidth(0, 120);
        table->SetColumnWidth(1, 80);
        // Rows carry the values 100 to 103, different from their positions 0 to 3, so that a
        // mix-up of the two shows.
        for (int row = 0; row < 4; ++row)
            EXPECT_TRUE(table->AddRow(100 + row));
    }
    bool OnCommand(int id, int, HWND) override {
        if (id == IDOK || id == IDCANCEL) EndModal(id == IDOK);
        return false;
    }

    String names[4] = {u"Door", u"Rain", u"Kiss", u"End"};
    String bars[4] = {u"4", u"12", u"31", u"90"};
    std::unique_ptr<TableViewControl> table;

private:
    // Gets the row's value, not its position, hence the 100 taken off: value 102 in column 1 gives
    // "31". The edit callbacks below get the position.
    void GetTableCellText(intptr_t value, int column, String& text) override {
        text = (column ? bars : names)[value - 100];
    }
    // The range is set for names as well as bars. It does not hold back typed text: 700 is
    // reported as it was entered. Row 2 refuses in both columns.
    bool MayEditTableCell(TableViewControl*, int, int row, TableCellEdit& edit) override {
        edit.hasRange = true;
        edit.minimum = 1;
        edit.maximum = 99;
        return row != 2;
    }
    void TableCellEdited(TableViewControl*, int row, int column, const String& text) override {
        (column ? bars : names)[row] = text;
        SetControlText(80, GetControlText(80) + String(row) + u"=" + text + u" ");
    }
    void TableCellDoubleClicked(TableViewControl*, int row, int column) override {
        SetControlText(80, GetControlText(80) + u"double" + String(row) + String(column) + u" ");
    }
};

} // namespace

TEST(TableView, DISABLED_Runs) {
    StartGuiFramework();
    UseGalleryResources();
    HitPointsDialog().DoModal();
}

TEST(TableView, FindsItsRows) {
    StartGuiFramework();
    UseGalleryResources();
    HitPointsDialog dialog;
    dialog.Create();
    const TableViewControl& table = *dialog.table;
    EXPECT_EQ(table.FindRow(102), 2);
    EXPECT_EQ(table.FindRow(7), -1);
    EXPECT_EQ(table.GetRowValue(3), 103);
    EXPECT_EQ(table.GetRowValue(4), -1);
    // The distance between the two cells is the width of column 0.
    EXPECT_EQ(table.GetCellPosition(1, 1).x - table.GetCellPosition(1, 0).x, 120);
    EXPECT_EQ(table.GetColumnValue(1), 8);
}

TEST(TableView, ASecondClickEditsUnlessItIsADoubleClick) {
    DrivenProgram program("TableView.DISABLED_Runs");
    const std::string windows = program.Send("idle\nwindows\n");
    const size_t found = windows.find("\tSysListView32\t20\t");
    ASSERT_NE(found, std::string::npos) << windows;
    int left = 0, top = 0;
    std::sscanf(windows.c_str() + found, "\tSysListView32\t20\t%d\t%d", &left, &top);
    // Builds a click without a pause after it. Row 0 is aimed at 28 below the table's top and each
    // further row 18 lower, so row 3 is at 82.
    const auto quickClick = [&](int x, int row, const char* how = "") {
        return "click " + std::to_string(left + x) + ' ' + std::to_string(top + 28 + 18 * row) +
               " left" + how + '\n';
    };
    const auto click = [&](int x, int row, const char* how = "") {
        return quickClick(x, row, how) + "idle 600\n"; // longer than a double click takes
    };
    // A first click just selects, so "Nobody" goes nowhere; the second opens the field for
    // "Storm". Row 2 opens none, which loses the "5". The 700 is stored by the click on row 3,
    // without Enter. The double click there opens no field, so the "8" is lost and the bar stays
    // 90.
    const std::string told = program.Send(
        click(20, 1) + "text Nobody\n" + click(20, 1) + "text Storm\nkey enter\nidle\n" + // a name
        click(150, 2) + click(150, 2) + "text 5\n" +                   // may not be changed
        click(150, 0) + click(150, 0) + "text 700\n" + click(150, 3) + // a bar, as typed
        click(150, 3, " double") + "text 8\n" + click(150, 1) + quickClick(150, 1) +
        "text 44\nkey enter\nidle\nwindows\n"); // typed before the field is there
    EXPECT_NE(told.find("\t1=Storm 0=700 double31 1=44 \n"), std::string::npos) << told;

    // The bar column spans 120 to 200, so 190 is at its right end, and 77 lies a little above the
    // middle of row 3, at 82. One step up turns 90 into 91.
    const std::string upperArrow = std::to_string(left + 190) + ' ' + std::to_string(top + 77);
    const std::string stepped = program.Send(click(150, 3) + click(150, 3) + "click " + upperArrow +
                                             " left\nidle\nwindows\n");
    EXPECT_NE(stepped.find("\t91\n"), std::string::npos) << stepped; // was 90
}
