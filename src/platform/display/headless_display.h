/*
 * Stands in for a desktop with plain fields: size, place, state and clipboard are what was last
 * set, and what is presented goes nowhere. Resize and SetState also leave a flag that NextEvent
 * turns into an event, while Place changes its field silently. Wait and Wake meet over a condition
 * variable.
 */
#pragma once

#include "platform/display/display.h"

#include <condition_variable>
#include <mutex>

namespace platform {

// A screen in memory only. Input comes through the control socket. The program's frame always fills
// it, but place and state are kept as a desktop would.
class HeadlessDisplay : public Display {
public:
    // The normal place starts as the whole screen; a later Resize does not change it.
    HeadlessDisplay(SIZE size, double scale)
        : size_(size), place_{0, 0, size.cx, size.cy}, scale_(scale) {}
    double Scale() const override { return scale_; }
    SIZE Size() const override { return size_; }
    SIZE SizeInMillimetres() const override;
    bool NextEvent(InputEvent& event) override;
    void Wait(int milliseconds) override;
    void Wake() override;
    void Present(const PixelSurface&, const Region&) override {}
    void Place(const RECT& place) override { place_ = place; }
    void SetState(DisplayState state) override;
    DisplayState State() const override { return state_; }
    RECT NormalPlace() const override { return place_; }
    RECT ScreenArea() const override { return {0, 0, size_.cx, size_.cy}; }
    bool IsOnScreen(const RECT&) const override { return true; }
    std::u16string ClipboardText() override { return clipboard_; }
    void SetClipboardText(const std::u16string& text) override { clipboard_ = text; }
    bool SetClipboardPicture(const std::string& png) override;
    const std::string& ClipboardPicture() const { return picture_; }
    void Resize(SIZE size);

private:
    SIZE size_;
    RECT place_;
    double scale_;
    DisplayState state_ = DisplayState::Normal;
    bool hasNewState_ = false;
    bool hasNewSize_ = false;
    // Guards isWoken_ alone. The other fields have no lock, so callers must not use them from
    // several threads at once.
    std::mutex mutex_;
    std::condition_variable woken_;
    bool isWoken_ = false;
    std::u16string clipboard_;
    std::string picture_;
};

} // namespace platform
