#pragma once

#include "arranging/arrange_section.h"
#include "dialogs/instruments/instrument_dialog.h"
#include "gui/controls/combo_box_callback.h"

// Chooses the instruments of a section, and those that double the one above them, perhaps at an
// interval.
class ArrangeSectionDialog : public InstrumentDialog, public ComboBoxCallback {
public:
    ArrangeSectionDialog(GuiWindow* parent, ArrangeSection& section);
    ~ArrangeSectionDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox* list) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;

private:
    struct Row {
        ArrangeInstrument entry; // without its doublings: they are the rows below it
        bool isDoubling;
    };

    void AddSelected() override;
    void RemoveSelected() override;
    int GetSelectedRow() const; // -1: none, or several
    void ShowRow(int row);
    void ShowTransposition();
    void StoreTransposition();
    void SetDoubling(bool isDoubling);
    void Store();

    ArrangeSection& section_;
    std::vector<Row> rows_;
    std::unique_ptr<GuiComboBox> qualities_;
    std::unique_ptr<GuiComboBox> intervals_;
};
