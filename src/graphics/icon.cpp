/*
 * Looks up an icon by a resource's module and number, and reports a failure when the platform
 * returns no handle.
 */
#include "graphics/icon.h"

#include "core/resources/res_id.h"
#include "graphics/window_exception.h"
#include "platform/base.h"

Icon::Icon(const ResId& resource)
    : handle_(LoadIcon(static_cast<HMODULE>(resource.Module()), resource.Number())) {
    if (!handle_) ReportWindowFailure(u"Could not load icon");
}

Icon::~Icon() {
    if (handle_) DestroyIcon(handle_);
}
