#pragma once

#include "gui/dialogs/gui_dialog.h"
#include "score/text/styled_string.h"

#include <memory>

class GuiComboBox;
class LineStyle;
class Music;
class SpaceEdit;

// The text of a line style, and how far from the line it stands.
class LineStyleCaptionDialog : public GuiDialog {
public:
    LineStyleCaptionDialog(GuiWindow* parent, Music& music, const LineStyle& style);
    ~LineStyleCaptionDialog() override;

    // After OK.
    void ApplyTo(LineStyle& style) const;

    void BuildControls() override;

private:
    void FillStyles();
    TextStyle* GetChosenStyle() const;
    void Accept() override;

    Music& music_;
    StyledString caption_;
    int16_t dx_;
    int16_t dy_;
    bool isOnLaterSystems_;
    std::unique_ptr<GuiComboBox> styles_;
    std::unique_ptr<SpaceEdit> xField_;
    std::unique_ptr<SpaceEdit> yField_;
};
