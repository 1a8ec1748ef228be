/*
 * Implements the region calls and the clip calls of device contexts on top of Region. Region
 * handles point to objects that hold their pixels by value, so selecting or combining copies
 * pixels and later changes to one handle leave the others alone. Clips are kept in device
 * coordinates in the context's state, and a change to one must be followed by ApplyClip to take
 * effect.
 */
#include "platform/gdi/device_context.h"
#include "platform/gdi/device_context_object.h"
#include "platform/gdi/region_object.h"

#include <algorithm>
#include <cstring>

using namespace platform;

namespace {

// Corners may come in any order: (30, 5, 10, 20) gives {10, 5, 30, 20}.
RECT Ordered(int left, int top, int right, int bottom) {
    return {std::min(left, right), std::min(top, bottom), std::max(left, right),
            std::max(top, bottom)};
}

int Complexity(const Region& region) {
    const size_t count = region.Rectangles().size();
    return count == 0 ? NULLREGION : count == 1 ? SIMPLEREGION : COMPLEXREGION;
}

// The clip to change: the whole target when callers have selected none yet.
Region& EditClip(HDC dc) {
    // Without a target the starting clip is empty. Setting hasClip makes later edits narrow this
    // clip instead of starting again.
    if (!dc->state.hasClip) dc->state.clip = Region(dc->target ? dc->target->ClipBounds() : RECT{});
    dc->state.hasClip = true;
    return dc->state.clip;
}

// The corners are sorted after conversion, since a mapping can swap them.
RECT DeviceRectangle(HDC dc, int left, int top, int right, int bottom) {
    const POINT a = dc->ToDevice(left, top), b = dc->ToDevice(right, bottom);
    return Ordered(a.x, a.y, b.x, b.y);
}

} // namespace

Region* platform::RegionOf(HRGN region) {
    return region ? &region->pixels : nullptr;
}

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    return new RegionObject(Region(Ordered(left, top, right, bottom)));
}

HRGN CreateRectRgnIndirect(const RECT* r) {
    return r ? CreateRectRgn(r->left, r->top, r->right, r->bottom) : nullptr;
}

BOOL SetRectRgn(HRGN region, int left, int top, int right, int bottom) {
    if (!region) return FALSE;
    region->pixels = Region(Ordered(left, top, right, bottom));
    return TRUE;
}

// The result is built in a copy, so target may be the same handle as first or second, and an
// unknown mode leaves target unchanged. Only RGN_COPY does without second.
int CombineRgn(HRGN target, HRGN first, HRGN second, int mode) {
    if (!target || !first || (!second && mode != RGN_COPY)) return REGION_ERROR;
    Region result = first->pixels;
    if (mode == RGN_AND) {
        result.Intersect(second->pixels);
    } else if (mode == RGN_OR) {
        result.Union(second->pixels);
    } else if (mode == RGN_DIFF) {
        result.Subtract(second->pixels);
    } else if (mode == RGN_XOR) {
        // The common part is saved before the union overwrites it. Columns 0 to 9 with 5 to 14
        // leave 0 to 4 and 10 to 14.
        Region common = result;
        common.Intersect(second->pixels);
        result.Union(second->pixels);
        result.Subtract(common);
    } else if (mode != RGN_COPY) {
        return REGION_ERROR;
    }
    target->pixels = std::move(result);
    return Complexity(target->pixels);
}

int OffsetRgn(HRGN region, int dx, int dy) {
    if (!region) return REGION_ERROR;
    region->pixels.Offset(dx, dy);
    return Complexity(region->pixels);
}

int GetRgnBox(HRGN region, RECT* box) {
    if (!region || !box) return REGION_ERROR;
    *box = region->pixels.Bounds();
    return Complexity(region->pixels);
}

// With null data it only reports the size, so callers can ask, allocate and call again. Two
// rectangles need 32 + 2 * 16 = 64 bytes; a smaller buffer gets 0 and is not written.
DWORD GetRegionData(HRGN region, DWORD size, RGNDATA* data) {
    if (!region) return 0;
    const std::span<const RECT> rectangles = region->pixels.Rectangles();
    const DWORD bytes = static_cast<DWORD>(rectangles.size_bytes());
    const DWORD needed = sizeof(RGNDATAHEADER) + bytes;
    if (!data) return needed;
    if (size < needed) return 0;
    data->rdh = {sizeof(RGNDATAHEADER), RDH_RECTANGLES, static_cast<DWORD>(rectangles.size()),
                 bytes, region->pixels.Bounds()};
    if (bytes > 0) std::memcpy(data->Buffer, rectangles.data(), bytes);
    return needed;
}

// The size test comes first so that the subtraction cannot wrap, and dividing avoids overflow from
// a huge nCount. A size of 64 allows (64 - 32) / 16 = 2 rectangles.
HRGN ExtCreateRegion(const void* transform, DWORD size, const RGNDATA* data) {
    if (transform || !data || size < sizeof(RGNDATAHEADER) ||
        data->rdh.nCount > (size - sizeof(RGNDATAHEADER)) / sizeof(RECT))
        return nullptr;
    const auto* rectangles = reinterpret_cast<const RECT*>(data->Buffer);
    return new RegionObject(Region(std::span(rectangles, data->rdh.nCount)));
}

BOOL RectInRegion(HRGN region, const RECT* r) {
    return region && r && region->pixels.Intersects(Ordered(r->left, r->top, r->right, r->bottom));
}

BOOL PtInRegion(HRGN region, int x, int y) {
    return region && region->pixels.Contains({x, y});
}

// Returns -1 for a bad handle, 0 when no clip is selected, leaving region as it was, and 1 after
// copying the clip.
int GetClipRgn(HDC dc, HRGN region) {
    if (!dc || !region) return -1;
    if (!dc->state.hasClip) return 0;
    region->pixels = dc->state.clip;
    return 1;
}

// A null region removes the clip, which counts as a simple region in the result.
int SelectClipRgn(HDC dc, HRGN region) {
    if (!dc) return REGION_ERROR;
    dc->state.hasClip = region != nullptr;
    dc->state.clip = region ? region->pixels : Region();
    dc->ApplyClip();
    return region ? Complexity(region->pixels) : SIMPLEREGION;
}

int IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    if (!dc) return REGION_ERROR;
    EditClip(dc).Intersect(DeviceRectangle(dc, left, top, right, bottom));
    dc->ApplyClip();
    return Complexity(dc->state.clip);
}

int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom) {
    if (!dc) return REGION_ERROR;
    EditClip(dc).Subtract(DeviceRectangle(dc, left, top, right, bottom));
    dc->ApplyClip();
    return Complexity(dc->state.clip);
}

int GetClipBox(HDC dc, RECT* box) {
    if (!dc || !box) return REGION_ERROR;
    const RECT device = dc->target ? dc->target->ClipBounds() : RECT{};
    // Subtracting the device position of logical (0, 0) turns device bounds into logical ones:
    // with zero at (10, 20), {0, 0, 100, 50} becomes {-10, -20, 90, 30}.
    const POINT zero = dc->ToDevice(0, 0);
    *box = {device.left - zero.x, device.top - zero.y, device.right - zero.x,
            device.bottom - zero.y};
    return device.left < device.right && device.top < device.bottom ? SIMPLEREGION : NULLREGION;
}
