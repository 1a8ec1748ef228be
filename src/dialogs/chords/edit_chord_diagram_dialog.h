#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/controls/edit_control.h"
#include "gui/controls/up_down_control.h"
#include "gui/dialogs/gui_dialog.h"

#include <memory>

class ChordLibrariesCombo;
class DynamicGuitarFrame;
class GuitarFrameControl;
class MaskedEditControl;
class Music;

// Draws the shape of one chord diagram, and can keep it in a library.
class EditChordDiagramDialog : public GuiDialog,
                               public UpDownControlCallback,
                               public ComboBoxCallback,
                               public EditControlCallback {
public:
    // The diagram is changed in place: when the dialog is cancelled, drop it.
    EditChordDiagramDialog(GuiWindow* parent, Music& music, DynamicGuitarFrame& frame,
                           const String& library);
    ~EditChordDiagramDialog() override;

    // Where the diagram was saved; empty for nowhere.
    const String& GetSavedLibrary() const { return savedLibrary_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    void UpDownDelta(int delta, int controlId) override;
    void OnComboSelectionChanged(GuiComboBox* combo) override;
    void EditChanged(EditControl* edit) override;

private:
    void ShowName();
    void ChooseName();
    bool MayLeave();
    void Accept() override;

    Music& music_;
    DynamicGuitarFrame& frame_;
    const String library_;
    String savedLibrary_;
    bool isFilling_ = false;
    std::unique_ptr<GuitarFrameControl> grid_;
    std::unique_ptr<UpDownControl> position_;
    std::unique_ptr<ChordLibrariesCombo> libraries_;
    std::unique_ptr<EditControl> name_;
    std::unique_ptr<MaskedEditControl> fingerings_;
};
