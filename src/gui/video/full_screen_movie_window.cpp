#include "gui/video/full_screen_movie_window.h"

#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "gui/video/video_clip.h"
#include "platform/keys.h"
#include "platform/messages.h"

#include <algorithm>

RECT FitPicture(SIZE picture, const RECT& place) {
    const int width = place.right - place.left, height = place.bottom - place.top;
    if (picture.cx <= 0 || picture.cy <= 0 || width <= 0 || height <= 0) return place;
    const double scale =
        std::min(static_cast<double>(width) / picture.cx, static_cast<double>(height) / picture.cy);
    const int shownWidth = std::max(static_cast<int>(picture.cx * scale), 1);
    const int shownHeight = std::max(static_cast<int>(picture.cy * scale), 1);
    const int left = place.left + (width - shownWidth) / 2;
    const int top = place.top + (height - shownHeight) / 2;
    return {left, top, left + shownWidth, top + shownHeight};
}

FullScreenMovieWindow::FullScreenMovieWindow(const GuiWindow& owner,
                                             FullScreenMovieCallback& callback)
    : GuiPopupWindow(&owner, String(), 0, 0, 1, 1, 0), callback_(callback) {}

void FullScreenMovieWindow::ShowClip(VideoClip& clip) {
    clip_ = &clip;
    const RECT screen = GetScreenRect();
    SetBounds(0, 0, screen.right, screen.bottom);
    picture_ = FitPicture(clip.GetPlayer().GetNaturalSize(), GetClientRectangle());
    clip.GetPlayer().SetPictureSize(
        {picture_.right - picture_.left, picture_.bottom - picture_.top});
    Show();
    SetFocus();
}

void FullScreenMovieWindow::HideClip() {
    clip_ = nullptr;
    Hide();
}

void FullScreenMovieWindow::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), GuiColors::Black);
    if (clip_) clip_->GetPlayer().Draw(surface, picture_);
}

void FullScreenMovieWindow::OnMouseDown(int, KeyCode, int, int) {
    callback_.FullScreenEnded();
}

bool FullScreenMovieWindow::OnClose() {
    callback_.FullScreenEnded();
    return false;
}

LRESULT FullScreenMovieWindow::HandleMessage(HWND window, UINT message, WPARAM wParam,
                                             LPARAM lParam, bool& callDefault) {
    if (message != WM_KEYDOWN || wParam != VK_ESCAPE)
        return GuiPopupWindow::HandleMessage(window, message, wParam, lParam, callDefault);
    callback_.FullScreenEnded();
    callDefault = false;
    return 0;
}
