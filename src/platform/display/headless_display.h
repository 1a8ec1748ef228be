#pragma once

#include "platform/display/display.h"

#include <condition_variable>
#include <mutex>

namespace platform {

// A screen in memory only. Input comes through the control socket.
class HeadlessDisplay : public Display {
public:
    explicit HeadlessDisplay(SIZE size) : size_(size) {}
    SIZE Size() const override { return size_; }
    SIZE SizeInMillimetres() const override;
    bool NextEvent(InputEvent&) override { return false; }
    void Wait(int milliseconds) override;
    void Wake() override;
    void Present(const PixelSurface&, const Region&) override {}
    std::u16string ClipboardText() override { return clipboard_; }
    void SetClipboardText(const std::u16string& text) override { clipboard_ = text; }

private:
    SIZE size_;
    std::mutex mutex_;
    std::condition_variable woken_;
    bool isWoken_ = false;
    std::u16string clipboard_;
};

} // namespace platform
