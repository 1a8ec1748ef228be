/*
 * Tests a table whose cells can be edited, together with a dialog that owns it and answers its
 * callbacks. The dialog adds each report to one text, so a test can compare the whole sequence and
 * also see what was not reported. Two tests create the dialog without running it and call the
 * table directly; the third drives it with keys and clicks in another process. Start loads the
 * resources and so has to come before the dialog.
 */
#include "gui/application/gui_framework.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/vellomar_list_view_control.h"
#include "gui/controls/vellomar_list_view_control_callback.h"
#include "gui/dialog_gallery.h"
#include "gui/dialogs/gui_dialog.h"
#include "platform/dialogs.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "support/driven_program.h"
#include "support/program_resources.h"

#include <gtest/gtest.h>

#include <cstdio>

namespace {

// Used as column indexes, so the order has to be that of kColumns below.
enum Column { kStave, kVolume, kSound, kName, kSolo, kPlays, kEdit };

const VellomarListViewControl::ColumnSpecs kColumns{
    {101, 50, ListCellKind::Plain},
    {102, 60, ListCellKind::Number},
    {103, 70, ListCellKind::Choice},
    {104, 60, ListCellKind::Text},
    {105, 50, ListCellKind::Button, false, 106},
    {107, 40, ListCellKind::YesNo},
    {108, 40, ListCellKind::Action},
};

// A table of staves, which writes down what it hears.
class StavesDialog : public GuiDialog, public VellomarListViewControlCallback {
public:
    StavesDialog() : GuiDialog(ResId(15)) {}

    void BuildControls() override {
        grid = std::make_unique<VellomarListViewControl>(this, 10, nullptr, kColumns, true);
        grid->SetCallback(this);
        for (int row = 0; row < 8; ++row) {
            grid->InsertItem(row, row);
            grid->SetItemText(row, kStave, u"Stave " + String(row + 1));
            grid->SetItemText(row, kVolume, u"100");
            grid->SetItemText(row, kSound, u"Flute");
            grid->SetCellChecked(row == 1, row, kPlays);
        }
    }

    bool OnCommand(int id, int, HWND) override {
        // Takes over the text of an open cell before the dialog ends.
        if (id == IDOK) grid->CommitEdit();
        if (id == IDOK || id == IDCANCEL) EndModal(id == IDOK);
        return false;
    }

    // Aims 10 right of and 5 below the cell's corner, to land inside it. The tests also pass row
    // 9, which does not exist, to click beside the rows.
    void Click(int row, int column, int modifiers = 0) {
        POINT at = grid->GetCellPosition(row, column);
        grid->ItemClicked({at.x + 10, at.y + 5}, KeyCode(modifiers));
    }

    std::unique_ptr<VellomarListViewControl> grid;
    String told;

private:
    void Tell(const String& what) {
        told += what + u' ';
        SetControlText(80, told);
    }
    void ListCellFillCombo(VellomarListViewControl*, GuiComboBox* combo, int, int) override {
        int number = 0;
        // Gives Flute 10, Oboe 20 and Horn 30. The number comes back as the value in
        // ListCellEdited, so choosing Oboe in row 2 is told as "2=Oboe/20".
        for (const WChar* sound : {u"Flute", u"Oboe", u"Horn"})
            combo->SetItemData(combo->AddString(sound), number += 10);
    }
    void ListCellSpinRange(VellomarListViewControl*, int, int, int& minimum, int& maximum,
                           int& step) override {
        minimum = 10;
        maximum = 127;
        step = 5;
    }
    void ListCellActivated(VellomarListViewControl*, int row, int) override {
        Tell(u"edit" + String(row));
    }
    // A value of 0 is left out: a number cell tells "4=127", with no slash.
    void ListCellEdited(const String& text, int row, int, intptr_t value) override {
        Tell(String(row) + u"=" + text +
             (value ? u"/" + String(static_cast<int>(value)) : String()));
    }
};

void Start() {
    StartGuiFramework();
    LoadProgramResources();
    UseGalleryResources();
}

// Row numbers stand side by side in the order of the selection, which can be read as long as they
// have one digit.
String Selected(const StavesDialog& dialog) {
    String rows;
    for (const ListViewSelection& cell : dialog.grid->GetSelection())
        rows += String(cell.row);
    return rows;
}

} // namespace

TEST(ListViewGrid, DISABLED_Runs) {
    Start();
    StavesDialog().DoModal();
}

TEST(ListViewGrid, SelectsCellsOfOneColumn) {
    Start();
    StavesDialog dialog;
    dialog.Create();
    const struct {
        int row, column, modifiers;
        const WChar* selected;
    } clicks[] = {
        {7, kStave, 0, u"7"},
        {3, kStave, KeyCode::kShift, u"73456"},
        {1, kStave, KeyCode::kCtrl, u"734561"},
        {1, kStave, KeyCode::kCtrl, u"734561"}, // once is enough
        {0, kStave, KeyCode::kShift, u"0"},     // from several it starts anew
        {2, kName, KeyCode::kCtrl, u"2"},       // another column
        {9, kName, 0, u""},
    };
    // Each click builds on the selection before it: 7 alone, then Shift adds 3 to 6 behind it,
    // then Ctrl adds 1. The last click hits no row and empties the selection.
    for (const auto& click : clicks) {
        dialog.Click(click.row, click.column, click.modifiers);
        EXPECT_EQ(Selected(dialog), click.selected) << click.row;
    }
}

TEST(ListViewGrid, AnEditChangesAllSelectedCells) {
    Start();
    StavesDialog dialog;
    dialog.Create();
    VellomarListViewControl& grid = *dialog.grid;
    dialog.Click(0, kEdit);
    dialog.Click(2, kEdit, KeyCode::kShift);
    EXPECT_EQ(dialog.told, u"");
    // The clicks before this one just select rows 0 to 2 and tell nothing. A click on a cell that
    // is already selected activates the three together.
    dialog.Click(1, kEdit);
    EXPECT_EQ(dialog.told, u"edit0 edit1 edit2 ");
    dialog.told = String();

    dialog.Click(4, kVolume); // opens at once
    EXPECT_TRUE(grid.IsEditing());
    // A negative delta raises the number, by 5 a step: 100 becomes 105, and nine more steps would
    // give 150 but stop at 127.
    grid.UpDownDelta(-1, 0);
    grid.UpDownDelta(-9, 0);
    // A click beside the rows ends the edit and keeps its text.
    dialog.Click(9, kName);
    EXPECT_EQ(dialog.told, u"4=127 ");
    EXPECT_EQ(grid.GetItemText(4, kVolume), u"127");

    dialog.Click(5, kVolume);
    grid.CancelEdit();
    EXPECT_EQ(grid.GetItemText(5, kVolume), u"100");
    dialog.told = String();
    dialog.Click(3, kSolo);
    EXPECT_TRUE(grid.GetCellChecked(3, kSolo));
    grid.InsertItem(0, 9);
    EXPECT_TRUE(grid.GetCellChecked(4, kSolo)); // it went down with its row
    // The new row on top has moved the former row 1, the one that began with a yes, to row 2. So
    // this click turns it to No.
    dialog.Click(2, kPlays);
    EXPECT_EQ(grid.GetItemText(2, kPlays), u"No");
    EXPECT_EQ(dialog.told, u"edit3 2=No "); // the owner hears of these, too
}

// Enter and Escape end the edit first, then the dialog.
TEST(ListViewGrid, IsEditedWithTheKeyboard) {
    DrivenProgram program("ListViewGrid.DISABLED_Runs");
    const std::string windows = program.Send("idle\nwindows\n");
    // The table's line holds its class and id and then its left and top edge, which are read
    // below.
    const size_t table = windows.find("\tSysListView32\t10\t");
    ASSERT_NE(table, std::string::npos) << windows;
    int left = 0, top = 0;
    std::sscanf(windows.c_str() + table, "\tSysListView32\t10\t%d\t%d", &left, &top);
    const auto click = [&](int x, int row) {
        // The first row is hit 32 below the top of the table and each further one 20 lower, so row
        // 2 lies at 72.
        return "click " + std::to_string(left + x) + ' ' + std::to_string(top + 32 + 20 * row) +
               "\nidle\n";
    };
    // In row 1 the 64 loses its first digit, and the remaining 4 becomes the minimum, 10. A name
    // cell opens at the second click. Escape drops "Solo", so row 0 is not reported, while the
    // click on another cell keeps "Tutti".
    const std::string told = program.Send(
        click(70, 1) + "text 64\nkey home delete enter\nidle\n" +         // volume: 4 is too low
        click(140, 2) + "key down enter\nidle\n" +                        // sound
        click(200, 0) + click(200, 0) + "text Solo\nkey escape\nidle\n" + // name
        click(200, 3) + click(200, 3) + "text Tutti\n" + click(200, 0) + "windows\n");
    EXPECT_NE(told.find("\t1=10 2=Oboe/20 3=Tutti "), std::string::npos) << told;
    // No edit is open now, so Escape ends the dialog. The exit code is still 0, because the
    // disabled test does not check the answer.
    program.Send("key escape\n");
    EXPECT_EQ(program.WaitForEnd(), 0);
}
