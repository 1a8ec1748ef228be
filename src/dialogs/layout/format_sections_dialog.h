#pragma once

#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/parts/part_selection.h"

#include <memory>
#include <vector>

class GuiListBox;
class Music;
class Stave;

// Asks above which staves a part shows texts and signs of the whole system: always above the top
// one, above up to three others, and below the last.
class FormatSectionsDialog : public GuiDialog, public ListBoxCallback {
public:
    FormatSectionsDialog(GuiWindow* parent, Music& music, const PartSelection& part);
    ~FormatSectionsDialog() override;

    void BuildControls() override;
    void Accept() override;
    void OnListSelectionChanged(GuiListBox* list) override;

private:
    int GetRowBelow() const { return static_cast<int>(staves_.size()); } // that of the last place
    void LimitSelection();
    void Store();

    Music& music_;
    const PartSelection part_;
    const std::vector<Stave*> staves_;
    std::unique_ptr<GuiListBox> list_;
    int lowestChosen_ = 0;
};
