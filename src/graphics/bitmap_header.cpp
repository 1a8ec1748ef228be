/*
 * Builds the header and colour table of a BMP file for a GDI bitmap and writes them out with the
 * pixels. Prepare must come first, as it sizes the buffer that Info and Size refer to; callers may
 * then change header fields before WriteBitmapFile fetches the pixels and saves the whole.
 */
#include "graphics/bitmap_header.h"

#include "core/files/new_file.h"
#include "graphics/gui_palette.h"
#include "graphics/window_exception.h"

#include <algorithm>

namespace {

constexpr WORD kBitmapMark = 0x4D42; // "BM"

// The smallest listed depth that holds the bits, so 15 becomes 16; above 24 it is 32.
int RoundedDepth(int bits) {
    for (const int depth : {1, 4, 8, 16, 24})
        if (bits <= depth) return depth;
    return 32;
}

LONG PixelsPerMetre(HDC display, int pixels, int millimetres) {
    // A display of 1920 pixels on 480 mm gives 4000. A size reported as 0 mm counts as 1, to avoid
    // dividing by zero.
    return GetDeviceCaps(display, pixels) * 1000 / std::max(GetDeviceCaps(display, millimetres), 1);
}

void SetResolution(BITMAPINFOHEADER& header) {
    const HDC display = CreateIC(u"DISPLAY", nullptr, nullptr, nullptr);
    if (!display) throw WindowException(u"Could not create IC");
    header.biXPelsPerMeter = PixelsPerMetre(display, HORZRES, HORZSIZE);
    header.biYPelsPerMeter = PixelsPerMetre(display, VERTRES, VERTSIZE);
    DeleteDC(display);
}

} // namespace

bool BitmapHeader::Prepare(HBITMAP bitmap, const GuiPalette& palette) {
    BITMAP described{};
    if (GetObject(bitmap, sizeof described, &described) == 0) {
        ReportWindowFailure(u"Could not get bitmap bits");
        return false;
    }
    const int depth = RoundedDepth(described.bmPlanes * described.bmBitsPixel);
    colourCount_ = depth <= 8 ? size_t{1} << depth : 0;
    // Needs colourCount_ set, as Size depends on it. With 16 colours that is 40 + 64 = 104 bytes,
    // for which 14 words of 8 bytes are taken.
    buffer_.assign(Size() / sizeof(uint64_t) + 1, 0);
    BITMAPINFO& info = Info();
    for (size_t i = 0; i < colourCount_; ++i) {
        PALETTEENTRY colour{};
        GetPaletteEntries(palette.GetHandle(), static_cast<UINT>(i), 1, &colour);
        // RGBQUAD starts with blue, PALETTEENTRY with red, hence the swap. An entry the palette
        // lacks stays black.
        info.bmiColors[i] = {colour.peBlue, colour.peGreen, colour.peRed, 0};
    }
    BITMAPINFOHEADER& header = info.bmiHeader;
    header.biSize = sizeof header;
    header.biWidth = described.bmWidth;
    header.biHeight = described.bmHeight;
    header.biPlanes = described.bmPlanes;
    header.biBitCount = described.bmBitsPixel;
    header.biClrUsed = static_cast<DWORD>(colourCount_);
    // Never less than the rows take.
    header.biSizeImage =
        static_cast<DWORD>(((described.bmWidth + 7) / 8 + 3) / 4 * 4 * depth * described.bmHeight);
    SetResolution(header);
    return true;
}

void WriteBitmapFile(const String& path, BitmapHeader& header, HBITMAP bitmap, HDC dc) {
    BITMAPINFO& info = header.Info();
    const UINT rows = static_cast<UINT>(info.bmiHeader.biHeight);
    // GetDIBits may change this field, yet the table is written with the length that Prepare
    // chose, so the two must be brought together again.
    const DWORD coloursUsed = info.bmiHeader.biClrUsed;
    // Room for the upper estimate: 10 pixels of 24 bits count as 4 * 24 = 96 bytes a row, though
    // they take 32. GetDIBits then enters the true size.
    std::vector<BYTE> bits(info.bmiHeader.biSizeImage);
    if (GetDIBits(dc, bitmap, 0, rows, bits.data(), &info, DIB_RGB_COLORS) == 0)
        throw WindowException(u"Could not retrieve bitmap bits");
    info.bmiHeader.biClrUsed = coloursUsed;
    bits.resize(info.bmiHeader.biSizeImage); // what was filled

    // Where the pixels begin: 14 + 40 = 54 without a colour table, 1078 with 256 colours.
    const DWORD offset = static_cast<DWORD>(sizeof(BITMAPFILEHEADER) + header.Size());
    const BITMAPFILEHEADER fileHeader{kBitmapMark, offset + info.bmiHeader.biSizeImage, 0, 0,
                                      offset};
    NewFile file(path);
    if (file.Descriptor() < 0) throw FileOpenWriteFailedException(path + u" (while saving bitmap)");
    const bool isWritten = file.Write(&fileHeader, sizeof fileHeader) &&
                           file.Write(&info, header.Size()) && file.Write(bits.data(), bits.size());
    // The new file takes the old one's place just when each write before has succeeded.
    if (!isWritten || !file.PutInPlace(true)) throw FileSaveFailedException(path);
}
