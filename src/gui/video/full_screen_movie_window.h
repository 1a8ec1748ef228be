#pragma once

#include "gui/gui_popup_window.h"

class VideoClip;

class FullScreenMovieCallback {
public:
    virtual void FullScreenEnded() = 0; // by the user

protected:
    ~FullScreenMovieCallback() = default;
};

// Shows a film on the whole screen. A click or Esc ends that; other keys go to the key target.
class FullScreenMovieWindow : public GuiPopupWindow {
public:
    FullScreenMovieWindow(const GuiWindow& owner, FullScreenMovieCallback& callback);

    void ShowClip(VideoClip& clip);
    void HideClip();
    void PictureChanged() { Redraw(picture_, false); }

    void OnPaint(WindowPaintSurface& surface) override;
    bool OnEraseBackground(HDC) override { return true; }
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    bool OnClose() override;
    LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          bool& callDefault) override;

private:
    FullScreenMovieCallback& callback_;
    VideoClip* clip_ = nullptr;
    RECT picture_{};
};

// The largest place in the middle of another one that has the shape of a picture.
RECT FitPicture(SIZE picture, const RECT& place);
