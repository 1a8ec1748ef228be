#pragma once

#include "dialogs/styles/note_style_control.h"
#include "gui/controls/edit_control.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/housestyle/note_style.h"

#include <memory>
#include <vector>

class SpaceEdit;
class VellomarCommandSet;

// Edits a copy of a notehead: how notes with it behave, and the places of its four heads.
class NoteStyleDialog : public GuiDialog, public NoteStyleControlOwner, public EditControlCallback {
public:
    NoteStyleDialog(GuiWindow* parent, Music& music, const NoteStyle& style,
                    const VellomarCommandSet* commands);
    ~NoteStyleDialog() override;

    const NoteStyle& GetStyle() const { return style_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    void OnKindChanged(int kind) override;
    void EditChanged(EditControl* edit) override;

    void StoreOffsets();
    void ShowOffsets();
    void EnableStems();
    void ChooseHead();
    void Accept() override;

    Music& music_;
    NoteStyle style_;
    const VellomarCommandSet* const commands_;
    int kind_ = 0; // that the fields are for
    bool isShowing_ = false;
    std::unique_ptr<NoteStyleControl> preview_;
    std::vector<std::unique_ptr<SpaceEdit>> offsets_;
};
