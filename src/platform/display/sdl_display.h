#pragma once

#include "platform/display/display.h"
#include "platform/display/sdl_cursor.h"
#include "platform/gdi/pixel_scale.h"

#include <deque>

struct SDL_Window;
union SDL_Event;

namespace platform {

// The native window. Until the program's frame is there, it is as large as what there is to see,
// such as a splash picture or a message.
class SdlDisplay : public Display {
public:
    static SdlDisplay* Open(); // null when there is no desktop to open it on

    double Scale() const override { return scale_.Factor(); }
    double NativeScale() const override { return native_.Factor(); }
    SIZE Size() const override { return size_; }
    SIZE SizeInMillimetres() const override;
    bool NextEvent(InputEvent& event) override;
    void Wait(int milliseconds) override;
    void Wake() override;
    void Present(const PixelSurface& screen, const Region& changed) override;
    void ShowOnly(const RECT& area) override;

    void Show() override;
    void Raise() override;
    void Place(const RECT& place) override;
    void SetState(DisplayState state) override;
    DisplayState State() const override;
    void SetFullScreen(bool isOn) override;
    RECT NormalPlace() const override { return normal_; }
    RECT ScreenArea() const override;
    bool IsOnScreen(const RECT& place) const override;
    void MakeRoom(SIZE least) override;
    void SetTitle(const std::u16string& title) override;
    void SetIcon(const CursorObject& icon) override;
    void SetCursor(const CursorObject* cursor) override { cursor_.Set(cursor, native_); }
    void MovePointer(POINT at) override;
    void ConfinePointer(const RECT* area) override;
    void SetTextPlace(const RECT& place) override;
    bool HasFrenchKeys() const override;
    std::u16string ClipboardText() override;
    void SetClipboardText(const std::u16string& text) override;
    bool SetClipboardPicture(const std::string& png) override;

private:
    SdlDisplay();
    void Translate(const SDL_Event& event);
    void TranslateWindowEvent(const SDL_Event& event);
    void TranslateKey(const SDL_Event& event);
    void TranslateWheel(const SDL_Event& event, float notches, bool isSideways);
    void FollowNativeSize();
    void Add(InputEvent::Kind kind, POINT inWindow = {});
    void MakeWindow(int width, int height, bool isFrame);
    void AwaitState(DisplayState state);
    void MoveNative(POINT corner, SIZE size);
    RECT Borders() const;
    void MeasureDecoration();
    SIZE ToUnits(SIZE native) const;
    double ShownScale(int width) const;

    SDL_Window* window_ = nullptr;
    SdlCursor cursor_;
    bool showsFrame_ = false;
    const PixelScale scale_;
    const PixelScale native_; // for places and sizes on the native screen, also the pointer's
    SIZE size_{};             // of the desktop inside
    RECT view_{};             // the part of it that the window shows
    // On the native screen: the corner of the decorated window, the size without its decorations.
    RECT normal_{};
    POINT decoration_{};   // from that corner to the window's own
    bool isGrown_ = false; // for a dialog
    std::u16string title_;
    std::deque<InputEvent> events_;
    float wheelRest_[2] = {}; // upright and sideways
};

} // namespace platform
