#pragma once

#include "core/font_face.h"
#include "gui/controls/combo_box_callback.h"
#include "gui/dialogs/gui_dialog.h"

#include <array>
#include <memory>

class FontNameComboBox;
class Music;

// Changes the fonts of a whole score in one step: of its texts, of signs in texts, and of its
// notes.
class TextStyleScoreFontsDialog : public GuiDialog, public ComboBoxCallback {
public:
    TextStyleScoreFontsDialog(GuiWindow* parent, Music& music);
    ~TextStyleScoreFontsDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;

private:
    enum Font { MainText, MusicText, Signs, FontCount };

    void OnComboSelectionChanged(GuiComboBox* box) override;
    bool IsUnchanged(Font font) const;
    String GetChoice(Font font) const;
    void ChooseMatchingMusicFont();
    void UpdateEnabling();
    void Store();

    Music& music_;
    const FontFace musicFont_;
    // The first entry of each leaves the font as it is.
    std::array<std::unique_ptr<FontNameComboBox>, FontCount> boxes_;
};
