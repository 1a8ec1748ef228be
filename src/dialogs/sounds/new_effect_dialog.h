#pragma once

#include "gui/dialogs/gui_dialog.h"

#include <memory>

class DefaultInstrument;
class GuiComboBox;

// Asks for a way of playing and the instrument that is played so, which shall have sounds of their
// own.
class NewEffectDialog : public GuiDialog {
public:
    explicit NewEffectDialog(GuiWindow* parent);
    ~NewEffectDialog() override;

    const DefaultInstrument& GetEffect() const { return *effect_; }
    const DefaultInstrument& GetInstrument() const { return *instrument_; }

    void BuildControls() override;
    void Accept() override;

private:
    std::unique_ptr<GuiComboBox> effects_;
    std::unique_ptr<GuiComboBox> instruments_;
    const DefaultInstrument* effect_ = nullptr;
    const DefaultInstrument* instrument_ = nullptr;
};
