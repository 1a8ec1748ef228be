#include "gui/window_classes.h"

#include "graphics/window_exception.h"
#include "gui/controls/separator.h"
#include "platform/base.h"
#include "platform/window.h"

namespace {

struct FrameworkClass {
    const WChar* name;
    UINT style;
    WNDPROC procedure;
    bool hasCursor;
    const WChar* failure;
};
// None has a background: windows paint themselves.
constexpr FrameworkClass kClasses[] = {
    {kFrameWindowClass, CS_BYTEALIGNWINDOW, FrameWindowProcedure, true,
     u"Could not register mdi frame window class"},
    {kDocumentWindowClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, DocumentWindowProcedure, false,
     u"Could not register mdi child window class"},
    {kChildWindowClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, PlainWindowProcedure, true,
     u"Could not register  child window class"},
    {kOverlappedWindowClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, OverlappedWindowProcedure, true,
     u"Could not register overlapped window class"},
    {kCustomControlClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, PlainWindowProcedure, true,
     u"Could not register custom window class"},
    {kPopupWindowClass, CS_DBLCLKS | CS_DROPSHADOW, PlainWindowProcedure, true,
     u"Could not register popup window class"},
    {kCustomSliderClass, CS_BYTEALIGNWINDOW | CS_DBLCLKS, PlainWindowProcedure, true,
     u"Could not register slider class"},
    {kSeparatorClass, 0, SeparatorProcedure, true, u"Could not register separator class"},
};

} // namespace

void RegisterWindowClasses() {
    for (const FrameworkClass& each : kClasses) {
        WNDCLASS record{};
        if (GetClassInfo(nullptr, each.name, &record)) continue;
        record.style = each.style;
        record.lpfnWndProc = each.procedure;
        record.hInstance = GetModuleHandle(nullptr);
        record.hIcon = LoadIcon(nullptr, IDI_APPLICATION);
        record.hCursor = each.hasCursor ? LoadCursor(nullptr, IDC_ARROW) : nullptr;
        record.lpszClassName = each.name;
        if (!RegisterClass(&record)) ReportWindowFailure(each.failure);
    }
}

void UnregisterWindowClasses() {
    for (const FrameworkClass& each : kClasses)
        UnregisterClass(each.name, GetModuleHandle(nullptr));
}
