#pragma once

#include "gui/controls/gui_list_box.h"
#include "gui/controls/list_box_callback.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/music_parts.h"

#include <memory>

// Chooses the staves of a part, new or old. The score stays as it is.
class VirtualPartEditDialog : public GuiDialog, public ListBoxCallback {
public:
    VirtualPartEditDialog(GuiWindow* parent, const Music& music, int32_t part = kFullScore);

    // In the order of the score.
    const MusicParts::StaveList& GetChosenStaves() const { return chosen_; }
    bool HasChanged() const;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void OnListSelectionChanged(GuiListBox*) override { UpdateButtons(); }
    void OnListDoubleClicked(GuiListBox* list) override;

private:
    void FillLists();
    void UpdateButtons();
    String GetRowText(const Stave& stave) const;
    void AddSelected();
    void RemoveSelected();

    const Music& music_;
    const int32_t part_; // the full score for a new one
    MusicParts::StaveList chosen_;
    MusicParts::StaveList offered_; // all others
    std::unique_ptr<GuiListBox> offeredList_;
    std::unique_ptr<GuiListBox> chosenList_;
};
