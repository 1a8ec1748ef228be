#pragma once

#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/property_sheet_page.h"

#include <memory>

class FontEquivalents;
class GuiListBox;

// The text fonts that others stand in for when they are missing, and those others in their order.
class TextFontEquivalentsDialog : public PropertySheetPage, public ListBoxCallback {
public:
    TextFontEquivalentsDialog(GuiPropertySheet* sheet, FontEquivalents& fonts);
    ~TextFontEquivalentsDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void OnListSelectionChanged(GuiListBox* list) override;
    void ShowEquivalents(int selected);
    void UpdateButtons();
    // The text of a field, unless there is none or the list has it: then the user is told.
    String TakeNew(int field, const GuiListBox& list);
    void AddFont();
    void AddEquivalent();
    void RemoveFont();
    void RemoveEquivalent();
    void MoveEquivalent(int by);

    FontEquivalents& tables_;
    std::unique_ptr<GuiListBox> fonts_;
    std::unique_ptr<GuiListBox> equivalents_;
};
