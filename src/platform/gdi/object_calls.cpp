/*
 * Creates pens, brushes, fonts and palettes on the heap, selects them into device contexts,
 * describes them in callers' records and gives them up again. A handle is the pointer to the
 * object itself, and its kind, tested in a switch before the object is cast down, tells which type
 * stands behind it. A new object starts with one reference, that of whoever holds the handle, and
 * selecting adds another, so an object may be deleted while it is still selected. Stock objects
 * are made when first asked for and shared from then on.
 */
#include "platform/fonts/font_object.h"
#include "platform/gdi/device_context_object.h"
#include "platform/gdi/palette_object.h"

#include <algorithm>
#include <cstring>

using namespace platform;

namespace {

GdiObject* MakeStockFont(const char16_t* face, int height) {
    LOGFONT record{};
    record.lfHeight = height;
    record.lfWeight = FW_NORMAL;
    // The length leaves out the terminating null, so one character more is copied to end the name.
    std::copy_n(face, std::char_traits<char16_t>::length(face) + 1, record.lfFaceName);
    return new FontObject(record);
}

// Gives null for an index that has no object here, which GetStockObject hands on to its caller.
GdiObject* MakeStockObject(int index) {
    switch (index) {
    case WHITE_BRUSH:
        return new BrushObject(BS_SOLID, 0xFFFFFF);
    case LTGRAY_BRUSH:
        return new BrushObject(BS_SOLID, 0xC0C0C0);
    case GRAY_BRUSH:
        return new BrushObject(BS_SOLID, 0x808080);
    case DKGRAY_BRUSH:
        return new BrushObject(BS_SOLID, 0x404040);
    case BLACK_BRUSH:
        return new BrushObject(BS_SOLID, 0);
    case NULL_BRUSH:
        return new BrushObject(BS_NULL, 0);
    case WHITE_PEN:
        return new PenObject(PS_SOLID, 1, 0xFFFFFF);
    case BLACK_PEN:
        return new PenObject(PS_SOLID, 1, 0);
    case NULL_PEN:
        return new PenObject(PS_NULL, 1, 0);
    case SYSTEM_FONT:
    case DEFAULT_GUI_FONT:
        return MakeStockFont(u"Tahoma", -11);
    case DEFAULT_PALETTE:
        return new PaletteObject({});
    default:
        return nullptr;
    }
}

// Assigning takes a reference to the new object before the old one is let go, so selecting what is
// already selected cannot destroy it. The cast is unchecked: the caller must have compared the
// kind first. The handle returned carries no reference of its own.
template <class Object>
HGDIOBJ Exchange(ObjectReference<Object>& current, GdiObject* selected) {
    HGDIOBJ previous = current.Get();
    current = ObjectReference(static_cast<Object*>(selected));
    return previous;
}

// Without a buffer the answer is the size needed. Otherwise as many bytes are copied as fit, even
// if that cuts the record short: a size of 4 gets the first 4 bytes and returns 4.
template <class Record>
int Fill(const Record& record, int size, void* buffer) {
    if (!buffer) return sizeof(Record);
    // Compared as signed numbers, so a negative size ends in the 0 below instead of becoming a
    // huge count for memcpy.
    const int count = std::min<int>(size, sizeof(Record));
    if (count <= 0) return 0;
    std::memcpy(buffer, &record, static_cast<size_t>(count));
    return count;
}

BITMAP Describe(const BitmapObject& bitmap) {
    const auto [width, height] = bitmap.pixels.Units();
    // Rows end on 4 bytes: 5 pixels of 24 bits are 120 bits, (120 + 31) / 32 = 4 words, so 16
    // bytes.
    const int rowBytes = (width * bitmap.bitsPerPixel + 31) / 32 * 4;
    return {
        0, width, height, rowBytes, 1, static_cast<WORD>(bitmap.bitsPerPixel), bitmap.SharedBits()};
}

} // namespace

HGDIOBJ GetStockObject(int index) {
    constexpr int kCount = 20;
    static GdiObject* stock[kCount] = {};
    if (index < 0 || index >= kCount) return nullptr;
    // MakeStock takes the object out of the handles that can be deleted, so DeleteObject refuses
    // it and the pointer kept here stays valid. An index without an object stays null and is tried
    // again at the next call.
    if (!stock[index] && (stock[index] = MakeStockObject(index))) stock[index]->MakeStock();
    return stock[index];
}

HGDIOBJ SelectObject(HDC dc, HGDIOBJ object) {
    GdiObject* selected = GdiObject::Of(object);
    if (!dc || !selected) return nullptr;
    switch (selected->Kind()) {
    case OBJ_PEN:
        return Exchange(dc->state.pen, selected);
    case OBJ_BRUSH:
        return Exchange(dc->state.brush, selected);
    case OBJ_FONT:
        return Exchange(dc->state.font, selected);
    case OBJ_REGION:
        // No previous handle comes back for a region: the result code of SelectClipRgn travels in
        // the handle's place.
        return reinterpret_cast<HGDIOBJ>(
            static_cast<intptr_t>(SelectClipRgn(dc, static_cast<HRGN>(object))));
    case OBJ_BITMAP: {
        if (!dc->bitmap) return nullptr; // not a memory context
        // This extra reference keeps the old bitmap alive through SelectBitmap, even if its holder
        // has deleted it already.
        const ObjectReference<BitmapObject> previous = dc->bitmap;
        dc->SelectBitmap(static_cast<BitmapObject*>(selected));
        return previous.Get();
    }
    default:
        return nullptr;
    }
}

// The handle is borrowed: no reference is added, so the caller has nothing to give back.
HGDIOBJ GetCurrentObject(HDC dc, UINT kind) {
    if (!dc) return nullptr;
    switch (kind) {
    case OBJ_PEN:
        return dc->state.pen.Get();
    case OBJ_BRUSH:
        return dc->state.brush.Get();
    case OBJ_FONT:
        return dc->state.font.Get();
    case OBJ_BITMAP:
        return dc->bitmap.Get();
    case OBJ_PAL:
        return dc->palette.Get();
    default:
        return nullptr;
    }
}

int GetObject(HGDIOBJ object, int size, void* record) {
    const GdiObject* asked = GdiObject::Of(object);
    if (!asked) return 0;
    switch (asked->Kind()) {
    case OBJ_PEN: {
        const auto& pen = static_cast<const PenObject&>(*asked);
        // Masking leaves the line style alone, without the other flags that ExtCreatePen may have
        // stored. The width goes into the x of a point whose y is 0.
        return Fill(LOGPEN{pen.style & PS_STYLE_MASK, {pen.width, 0}, pen.colour}, size, record);
    }
    case OBJ_BRUSH: {
        const auto& brush = static_cast<const BrushObject&>(*asked);
        return Fill(LOGBRUSH{brush.style, brush.colour, 0}, size, record);
    }
    case OBJ_FONT:
        return Fill(static_cast<const FontObject&>(*asked).record, size, record);
    case OBJ_BITMAP:
        return Fill(Describe(static_cast<const BitmapObject&>(*asked)), size, record);
    case OBJ_PAL:
        // For a palette the record is just the number of entries in a WORD, not the entries, which
        // GetPaletteEntries copies.
        return Fill(static_cast<WORD>(static_cast<const PaletteObject&>(*asked).entries.size()),
                    size, record);
    default:
        return 0;
    }
}

BOOL DeleteObject(HGDIOBJ object) {
    return GdiObject::Delete(object);
}

HPEN CreatePen(int style, int width, COLORREF colour) {
    // A width of -3 makes a pen 3 wide.
    return new PenObject(static_cast<DWORD>(style), std::abs(width), colour);
}

HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD, const DWORD*) {
    if (!brush) return nullptr;
    // A width counts for geometric pens; any other pen is one pixel wide, whatever was passed.
    const int pixels = style & PS_GEOMETRIC ? static_cast<int>(width) : 1;
    // A pen drawn with a null brush leaves no trace, so it becomes a PS_NULL pen, which
    // PenObject::IsNull recognises.
    const DWORD drawn = brush->lbStyle == BS_NULL ? PS_NULL : style;
    return new PenObject(drawn, pixels, brush->lbColor);
}

HBRUSH CreateSolidBrush(COLORREF colour) {
    return new BrushObject(BS_SOLID, colour);
}

HBRUSH CreateBrushIndirect(const LOGBRUSH* record) {
    return record ? new BrushObject(record->lbStyle, record->lbColor) : nullptr;
}

HFONT CreateFontIndirect(const LOGFONT* record) {
    return record ? new FontObject(*record) : nullptr;
}

HPALETTE CreatePalette(const LOGPALETTE* record) {
    if (!record || record->palNumEntries == 0) return nullptr;
    const PALETTEENTRY* first = record->palPalEntry;
    // The two pointers span the entries that follow the record's head. They are copied, so the
    // caller may free the record afterwards.
    return new PaletteObject({first, first + record->palNumEntries});
}
