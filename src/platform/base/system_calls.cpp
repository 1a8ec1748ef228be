/*
 * Answers lookups by name for system modules from a fixed table of functions linked into the
 * program. GetProcAddress comes here for a system module and passes on only the name, so it makes
 * no difference which system module was asked. A call becomes available by name once it has a line
 * in the table.
 */
#include "platform/base/system_calls.h"

#include <algorithm>
#include <string_view>

#include "platform/common_controls.h"
#include "platform/dialogs.h"
#include "platform/gdi.h"
#include "platform/window.h"

namespace {

struct NamedCall {
    std::string_view name;
    FARPROC call;
};

// Deducing the function's type lets one helper take calls of differing signatures. The stored
// pointer has lost that type, so the caller must cast it back to the true signature before
// calling.
template <typename Function>
NamedCall Named(std::string_view name, Function* function) {
    return {name, reinterpret_cast<FARPROC>(function)};
}

} // namespace

FARPROC FindSystemCall(const char* name) {
    static const NamedCall calls[] = {
        Named("TransparentBlt", TransparentBlt),
        Named("MonitorFromWindow", MonitorFromWindow),
        Named("GetMonitorInfoA", GetMonitorInfoA),
        Named("SetLayeredWindowAttributes", SetLayeredWindowAttributes),
        Named("CommDlgExtendedError", CommDlgExtendedError),
        Named("InitCommonControls", InitCommonControls),
        Named("ImageList_Create", ImageList_Create),
        Named("ImageList_Destroy", ImageList_Destroy),
        Named("ImageList_GetImageCount", ImageList_GetImageCount),
        Named("ImageList_AddMasked", ImageList_AddMasked),
        Named("ImageList_SetBkColor", ImageList_SetBkColor),
        Named("ImageList_GetIconSize", ImageList_GetIconSize),
        Named("ImageList_Draw", ImageList_Draw),
        Named("ImageList_DrawEx", ImageList_DrawEx),
    };
    // Compares the text, not the pointers, and case counts: "imagelist_draw" finds nothing.
    const auto* found = std::ranges::find(calls, std::string_view(name), &NamedCall::name);
    return found != std::end(calls) ? found->call : nullptr;
}
