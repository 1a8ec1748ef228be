#pragma once

#include "graphics/gui_bitmap.h"
#include "gui/gui_popup_window.h"

// The picture in the middle of the screen while the editor starts.
class SplashScreen : public GuiPopupWindow {
public:
    SplashScreen(const String& title, const GuiBitmap& picture);

    void ShowNow(); // without waiting for the message loop
    void OnPaint(WindowPaintSurface& surface) override;

private:
    GuiBitmap picture_;
};
