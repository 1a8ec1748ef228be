#pragma once

#include "gui/controls/edit_control.h"
#include "gui/dialogs/property_sheet_page.h"

#include <memory>

class MaskedEditControl;
class Music;
class TextStyle;

// At which height the texts of a style stand: over which staves of a system, or where on the page.
class VerticalTextStyleDialog : public PropertySheetPage, public EditControlCallback {
public:
    VerticalTextStyleDialog(GuiPropertySheet* sheet, TextStyle& style, const Music& music);
    ~VerticalTextStyleDialog() override;

    void BuildControls() override;
    bool OnCommand(int id, int code, HWND control) override;
    bool Apply() override;

private:
    void EditLostFocus(EditControl*) override { Apply(); }
    bool IsOnPage() const;
    void ChoosePlaces(uint32_t places);
    void ShowPlaces();
    void ShowPagePosition();
    void ReadPagePosition();

    TextStyle& style_;
    const float staveHeight_; // in mm
    std::unique_ptr<MaskedEditControl> leading_;
    std::unique_ptr<MaskedEditControl> scoreY_;
    std::unique_ptr<MaskedEditControl> partsY_;
    String shownScoreY_;
    String shownPartsY_;
};
