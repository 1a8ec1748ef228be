/*
 * Couples a grid and a combo box to one ArrangeStyle through the callback interfaces the dialog
 * inherits. Edited cells change the style at once, while the descriptions and the order are taken
 * over when the dialog is accepted. BuildControls comes first, since the other handlers use the
 * controls it makes.
 */
#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/controls/list_view_control_callback.h"
#include "gui/controls/vellomar_list_view_control_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class VellomarListViewControl;
struct ArrangeSection;
struct ArrangeStyle;

// Edits an arrange style: what it is called, and its sections in a grid.
class ArrangeStyleDialog : public GuiDialog,
                           public ListViewControlCallback,
                           public VellomarListViewControlCallback,
                           public ComboBoxCallback {
public:
    ArrangeStyleDialog(GuiWindow* parent, ArrangeStyle& style);
    // Defined in the source file, where the list control held by unique_ptr is a complete type.
    ~ArrangeStyleDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListViewSelectionChanged(ListViewControl* list) override;
    void ListCellFillCombo(VellomarListViewControl* list, GuiComboBox* combo, int row,
                           int column) override;
    void ListCellSpinRange(VellomarListViewControl* list, int column, int row, int& minimum,
                           int& maximum, int& step) override;
    void ListCellEdited(const String& text, int row, int column, intptr_t value) override;

private:
    int GetSelectedRow() const;
    ArrangeSection* GetSelectedSection() const;
    void ShowSections(int selected);
    void ShowRow(int row);
    void MoveSection(bool towardsEnd);
    void AddSection();
    void EditSection();
    void Accept() override;

    // Not owned: the caller's style has to outlive the dialog.
    ArrangeStyle& style_;
    std::unique_ptr<VellomarListViewControl> list_;
    std::unique_ptr<GuiComboBox> order_;
};
