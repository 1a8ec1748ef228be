/*
 * Reads the first picture of a TIFF file through libtiff and lays it over white paper.
 * ReadTiffFile checks the size before it allocates, lets the library decode everything to RGBA,
 * then converts each pixel and reads the densities. If opening, decoding or allocating fails, the
 * caller gets no picture rather than a part of one.
 */
#include "graphics/tiff_file.h"

#include "core/files/disk_file.h"
#include "core/files/file_operations.h"

#include <tiffio.h>
#include <unistd.h>

#include <algorithm>
#include <memory>
#include <new>
#include <vector>

namespace {

// Keeps the count within an int, which the pixel array is indexed with, and the decoding buffer
// within 400 MB.
constexpr uint64_t kMostPixels = 100'000'000;

struct TiffCloser {
    void operator()(TIFF* tiff) const { TIFFClose(tiff); }
};
using TiffHandle = std::unique_ptr<TIFF, TiffCloser>;

TiffHandle Open(const DiskFile& file) {
    // It would write to the terminal.
    TIFFSetErrorHandler(nullptr);
    TIFFSetWarningHandler(nullptr);
    const int descriptor = OpenFileToRead(file.GetPathString());
    TiffHandle tiff(descriptor < 0 ? nullptr : TIFFFdOpen(descriptor, "picture", "r"));
    // The library takes over the descriptor only when opening succeeds; otherwise it has to be
    // closed here.
    if (!tiff && descriptor >= 0) close(descriptor);
    return tiff;
}

// Colours come multiplied by how much they cover.
GuiColor OnWhite(uint32_t pixel) {
    // The uncovered share is added as white: red 128 with alpha 128 gives 255, green 0 gives 127.
    // The limit of 255 keeps a part from spilling into its neighbour.
    const uint32_t paper = 255 - TIFFGetA(pixel);
    const auto part = [&](uint32_t colour) { return std::min<uint32_t>(colour + paper, 255); };
    return part(TIFFGetR(pixel)) << 16 | part(TIFFGetG(pixel)) << 8 | part(TIFFGetB(pixel));
}

float ReadDensity(TIFF* tiff, uint32_t tag) {
    constexpr float inchesPerMM = 0.03937008f;
    constexpr float centimetresPerMM = 0.1f;
    float density = 0;
    // Written as a negation so that NaN is turned away too.
    if (!TIFFGetField(tiff, tag, &density) || !(density > 0)) return -1;
    uint16_t unit = RESUNIT_INCH; // also when the file has no unit
    TIFFGetField(tiff, TIFFTAG_RESOLUTIONUNIT, &unit);
    // 300 per inch become about 11.8 per millimetre.
    return density * (unit == RESUNIT_CENTIMETER ? centimetresPerMM : inchesPerMM);
}

} // namespace

std::optional<TiffPicture> ReadTiffFile(const DiskFile& file) {
    const TiffHandle tiff = Open(file);
    uint32_t width = 0;
    uint32_t height = 0;
    if (!tiff || !TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width) ||
        !TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height))
        return std::nullopt;
    // Widened first: 65536 x 65536 would wrap to 0 in 32 bits and hide the real size.
    const uint64_t count = uint64_t{width} * height;
    if (count == 0 || count > kMostPixels) return std::nullopt;

    try {
        std::vector<uint32_t> pixels(count);
        // The last argument stops at the first decoding error, so a damaged file fails here.
        if (!TIFFReadRGBAImageOriented(tiff.get(), width, height, pixels.data(),
                                       ORIENTATION_TOPLEFT, true))
            return std::nullopt;
        TiffPicture picture;
        picture.pixels = TVArray<GuiColor>(static_cast<int>(count));
        for (size_t i = 0; i < pixels.size(); ++i)
            picture.pixels[static_cast<int>(i)] = OnWhite(pixels[i]);
        picture.width = width;
        picture.xDensity = ReadDensity(tiff.get(), TIFFTAG_XRESOLUTION);
        picture.yDensity = ReadDensity(tiff.get(), TIFFTAG_YRESOLUTION);
        return picture;
    } catch (const std::bad_alloc&) {
        return std::nullopt;
    }
}
