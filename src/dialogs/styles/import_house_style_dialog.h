#pragma once

#include "core/text/text.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/housestyle/house_style_exchange.h"

#include <memory>

class GuiListBox;

// Asks for a house style, and what the score shall take over from it.
class ImportHouseStyleDialog : public GuiDialog {
public:
    // The choice comes ticked as it is, and is changed by OK. Parts have rules and spacing alone.
    ImportHouseStyleDialog(GuiWindow* parent, HouseStyleImport& choice, bool isForPart);
    ~ImportHouseStyleDialog() override;

    const String& GetChosenName() const { return name_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void Accept() override;

private:
    HouseStyleImport GetTicked() const;
    void Tick(const HouseStyleImport& choice);

    HouseStyleImport& choice_;
    const bool isForPart_;
    std::unique_ptr<GuiListBox> names_;
    String name_;
};
