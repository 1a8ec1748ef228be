#pragma once

#include "gui/controls/edit_control.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/property_sheet_page.h"

#include <memory>
#include <vector>

class FontEquivalents;
class GuiListBox;

// The fonts that make up each music font: one for each family of signs.
class MusicFontEquivalentsDialog : public PropertySheetPage,
                                   public ListBoxCallback,
                                   public EditControlCallback {
public:
    MusicFontEquivalentsDialog(GuiPropertySheet* sheet, FontEquivalents& fonts);
    ~MusicFontEquivalentsDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void OnListSelectionChanged(GuiListBox*) override { ShowRecord(); }
    void EditGotFocus(EditControl* edit) override;
    void EditLostFocus(EditControl* edit) override;
    void ShowRecord();
    void AddFont();
    void RemoveFont();
    void StoreRecord();

    FontEquivalents& tables_;
    std::unique_ptr<GuiListBox> fonts_;
    std::vector<std::unique_ptr<EditControl>> faces_; // without the name of the font itself
    int lastField_ = 0; // which a chosen font goes into; 0: none was entered yet
};
