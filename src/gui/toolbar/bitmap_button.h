#pragma once

#include "graphics/gui_bitmap.h"
#include "gui/application/message_poster.h"
#include "gui/custom_control.h"

class BitmapButton;

// Both come for buttons that report press and release, also when the pointer leaves the pressed
// button and comes back. The release of a click comes after the mouse has been handled.
class BitmapButtonCallback {
public:
    virtual void ButtonPressed(BitmapButton*) {}
    virtual void ButtonReleased(BitmapButton*) {}

protected:
    ~BitmapButtonCallback() = default;
};

struct ButtonPictures {
    GuiBitmap normal;
    GuiBitmap pressed;
    GuiBitmap disabled;
    GuiBitmap hot; // under the pointer
};

// A button that shows one of four pictures. Its window gets the click as a command with code 0.
class BitmapButton : public CustomControl, public PostReceiver {
public:
    enum Kind { kPush, kPressAndRelease, kLatching };

    BitmapButton(EventWindow* parent, BitmapButtonCallback* listener, int id, int x, int y,
                 Kind kind, const ButtonPictures& pictures, bool isTransparent = false);
    ~BitmapButton() override;

    void SetEnabled(bool isEnabled);
    bool IsButtonEnabled() const { return !isDisabled_; }
    bool IsDown() const { return isDown_; } // pressed, or latched
    void SetDown(bool isDown);
    void ToggleDown();
    void ToggleHot();
    void EndHot();

    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseUp(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseMove(int button, KeyCode modifiers, int x, int y) override;
    void OnPost(int code, void* data, intptr_t value) override;

protected:
    bool HitTest(int x, int y) const;

private:
    const GuiBitmap& CurrentPicture() const;
    void FollowHeldMouse(bool isInside);
    void FollowFreeMouse(bool isInside);

    BitmapButtonCallback* listener_;
    const Kind kind_;
    ButtonPictures pictures_;
    const bool isTransparent_; // magenta lets the background through
    bool isDisabled_ = false;
    bool isDown_ = false;
    bool isHot_ = false;
    bool isTracking_ = false; // the left button went down on it and is still held
    bool isInside_ = false;   // the pointer, while tracking
};

// With a text centred on the picture.
class LabelledBitmapButton : public BitmapButton {
public:
    LabelledBitmapButton(EventWindow* parent, BitmapButtonCallback* listener, int id, int x, int y,
                         Kind kind, const ButtonPictures& pictures, const String& label);
    ~LabelledBitmapButton() override;

    void SetLabel(const String& label);
    void SetLabelFont(const GuiFont& font);
    void OnPaint(WindowPaintSurface& surface) override;

private:
    String label_;
    std::unique_ptr<GuiFont> font_; // none: the default one
};
