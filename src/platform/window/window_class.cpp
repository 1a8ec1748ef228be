/*
 * Keeps the process-wide list of window classes that windows are created from. Registering copies
 * the caller's record into an entry of its own, and lookup, removal and queries all go through
 * WindowClass::Find, which ignores ASCII case. A name is unique across the whole list, whichever
 * instance registers it.
 */
#include "platform/window/window_class.h"

#include "platform/base.h"
#include "platform/window.h"

#include <memory>
#include <utility>
#include <vector>

namespace platform {
namespace {

// Allocated once and not freed, so the list stays usable while static objects are destroyed at
// exit. Entries are held by pointer, so a WindowClass keeps its address when the vector grows.
std::vector<std::unique_ptr<WindowClass>>& Classes() {
    static auto* classes = new std::vector<std::unique_ptr<WindowClass>>;
    return *classes;
}

WCHAR Lower(WCHAR c) {
    return c >= u'A' && c <= u'Z' ? c + 32 : c;
}

// If other is shorter, its terminating zero differs from the next character of name and ends the
// loop, so nothing is read past it: "edit" against "ed" stops at the third character.
bool SameName(const std::u16string& name, const WCHAR* other) {
    for (WCHAR c : name)
        if (Lower(c) != Lower(*other++)) return false;
    return !*other;
}

} // namespace

WindowClass* WindowClass::Find(const WCHAR* name) {
    if (!name) return nullptr;
    for (auto& windowClass : Classes())
        if (SameName(windowClass->name, name)) return windowClass.get();
    return nullptr;
}

void WindowClass::RegisterSystem(const WCHAR* name, UINT style, WNDPROC procedure, int extraBytes) {
    // The first registration of a name wins, so repeating the call changes nothing.
    if (Find(name)) return;
    auto added = std::make_unique<WindowClass>();
    added->name = name;
    added->style = style;
    added->procedure = procedure;
    added->extraBytes = extraBytes;
    added->isSystem = true;
    Classes().push_back(std::move(added));
}

} // namespace platform

using namespace platform;

ATOM RegisterClass(const WNDCLASS* record) {
    if (!record || !record->lpszClassName || !record->lpfnWndProc || record->cbWndExtra < 0) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    if (WindowClass::Find(record->lpszClassName)) {
        SetLastError(ERROR_CLASS_ALREADY_EXISTS);
        return 0;
    }
    auto added = std::make_unique<WindowClass>();
    added->name = record->lpszClassName;
    added->style = record->style;
    added->procedure = record->lpfnWndProc;
    added->extraBytes = record->cbWndExtra;
    added->instance = record->hInstance;
    added->icon = record->hIcon;
    added->cursor = record->hCursor;
    added->background = record->hbrBackground;
    Classes().push_back(std::move(added));
    constexpr ATOM kFirstAtom = 0xC000;
    return static_cast<ATOM>(kFirstAtom + Classes().size());
}

BOOL UnregisterClass(const WCHAR* name, HINSTANCE) {
    WindowClass* found = WindowClass::Find(name);
    // Windows point at their class, so a class that still has windows must stay.
    if (!found || found->isSystem || found->windowCount) {
        SetLastError(found ? ERROR_ACCESS_DENIED : ERROR_CLASS_DOES_NOT_EXIST);
        return FALSE;
    }
    std::erase_if(Classes(), [found](auto& one) { return one.get() == found; });
    return TRUE;
}

// The class name handed back points into the entry itself and is valid only until the class is
// unregistered.
BOOL GetClassInfo(HINSTANCE, const WCHAR* name, WNDCLASS* record) {
    WindowClass* found = WindowClass::Find(name);
    if (!found || !record) {
        SetLastError(ERROR_CLASS_DOES_NOT_EXIST);
        return FALSE;
    }
    *record = {.style = found->style,
               .lpfnWndProc = found->procedure,
               .cbClsExtra = 0,
               .cbWndExtra = found->extraBytes,
               .hInstance = found->instance,
               .hIcon = found->icon,
               .hCursor = found->cursor,
               .hbrBackground = found->background,
               .lpszMenuName = nullptr,
               .lpszClassName = found->name.c_str()};
    return TRUE;
}
