/*
 * Gathers the paths of a drop and hands them to the window under the pointer as one WM_DROPFILES.
 * AddDroppedFile fills a list; DeliverDroppedFiles empties it and posts a DroppedFiles from the
 * heap as the HDROP. The receiver reads it with the query functions and must end with DragFinish,
 * which frees it.
 */
#include "platform/shell/dropped_files.h"

#include "platform/shell.h"
#include "platform/window.h"
#include "platform/window/input_queue.h"
#include "platform/window/window_tree.h"

#include <algorithm>
#include <utility>
#include <vector>

struct DroppedFiles {
    std::vector<std::u16string> paths;
    POINT at{}; // in the client area of the window that gets them
};

namespace platform {
namespace {

std::vector<std::u16string>& Arrived() {
    static auto* paths = new std::vector<std::u16string>;
    return *paths;
}

} // namespace

void AddDroppedFile(const std::u16string& path) {
    Arrived().push_back(path);
}

void DeliverDroppedFiles() {
    if (Arrived().empty()) return;
    // Emptied before a target is sought: paths that no window takes are dropped and do not join
    // the next delivery.
    std::vector<std::u16string> paths = std::exchange(Arrived(), {});
    POINT pointer = InputQueue::Get().Pointer();
    WindowNode* target = FindPointerTarget(pointer).window;
    // Climbs to the nearest window that takes files, so a drop on a child reaches its parent.
    while (target && !(target->exStyle & WS_EX_ACCEPTFILES))
        target = target->parent;
    if (!target || target->IsDisabled()) return;
    POINT origin = ClientOrigin(*target);
    auto* drop = new DroppedFiles{std::move(paths), {pointer.x - origin.x, pointer.y - origin.y}};
    PostMessage(target->handle, WM_DROPFILES, reinterpret_cast<WPARAM>(drop), 0);
}

} // namespace platform

void DragAcceptFiles(HWND window, BOOL accept) {
    LONG_PTR style = GetWindowLong(window, GWL_EXSTYLE);
    constexpr LONG_PTR kAccepts = WS_EX_ACCEPTFILES;
    SetWindowLong(window, GWL_EXSTYLE, accept ? style | kAccepts : style & ~kAccepts);
}

// Without a buffer the answer is the length without the closing zero, so callers need room for one
// more. With one, the path is cut to fit: 12 characters into a capacity of 8 copy 7 and answer 7.
UINT DragQueryFile(HDROP drop, UINT index, WCHAR* path, UINT capacity) {
    if (!drop) return 0;
    if (index == 0xFFFFFFFF) return static_cast<UINT>(drop->paths.size());
    if (index >= drop->paths.size()) return 0;
    const std::u16string& file = drop->paths[index];
    if (!path || !capacity) return static_cast<UINT>(file.size());
    size_t length = std::min<size_t>(file.size(), capacity - 1);
    std::copy_n(file.begin(), length, path);
    path[length] = 0;
    return static_cast<UINT>(length);
}

BOOL DragQueryPoint(HDROP drop, POINT* client) {
    if (drop) *client = drop->at;
    return drop != nullptr;
}

void DragFinish(HDROP drop) {
    delete drop;
}
