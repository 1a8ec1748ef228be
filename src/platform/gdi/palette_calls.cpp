/*
 * Lets callers keep palettes, read their entries back and select them into a context, while
 * realizing one changes nothing and the system palette is reported as empty.
 */
#include "platform/gdi/device_context_object.h"
#include "platform/gdi/palette_object.h"

#include <algorithm>

using namespace platform;

UINT GetPaletteEntries(HPALETTE palette, UINT first, UINT count, PALETTEENTRY* entries) {
    if (!palette) return 0;
    const UINT size = static_cast<UINT>(palette->entries.size());
    if (!entries) return size;
    if (first >= size) return 0;
    // The subtraction cannot wrap, as first is below size here: of 16 entries, 20 asked from the
    // 10th on give 6.
    const UINT copied = std::min(count, size - first);
    std::copy_n(palette->entries.data() + first, copied, entries);
    return copied;
}

HPALETTE SelectPalette(HDC dc, HPALETTE palette, BOOL) {
    if (!dc || !palette) return nullptr;
    // A copy of the reference, so the old palette outlives the assignment below.
    const auto previous = dc->palette;
    dc->palette = ObjectReference<GdiObject>(palette);
    return static_cast<HPALETTE>(previous.Get());
}

UINT RealizePalette(HDC) {
    return 0;
}

UINT GetSystemPaletteEntries(HDC, UINT, UINT, PALETTEENTRY*) {
    return 0;
}
