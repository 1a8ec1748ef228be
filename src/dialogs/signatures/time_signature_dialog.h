#pragma once

#include "dialogs/signatures/time_signature_choice.h"
#include "gui/dialogs/gui_dialog.h"

// Lets the user choose the time signature to be created.
class TimeSignatureDialog : public GuiDialog, public TimeSignatureDialogsBase {
public:
    TimeSignatureDialog(GuiWindow* parent, Music& music, const String& title = String());

    // A cautionary one stands at the end of the system before it.
    bool IsAnnounced() const;

    bool OnInitDialog() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void EditBeamGroups();
    void Accept() override;

    const String title_; // empty: the usual one
};
