#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <memory>

class FontNameComboBox;

// One of the installed fonts.
class ChooseFontDialog : public GuiDialog {
public:
    explicit ChooseFontDialog(GuiWindow* parent);
    ~ChooseFontDialog() override;

    static const String& GetChosenFont(); // also the last choice, for the next time

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    std::unique_ptr<FontNameComboBox> fonts_;
};

// Puts the user's choice into a field of the page.
void ChooseFontInto(GuiWindow& page, int field);
