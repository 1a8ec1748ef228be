/*
 * Writes a rectangle of the surface to a TIFF file, with three bytes per pixel for colour and one
 * bit otherwise. Save works strip by strip: PackRow fills a buffer that is used again for each
 * strip, and libtiff compresses and writes it. The new file is put in place only after everything
 * was written and the library has closed its handle. A failure on the way skips the remaining
 * steps and ends in a GraphicsExportException.
 */
#include "graphics/tiff_surface.h"

#include "core/files/new_file.h"
#include "core/resources/res_id.h"
#include "graphics/graphics_export_exception.h"
#include "texts/pictures.h"

#include <tiffio.h>
#include <unistd.h>

#include <algorithm>
#include <memory>

namespace {

// Measured before compression.
constexpr size_t kBytesInStrip = 40960;

struct TiffCloser {
    void operator()(TIFF* tiff) const { TIFFClose(tiff); }
};
using TiffHandle = std::unique_ptr<TIFF, TiffCloser>;

// The library closes the descriptor that it gets.
TiffHandle OpenForWriting(const NewFile& file) {
    // It would write to the terminal.
    TIFFSetErrorHandler(nullptr);
    TIFFSetWarningHandler(nullptr);
    // Closing the TIFF closes this copy, while `file` keeps its own descriptor for PutInPlace.
    const int descriptor = dup(file.Descriptor());
    TiffHandle tiff(descriptor < 0 ? nullptr : TIFFFdOpen(descriptor, "picture", "w"));
    if (!tiff && descriptor >= 0) close(descriptor);
    return tiff;
}

// Stops at the first field that is refused. For black and white, a set bit means black, which
// PackRow has to match.
bool SetFields(TIFF* tiff, int width, int height, bool isColour, float density,
               uint16_t compression, uint32_t rowsPerStrip) {
    bool isSet = TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, width) &&
                 TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, height) &&
                 TIFFSetField(tiff, TIFFTAG_COMPRESSION, compression) &&
                 TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC,
                              isColour ? PHOTOMETRIC_RGB : PHOTOMETRIC_MINISWHITE) &&
                 TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    // One-bit pictures rely on the TIFF defaults of one bit and one sample per pixel.
    if (isColour)
        isSet = isSet && TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, 8) &&
                TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, 3);
    return isSet && TIFFSetField(tiff, TIFFTAG_RESOLUTIONUNIT, RESUNIT_CENTIMETER) &&
           TIFFSetField(tiff, TIFFTAG_XRESOLUTION, density) &&
           TIFFSetField(tiff, TIFFTAG_YRESOLUTION, density) &&
           TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, rowsPerStrip);
}

} // namespace

// For black and white, `packed` has to be zeroed beforehand, as bits are only ever set.
void TIFFSurface::PackRow(int row, const RECT& part, uint8_t* packed) const {
    if (IsColour()) {
        for (const uint32_t pixel : ReadColourRow(row).subspan(part.left, part.right - part.left)) {
            *packed++ = static_cast<uint8_t>(pixel >> 16);
            *packed++ = static_cast<uint8_t>(pixel >> 8);
            *packed++ = static_cast<uint8_t>(pixel);
        }
        return;
    }
    const std::span<const uint8_t> bits = ReadBlackAndWhiteRow(row);
    for (LONG x = part.left; x < part.right; ++x) {
        const LONG column = x - part.left;
        // The leftmost pixel is the highest bit, and 1 is white here but black in the file. With
        // part.left 3, x = 10 reads bit 5 of byte 1 and, if black, sets 0x01 in byte 0.
        const bool isWhite = bits[x / 8] >> (7 - x % 8) & 1;
        if (!isWhite) packed[column / 8] |= 0x80 >> column % 8;
    }
}

void TIFFSurface::Save(const DiskFile& file, const RECT& part, float pixelsPerCentimetre,
                       Compression compression) const {
    // Colour pictures take PackBits in place of RunLengths.
    if (IsColour() && compression == RunLengths) compression = PackBits;
    const int width = part.right - part.left, height = part.bottom - part.top;
    // One-bit rows are rounded up to whole bytes: 17 pixels take 3.
    const size_t rowSize = static_cast<size_t>(IsColour() ? width * 3 : (width + 7) / 8);
    // A colour row of 1000 pixels has 3000 bytes, so 13 rows fit. A row above the limit still gets
    // a strip of its own, and the inner maximum avoids dividing by 0.
    const size_t rowsInStrip = std::max(kBytesInStrip / std::max<size_t>(rowSize, 1), size_t{1});

    NewFile output(file.GetPathString());
    TiffHandle tiff = OpenForWriting(output);
    bool isWritten = tiff && SetFields(tiff.get(), width, height, IsColour(), pixelsPerCentimetre,
                                       compression, static_cast<uint32_t>(rowsInStrip));
    std::vector<uint8_t> strip(rowsInStrip * rowSize);
    uint32_t number = 0;
    for (int start = 0; isWritten && start < height; start += static_cast<int>(rowsInStrip)) {
        // The last strip may be shorter: 30 rows in strips of 13 are written as 13, 13 and 4.
        const int rows = std::min(static_cast<int>(rowsInStrip), height - start);
        // Clears the bits of the strip before, which PackRow would otherwise leave black.
        std::ranges::fill(strip, uint8_t{0});
        for (int row = 0; row < rows; ++row)
            PackRow(part.top + start + row, part, &strip[static_cast<size_t>(row) * rowSize]);
        const auto size = static_cast<tmsize_t>(static_cast<size_t>(rows) * rowSize);
        // Strips are numbered from 0 in the order of the rows; an error or a short write ends the
        // loop.
        isWritten = TIFFWriteEncodedStrip(tiff.get(), number++, strip.data(), size) == size;
    }
    isWritten = isWritten && TIFFFlush(tiff.get()); // closing tells nobody of a full disk
    // Closed before the file is put in place, so that the library is done with it.
    tiff.reset();
    if (!isWritten || !output.PutInPlace(true))
        throw GraphicsExportException(ResId(Texts::CannotWritePicture));
}
