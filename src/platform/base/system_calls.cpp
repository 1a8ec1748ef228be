#include "platform/base/system_calls.h"

#include <algorithm>
#include <string_view>

#include "platform/gdi.h"
#include "platform/window.h"

namespace {

struct NamedCall {
    std::string_view name;
    FARPROC call;
};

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
    };
    const auto* found = std::ranges::find(calls, std::string_view(name), &NamedCall::name);
    return found != std::end(calls) ? found->call : nullptr;
}
