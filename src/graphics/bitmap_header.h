#pragma once

#include "platform/gdi.h"

#include <cstddef>
#include <vector>

class GuiPalette;
class String;

// The header and colour table that a bitmap has in a file.
class BitmapHeader {
public:
    // False, and a report, when the bitmap cannot be asked.
    bool Prepare(HBITMAP bitmap, const GuiPalette& palette);

    BITMAPINFO& Info() { return *reinterpret_cast<BITMAPINFO*>(buffer_.data()); }
    size_t Size() const { return sizeof(BITMAPINFOHEADER) + colourCount_ * sizeof(RGBQUAD); }

private:
    std::vector<uint64_t> buffer_; // aligned for the header
    size_t colourCount_ = 0;
};

// Throws when the file cannot be written whole; the one that was there then stays.
void WriteBitmapFile(const String& path, BitmapHeader& header, HBITMAP bitmap, HDC dc);
