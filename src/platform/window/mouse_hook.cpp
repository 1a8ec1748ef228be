// The mouse hooks of the window thread: the newest is asked first and may pass the message on.

#include "platform/window.h"
#include "platform/window/input_queue.h"

#include <algorithm>
#include <memory>
#include <vector>

struct HookObject {
    HOOKPROC procedure;
};

namespace {

// Oldest first. Each object is allocated on its own because its address serves as the handle and
// must not change when the vector grows.
std::vector<std::unique_ptr<HookObject>>& Hooks() {
    static auto* hooks = new std::vector<std::unique_ptr<HookObject>>;
    return *hooks;
}

// Has to follow every change of the list, or the input queue would go on calling a procedure that
// was removed.
void UseNewest() {
    platform::InputQueue::Get().SetMouseHook(Hooks().empty() ? nullptr : Hooks().back()->procedure);
}

} // namespace

HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE, DWORD) {
    if (kind != WH_MOUSE || !procedure) return nullptr;
    Hooks().push_back(std::make_unique<HookObject>(procedure));
    UseNewest();
    return Hooks().back().get();
}

LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM wParam, LPARAM lParam) {
    auto& hooks = Hooks();
    // Starts at 1 because the oldest hook has none before it. For that one, and for an unknown
    // handle, the loop finds nothing and the answer is 0.
    for (size_t i = 1; i < hooks.size(); i++)
        if (hooks[i].get() == hook) return hooks[i - 1]->procedure(code, wParam, lParam);
    return 0;
}

BOOL UnhookWindowsHookEx(HHOOK hook) {
    bool removed = std::erase_if(Hooks(), [hook](auto& one) { return one.get() == hook; });
    UseNewest();
    return removed;
}
