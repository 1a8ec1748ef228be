#pragma once

#include "gui/dialogs/gui_dialog.h"
#include "score/parts/part_selection.h"

#include <memory>
#include <vector>

class Music;
class SpaceEdit;

// Edits the rule by which notes get their room, for the part that is shown.
class SpacingTableDialog : public GuiDialog {
public:
    SpacingTableDialog(GuiWindow* parent, Music& music, const PartSelection& part);
    ~SpacingTableDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void Accept() override;

private:
    void EnableLyrics();
    bool Apply();

    Music& music_;
    const PartSelection part_;
    std::vector<std::unique_ptr<SpaceEdit>> fields_;
};
