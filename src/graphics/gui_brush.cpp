/*
 * Makes GDI brushes from colours or wraps ready handles, each kept in a record with its colour.
 * Stock brushes and wrapped handles are not owned; a brush created here is deleted along with its
 * record.
 */
#include "graphics/gui_brush.h"

#include "platform/gdi.h"

namespace {

int liveCount = 0;

struct StockColour {
    GuiColor colour;
    int brush;
};
constexpr StockColour kStockColours[] = {
    {0x000000, BLACK_BRUSH},  {0x525252, DKGRAY_BRUSH}, {0x808080, GRAY_BRUSH},
    {0xC0C0C0, LTGRAY_BRUSH}, {0xFFFFFF, WHITE_BRUSH},  {GuiColors::None, NULL_BRUSH},
};

// Null when the platform has no ready brush of the colour.
HBRUSH FindStockBrush(GuiColor colour) {
    // Only an exact match counts: 0x808080 gets the stock brush, 0x808081 one of its own. None
    // finds the null brush, which paints nothing.
    for (const StockColour& stock : kStockColours)
        if (stock.colour == colour) return static_cast<HBRUSH>(GetStockObject(stock.brush));
    return nullptr;
}

} // namespace

struct GuiBrush::Record {
    Record(HBRUSH handle, GuiColor colour, bool isOwned)
        : handle(handle), colour(colour), isOwned(isOwned) {
        // Adds 1 for an owned handle and 0 otherwise. The destructor subtracts under the same
        // condition, so the count stays balanced.
        liveCount += isOwned;
    }
    ~Record() {
        if (!isOwned) return;
        DeleteObject(handle);
        --liveCount;
    }

    HBRUSH handle;
    GuiColor colour;
    bool isOwned;
};

GuiBrush::GuiBrush(GuiColor colour) {
    if (const HBRUSH stock = FindStockBrush(colour)) {
        record_ = std::make_shared<Record>(stock, colour, false);
        return;
    }
    const LOGBRUSH solid{BS_SOLID, ToColorRef(colour) | kPaletteRelative, 0};
    record_ = std::make_shared<Record>(CreateBrushIndirect(&solid), colour, true);
}

GuiBrush::GuiBrush(HBRUSH brush) {
    LOGBRUSH record{};
    GetObject(brush, sizeof record, &record);
    // A null brush has no colour to read, so it becomes None.
    const GuiColor colour =
        record.lbStyle == BS_NULL ? GuiColors::None : FromColorRef(record.lbColor);
    record_ = std::make_shared<Record>(brush, colour, false);
}

HBRUSH GuiBrush::GetHandle() const {
    // Without a record there is no handle, and GetColour answers None.
    return record_ ? record_->handle : nullptr;
}

GuiColor GuiBrush::GetColour() const {
    return record_ ? record_->colour : GuiColors::None;
}

int GuiBrush::LiveCount() {
    return liveCount;
}
