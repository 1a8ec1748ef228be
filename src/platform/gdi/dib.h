#pragma once

#include "platform/gdi.h"

#include <cstddef>

namespace platform {

class PixelSurface;

// Pictures as files, resources and callers hold them: packed rows that end on 4 bytes, the bottom
// row first unless the height is negative.
class DibFormat {
public:
    explicit DibFormat(const BITMAPINFOHEADER& header);

    bool IsReadable() const; // 1, 4, 8, 16, 24 or 32 bits, uncompressed, of a sensible size
    bool IsWritable() const; // 1, 24 or 32 bits
    int Width() const { return width_; }
    int Height() const { return height_; }
    size_t RowSize() const { return (static_cast<size_t>(width_) * bits_ + 31) / 32 * 4; }
    size_t Size() const { return RowSize() * static_cast<size_t>(height_); }
    // Where a row of the picture, counted from the top, lies in the packed rows.
    int PackedRow(int row) const { return isTopDown_ ? row : height_ - 1 - row; }

    // `colours` is the table of pictures with 8 bits or fewer.
    void ReadRow(const BYTE* packed, const RGBQUAD* colours, uint32_t* pixels) const;
    void WriteRow(const uint32_t* pixels, BYTE* packed) const;

private:
    int width_;
    int height_;
    int bits_;
    bool isTopDown_;
    bool isCompressed_;
};

// The colour table that follows a header, also one of a later kind that is longer.
const RGBQUAD* ColourTable(const BITMAPINFO& info);
bool ReadDib(const BITMAPINFO& info, const void* bits, PixelSurface& picture);

} // namespace platform
