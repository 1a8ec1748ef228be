#pragma once

#include "gui/controls/gui_combo_box.h"
#include "gui/dialogs/gui_dialog.h"
#include "score/signatures/transposition.h"

#include <memory>

// Asks what a written C sounds as on the instrument that a player takes: where the music is shown
// transposed, and, by octaves alone, where it is shown at concert pitch.
class TranspositionDialog : public GuiDialog {
public:
    explicit TranspositionDialog(GuiWindow* parent);

    const TransposingInterval& GetTransposed() const { return transposed_; }
    const TransposingInterval& GetConcert() const { return concert_; }

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

    // Rows of the two lists.
    struct Choice {
        int interval = 0;
        int octave = 2;
    };

private:
    Choice ReadLists() const;
    void ShowLists(const Choice& choice);
    void EditConcert(bool isOn);
    void Accept() override;

    std::unique_ptr<GuiComboBox> intervals_;
    std::unique_ptr<GuiComboBox> octaves_;
    bool editsConcert_ = false;
    Choice other_; // of the two that the lists don't show
    TransposingInterval transposed_;
    TransposingInterval concert_;
};
