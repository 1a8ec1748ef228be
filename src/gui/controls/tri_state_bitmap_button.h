#pragma once

#include "core/resources/res_id.h"
#include "graphics/gui_font.h"
#include "gui/custom_control.h"

#include <array>

class TriStateBitmapButton;

class TriStateBitmapButtonCallback {
public:
    virtual void ButtonPressed(TriStateBitmapButton*) {}
    virtual void ButtonReleased(TriStateBitmapButton*) {}
    virtual void ButtonDoubleClicked(TriStateBitmapButton*) {}
    virtual void ButtonClicked(TriStateBitmapButton*) {} // before the state changes

protected:
    ~TriStateBitmapButtonCallback() = default;
};

// A button with three pictures, as large as the first of them, and a label over it.
class TriStateBitmapButton : public CustomControl {
public:
    enum class Clicks { ChangeNothing, StepThroughAll, Toggle }; // Toggle: between states 0 and 2

    TriStateBitmapButton(EventWindow* parent, TriStateBitmapButtonCallback& listener, int id,
                         const String& label, int x, int y, const std::array<int, 3>& pictures,
                         Clicks clicks);

    void SetState(int state); // shows at once
    int GetState() const { return state_; }
    void SetLabel(const String& label) { label_ = label; } // shows when it is painted next
    void SetFont(const GuiFont& font) override { font_ = font; }

    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseUp(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) override;
    void OnPaint(WindowPaintSurface& surface) override;

private:
    void Click();

    TriStateBitmapButtonCallback& listener_;
    String label_;
    const std::array<int, 3> pictures_;
    const Clicks clicks_;
    GuiFont font_;
    int state_ = 0;
    bool isDoubleClick_ = false; // until its button is released
};
