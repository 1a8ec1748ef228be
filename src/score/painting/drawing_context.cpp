/*
 * Turns an item's lengths and points into page units: they are scaled by the size bits in force,
 * then moved by the origin. SetYOrigin replaces the size of both axes while SetXOrigin only adds
 * bits to the x size, so the y origin has to be set first. Without engraving rules, lengths stay
 * as they are.
 */
#include "score/painting/drawing_context.h"

#include "score/housestyle/symbol.h"
#include "score/music.h"
#include "score/options/music_options.h"

#include <utility>

void DrawingContext::AttachMusic(Music* music) {
    rules_ = music ? &music->GetEngravingRules() : nullptr;
}

void DrawingContext::SetXOrigin(int x, uint8_t sizeBits) {
    hasXOrigin_ = true;
    xOrigin_ = static_cast<int16_t>(x);
    xSize_ |= sizeBits;
}

// The small-stave bit survives, since only the cue and grace bits are cleared.
void DrawingContext::ClearXOrigin() {
    hasXOrigin_ = false;
    ClearSizeBits();
}

void DrawingContext::SetYOrigin(int y, uint8_t size) {
    yOrigin_ = static_cast<int16_t>(y);
    ySize_ = xSize_ = size;
}

int DrawingContext::AdvanceYOrigin(int length) {
    const int scaled = ScaleLength(length);
    yOrigin_ = static_cast<int16_t>(yOrigin_ + scaled);
    return scaled;
}

int DrawingContext::Scale(int length, uint8_t size) const {
    return size == 0 || !rules_ ? length : rules_->ScaleForSize(part_, length, size);
}

// A factor of 8192 is full size: at 4096, a page length of 100 gives 200. The product is 64 bits
// wide so that it can't overflow.
int DrawingContext::Unscale(int length, uint8_t size) const {
    if (size == 0 || !rules_) return length;
    constexpr int64_t fullSize = 8192;
    const int32_t factor = rules_->GetScaleFactor(part_, size);
    return factor > 0 ? static_cast<int>(length * fullSize / factor) : length;
}

// Sorted only after conversion, so x0 and y0 come back as the lower values.
void DrawingContext::ConvertRect(int& x0, int& y0, int& x1, int& y1) const {
    x0 = ConvertX(x0);
    x1 = ConvertX(x1);
    y0 = ConvertY(y0);
    y1 = ConvertY(y1);
    if (x0 > x1) std::swap(x0, x1);
    if (y0 > y1) std::swap(y0, y1);
}

int DrawingContext::GetSymbolWidth(const Symbol& symbol) const {
    return ScaleLength(symbol.Width(part_));
}

int DrawingContext::GetSymbolLeft(const Symbol& symbol) const {
    return ScaleLength(symbol.GetExtents(part_).left);
}

int DrawingContext::GetSymbolRight(const Symbol& symbol) const {
    return ScaleLength(symbol.GetExtents(part_).right);
}

int DrawingContext::GetSymbolTop(const Symbol& symbol) const {
    return ScaleLength(symbol.GetExtents(part_).top);
}
