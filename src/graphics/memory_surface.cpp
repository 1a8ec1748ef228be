/*
 * Draws into a bitmap selected on a memory context of its own; when either cannot be made, the
 * error is reported and no context stays attached.
 */
#include "graphics/memory_surface.h"

#include "graphics/display_surface.h"
#include "graphics/gui_error.h"
#include "platform/base.h"
#include "platform/gdi.h"

MemorySurface::MemorySurface(const Surface& surface, int width, int height, bool isColour)
    : GraphicSurface(nullptr, true) {
    const HDC dc = CreateCompatibleDC(surface.GetDC());
    if (!dc) {
        ReportGuiError(static_cast<int>(GetLastError()), "Could not create Memory DC");
        return;
    }
    AttachDC(dc);
    // A new memory context starts with a monochrome bitmap, so one made to match it is black and
    // white.
    bitmap_ = GuiBitmap(isColour ? surface : *this, width, height);
    if (!bitmap_.GetHandle()) {
        ReportGuiError(static_cast<int>(GetLastError()), "Could not create compatible bitmap");
        DetachDC();
        DeleteDC(dc);
        AttachDC(nullptr);
        return;
    }
    previousBitmap_ = SelectObject(dc, bitmap_.GetHandle());
}

MemorySurface::MemorySurface(int width, int height)
    : MemorySurface(DisplaySurface(), width, height) {}

MemorySurface::~MemorySurface() {
    if (!dc_) return;
    // bitmap_ is released after this body, and a bitmap cannot be deleted while it is selected.
    SelectObject(dc_, previousBitmap_);
    DetachDC();
    DeleteDC(dc_);
    AttachDC(nullptr);
}
