/*
 * Shows a picture in a window of its own size in the middle of the screen, with a black band
 * painted over its lower edge.
 */
#include "app/application/splash_screen.h"

#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"

SplashScreen::SplashScreen(const String& title, const GuiBitmap& picture)
    : GuiPopupWindow(title, 0, 0, 0, 0, 0), picture_(picture) {
    // Stays 0 by 0 without a bitmap. A picture of 800 by 600 on a screen of 1920 by 1080 goes to
    // 560, 240.
    int width = 0, height = 0;
    if (picture_.GetHandle()) picture_.GetSize(width, height);
    const RECT screen = GetScreenRect();
    SetBounds((screen.right - width) / 2, (screen.bottom - height) / 2, width, height);
    // Brings the window to the top without making it active, so the keys stay where they were.
    SetWindowPos(handle_, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void SplashScreen::ShowNow() {
    Show();
    UpdateWindow(handle_);
}

void SplashScreen::OnPaint(WindowPaintSurface& surface) {
    constexpr int blackBand = 35; // along the lower edge
    const RECT client = GetClientRectangle();
    surface.DrawBitmap(picture_, 0, 0, 0, 0, client.right, client.bottom);
    // After the picture, which would otherwise cover the band.
    surface.FillRect(RECT{0, client.bottom - blackBand, client.right, client.bottom}, 0);
}
