#pragma once

#include "dialogs/signatures/key_signature_list.h"
#include "gui/dialogs/gui_dialog.h"

// Lets the user choose the key signature to be created.
class KeysignatureDialog : public GuiDialog, public KeysignatureDialogsBase {
public:
    KeysignatureDialog(GuiWindow* parent, Music& music);

    // Before the key, as where a new section begins.
    bool HasDoubleBarline() const { return hasDoubleBarline_; }
    bool IsOneStaffOnly() const { return isOneStaffOnly_; }

    void BuildControls() override;
    void OnMeasureItem(int controlId, int& width, int& height) override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListViewDoubleClicked(ListViewControl* list) override;

private:
    void Accept() override;

    Music& music_;
    bool hasDoubleBarline_ = true;
    bool isOneStaffOnly_ = false;
};
