/*
 * Registers the framework's window classes from one table and removes them again. Each row ties a
 * class name to its style, window procedure, icon and cursor. The frame and document icons are
 * held here and are read during registration, so they must be set before RegisterWindowClasses
 * runs.
 */
#include "gui/window_classes.h"

#include "core/resources/res_id.h"
#include "graphics/window_exception.h"
#include "gui/controls/separator.h"
#include "platform/base.h"
#include "platform/window.h"

namespace {

// The table points to these two variables instead of holding copies, so it can be constant and
// still see icons that are set later.
ResId frameIcon;
ResId childIcon;

struct FrameworkClass {
    const WChar* name;
    UINT style;
    WNDPROC procedure;
    const ResId* icon; // null: the system's own
    // False registers the class without a cursor, which leaves the choice of one to the window.
    bool hasCursor;
    const WChar* failure;
};
// None has a background: windows paint themselves.
constexpr FrameworkClass kClasses[] = {
    {kFrameWindowClass, CS_BYTEALIGNWINDOW, FrameWindowProcedure, &frameIcon, true,
     u"Could not register mdi frame window class"},
    {kDocumentWindowClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, DocumentWindowProcedure, &childIcon,
     false, u"Could not register mdi child window class"},
    {kChildWindowClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, PlainWindowProcedure, nullptr, true,
     u"Could not register  child window class"},
    {kOverlappedWindowClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, OverlappedWindowProcedure, nullptr,
     true, u"Could not register overlapped window class"},
    {kCustomControlClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, PlainWindowProcedure, nullptr, true,
     u"Could not register custom window class"},
    {kPopupWindowClass, CS_DBLCLKS | CS_DROPSHADOW, PlainWindowProcedure, nullptr, true,
     u"Could not register popup window class"},
    {kCustomSliderClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, PlainWindowProcedure, nullptr, true,
     u"Could not register slider class"},
    {kSeparatorClass, 0, SeparatorProcedure, nullptr, true, u"Could not register separator class"},
};

HICON LoadClassIcon(const ResId* icon) {
    // Both a row without an icon and an icon that was never set end up with the system's
    // application icon.
    if (!icon || !icon->IsSet()) return LoadIcon(nullptr, IDI_APPLICATION);
    return LoadIcon(static_cast<HMODULE>(icon->Module()), icon->Number());
}

} // namespace

void SetFrameIcon(const ResId& icon) {
    frameIcon = icon;
}

void SetChildIcon(const ResId& icon) {
    childIcon = icon;
}

void RegisterWindowClasses() {
    for (const FrameworkClass& each : kClasses) {
        // Cleared anew for each class, since GetClassInfo may fill it. Fields that aren't set
        // below, such as the background brush, stay null.
        WNDCLASS record{};
        // A name that is found already is left as it is, because registering it a second time
        // would fail.
        if (GetClassInfo(nullptr, each.name, &record)) continue;
        record.style = each.style;
        record.lpfnWndProc = each.procedure;
        record.hInstance = GetModuleHandle(nullptr);
        record.hIcon = LoadClassIcon(each.icon);
        record.hCursor = each.hasCursor ? LoadCursor(nullptr, IDC_ARROW) : nullptr;
        record.lpszClassName = each.name;
        if (!RegisterClass(&record)) ReportWindowFailure(each.failure);
    }
}

void UnregisterWindowClasses() {
    // A class is known by its name together with its module, so this has to be the same module as
    // at registration.
    for (const FrameworkClass& each : kClasses)
        UnregisterClass(each.name, GetModuleHandle(nullptr));
}
