#pragma once

#include "gui/controls/masked_edit_control.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/notes/beam_groups.h"

#include <array>
#include <memory>

// How the short notes of a time signature are beamed together. What is not told for a level follows
// from the level above.
class BeamGroupsDialog : public GuiDialog, public EditControlCallback {
public:
    // Starts from what was chosen last for that time signature, or from what its numerator adds up.
    BeamGroupsDialog(GuiWindow* parent, const String& numerator, int bottom);
    // For notes that stand there already.
    BeamGroupsDialog(GuiWindow* parent, const BeamGroups& groups);

    const BeamGroups& GetBeamGroups() const { return groups_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void EditChanged(EditControl* edit) override;

private:
    static constexpr int kRows = 5;

    int FirstRow() const; // of the time signature's own unit
    BeamGroups::Groups ReadRow(int row) const;
    BeamGroups ReadRows(int count) const;
    BeamGroups::Groups DeriveRow(int row) const;
    void ShowRow(int row, const BeamGroups::Groups& groups);
    void DeriveRows();
    void EnableRows();
    bool FillsBar();
    bool IsSplitExactly();
    void Accept() override;

    BeamGroups groups_;
    bool isForSelection_ = false;
    std::array<std::unique_ptr<MaskedEditControl>, kRows> fields_;
    std::array<bool, kRows> isCustom_{};
    bool isDeriving_ = false;
};
