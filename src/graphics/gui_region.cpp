/*
 * Wraps platform regions in shared records that delete the ones they own. An empty region has a
 * handle and covers nothing, while None has no record and hands out null.
 */
#include "graphics/gui_region.h"

#include "graphics/surface.h"
#include "platform/gdi.h"

#include <vector>

struct GuiRegion::Record {
    Record(HRGN handle, bool isOwned) : handle(handle), isOwned(isOwned) {}
    ~Record() {
        if (isOwned) DeleteObject(handle);
    }

    HRGN handle;
    bool isOwned;
};

GuiRegion::GuiRegion() : GuiRegion(RECT{}) {}

GuiRegion::GuiRegion(const RECT& r)
    : GuiRegion(CreateRectRgn(r.left, r.top, r.right, r.bottom), true) {}

GuiRegion::GuiRegion(HRGN region, bool isOwned)
    : record_(std::make_shared<Record>(region, isOwned)) {}

GuiRegion::GuiRegion(std::shared_ptr<Record> record) : record_(std::move(record)) {}

GuiRegion GuiRegion::None() {
    return GuiRegion(std::shared_ptr<Record>());
}

GuiRegion GuiRegion::CopyOf(HRGN region) {
    const DWORD size = GetRegionData(region, 0, nullptr);
    if (size == 0) return None();
    // Eight-byte units keep RGNDATA aligned, and the extra one makes up for the division: 20 bytes
    // need 3 units, not 2.
    std::vector<uint64_t> buffer(size / sizeof(uint64_t) + 1);
    auto* data = reinterpret_cast<RGNDATA*>(buffer.data());
    GetRegionData(region, size, data);
    return GuiRegion(ExtCreateRegion(nullptr, size, data), true);
}

HRGN GuiRegion::GetHandle() const {
    return record_ ? record_->handle : nullptr;
}

RECT GuiRegion::GetBounds() const {
    RECT bounds{};
    GetRgnBox(GetHandle(), &bounds);
    return bounds;
}

void GuiRegion::Offset(int dx, int dy) {
    // Moves the shared region itself, so copies move with it.
    OffsetRgn(GetHandle(), dx, dy);
}

bool GuiRegion::Intersects(const RECT& rectangle) const {
    return RectInRegion(GetHandle(), &rectangle);
}

bool GuiRegion::Contains(const Surface& surface, POINT point) const {
    // The surface's own conversion comes first and the context's mapping second, as the region is
    // in device pixels.
    surface.ToDevice(point);
    LPtoDP(surface.GetDC(), &point, 1);
    return PtInRegion(GetHandle(), point.x, point.y);
}
