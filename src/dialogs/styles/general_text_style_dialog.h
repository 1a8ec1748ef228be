#pragma once

#include "gui/controls/combo_box_callback.h"
#include "gui/controls/edit_control.h"
#include "gui/dialogs/property_sheet_page.h"

#include <array>
#include <memory>

class FontNameComboBox;
class FontSizeComboBox;
class GuiComboBox;
class GuiFont;
class Music;
class TextStyle;

// The font of a text style, its sizes, its name and what its texts are for. Changes the style at
// once, but for the name and the angle.
class GeneralTextStyleDialog : public PropertySheetPage,
                               public ComboBoxCallback,
                               public EditControlCallback {
public:
    GeneralTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style, const Music& music);
    ~GeneralTextStyleDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    // Each size is shown twice: on staves of 7 mm, and on those of the score.
    enum Field { ScoreOnReference, Score, PartsOnReference, Parts, FieldCount };
    struct SizeBox {
        std::unique_ptr<FontSizeComboBox> box;
        float shown = 0; // points
    };

    void OnComboSelectionChanged(GuiComboBox* box) override;
    void OnComboLostFocus(GuiComboBox* box) override { ReadSize(box); }
    void OnComboEnter(GuiComboBox* box) override { ReadSize(box); }
    void EditChanged(EditControl*) override { UpdatePreview(); }

    void FillWordMenus();
    void ReadSize(const GuiComboBox* box);
    void SetSize(bool ofParts, int16_t size);
    int16_t GetSize(bool ofParts) const;
    void RefreshSizes();
    void UpdateSizeEnabling();
    void UpdatePreview();
    float GetStaveHeightOf(int field) const;

    TextStyle& style_;
    const float staveHeight_; // of the score, in mm
    std::unique_ptr<FontNameComboBox> font_;
    std::unique_ptr<GuiComboBox> words_;
    std::unique_ptr<EditControl> angle_;
    std::unique_ptr<GuiFont> previewFont_; // outlives the field that shows it
    std::unique_ptr<EditControl> preview_;
    std::array<SizeBox, FieldCount> sizes_;
    String shownAngle_;
};
