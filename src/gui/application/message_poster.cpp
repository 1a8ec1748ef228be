/*
 * Brings small messages from any thread to the user-interface thread by way of one hidden window.
 * Post puts the content into a free slot and sends the window only the slot's number and the
 * poster's address. The window's procedure checks that the poster still lives, and Deliver empties
 * the slot and calls the receiver. The window must exist before Post is called, or the message is
 * dropped.
 */
#include "gui/application/message_poster.h"

#include "core/logging/errors.h"
#include "platform/base.h"
#include "platform/window.h"

#include <atomic>
#include <set>
#include <utility>

namespace {

constexpr const WChar* kPosterClass = u"WEARENOSY";
constexpr UINT kDeliver = WM_USER + 100; // wParam: the slot, lParam: the poster

// Atomic, because Post reads it on other threads while the window is made or destroyed.
std::atomic<HWND> posterWindow = nullptr;

// Messages may arrive after their poster is gone.
std::set<const MessagePoster*>& LivePosters() {
    static auto* const posters = new std::set<const MessagePoster*>;
    return *posters;
}

} // namespace

class PosterWindow {
public:
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message != kDeliver) return DefWindowProc(window, message, wParam, lParam);
        auto* const poster = reinterpret_cast<MessagePoster*>(lParam);
        // The address is only compared until it is found in the set; a poster that is gone is
        // never dereferenced.
        if (LivePosters().contains(poster)) poster->Deliver(wParam);
        return 0;
    }
};

MessagePoster::MessagePoster(unsigned slotCount) : slots_(slotCount) {
    LivePosters().insert(this);
}

MessagePoster::~MessagePoster() {
    LivePosters().erase(this);
}

bool MessagePoster::Post(PostReceiver* receiver, int code, void* data, intptr_t value) {
    const HWND window = posterWindow;
    if (!window) return true;
    const CriticalSectionLock lock(lock_);
    // Takes the first free slot. The order of delivery comes from the window's queue, not from the
    // slot numbers.
    for (size_t i = 0; i < slots_.size(); ++i) {
        if (slots_[i].isBusy) continue;
        slots_[i] = {true, receiver, code, data, value};
        PostMessage(window, kDeliver, i, reinterpret_cast<LPARAM>(this));
        break;
    }
    return true;
}

void MessagePoster::Forget(const PostReceiver* receiver) {
    const CriticalSectionLock lock(lock_);
    // The slot stays busy without a receiver until its message arrives. Freeing it now would let a
    // new message use it, which the old window message would then deliver too early.
    for (Slot& slot : slots_)
        if (slot.receiver == receiver) slot.receiver = nullptr;
}

// The slot is free before the receiver runs, so that it can post again at once.
void MessagePoster::Deliver(size_t index) {
    Slot slot;
    {
        const CriticalSectionLock lock(lock_);
        // Copied and emptied under the lock, but the receiver is called after it is released, so
        // other threads can post while OnPost runs.
        slot = std::exchange(slots_[index], Slot());
    }
    if (slot.receiver) slot.receiver->OnPost(slot.code, slot.data, slot.value);
}

void CreatePosterWindow() {
    if (posterWindow) return;
    WNDCLASS posterClass{};
    posterClass.style = CS_GLOBALCLASS;
    posterClass.lpfnWndProc = PosterWindow::Procedure;
    posterClass.hInstance = GetModuleHandle(nullptr);
    posterClass.lpszClassName = kPosterClass;
    if (!RegisterClass(&posterClass))
        LogErrorf(u"Register Class failed error is %u", GetLastError());
    // Neither WS_VISIBLE nor ShowWindow is used, so the window never appears; it only has a queue
    // to offer.
    posterWindow = CreateWindowEx(0, kPosterClass, u"", WS_POPUP, 0, 0, 0, 0, nullptr, nullptr,
                                  posterClass.hInstance, nullptr);
}

void DestroyPosterWindow() {
    // Cleared before the window is destroyed, so that later calls of Post find null and give up.
    const HWND window = posterWindow.exchange(nullptr);
    if (window && !DestroyWindow(window))
        LogErrorf(u"Failed to destroy message poster window %u", GetLastError());
    UnregisterClass(kPosterClass, GetModuleHandle(nullptr));
}
