#include "graphics/bitmap_file.h"

#include "core/files/file_operations.h"
#include "core/files/stream.h"
#include "core/logging/errors.h"
#include "graphics/gui_palette.h"
#include "graphics/measuring_context.h"
#include "platform/base.h"
#include "platform/gdi.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace {

constexpr int64_t kGreatestSide = 1 << 16;

// The packed rows that the header promises, in bytes; 0 for pictures that cannot be true.
int64_t PixelBytes(const BITMAPINFOHEADER& header) {
    const int64_t width = header.biWidth, height = std::llabs(header.biHeight);
    if (width <= 0 || height <= 0 || width > kGreatestSide || height > kGreatestSide) return 0;
    return (width * header.biBitCount + 31) / 32 * 4 * height;
}

// As many 4-byte colours as the header names; only pictures of up to 8 bits have a full table.
size_t ColourCount(const BITMAPINFOHEADER& header) {
    const size_t count =
        header.biClrUsed ? header.biClrUsed : size_t{1} << std::min<int>(header.biBitCount, 32);
    return (count * sizeof(RGBQUAD) & 0xFFFF) / sizeof(RGBQUAD);
}

constexpr DWORD kRuns8 = 1, kRuns4 = 2;       // kinds of compression
constexpr int64_t kGreatestPicture = 1 << 28; // bytes, of runs that take hardly any room

bool HasRuns(const BITMAPINFOHEADER& header) {
    return (header.biCompression == kRuns8 && header.biBitCount == 8) ||
           (header.biCompression == kRuns4 && header.biBitCount == 4);
}

// Pairs of a count and the colour of so many pixels; with two colours in turn when they have 4
// bits. Behind a 0 stand the ends of rows and of the picture, moves, and pixels as they are.
std::vector<BYTE> ExpandRuns(const BITMAPINFOHEADER& header, const std::vector<BYTE>& runs) {
    const bool isHalf = header.biBitCount == 4;
    const int64_t stride = PixelBytes(header) / std::max(std::abs(header.biHeight), 1);
    std::vector<BYTE> rows(static_cast<size_t>(PixelBytes(header)));
    int64_t x = 0, y = 0;
    const auto put = [&](const BYTE* colours, int count, bool isRun) {
        for (int i = 0; i < count; ++i, ++x) {
            const BYTE pair = colours[isRun ? 0 : isHalf ? i / 2 : i];
            const BYTE colour = !isHalf ? pair : i % 2 ? pair & 15 : pair >> 4;
            if (x >= header.biWidth || (y + 1) * stride > std::ssize(rows)) continue;
            BYTE& place = rows[static_cast<size_t>(y * stride + (isHalf ? x / 2 : x))];
            place |= static_cast<BYTE>(isHalf && x % 2 == 0 ? colour << 4 : colour);
        }
    };
    enum { EndOfRow, EndOfPicture, Move };
    for (size_t i = 0; i + 1 < runs.size();) {
        const int count = runs[i], code = runs[i + 1];
        if (count > 0) put(&runs[i + 1], count, true);
        i += 2;
        if (count > 0) continue;
        if (code == EndOfPicture) break;
        if (code == EndOfRow) {
            x = 0;
            ++y;
            continue;
        }
        const size_t bytes = code == Move ? 2 : static_cast<size_t>(isHalf ? (code + 1) / 2 : code);
        if (i + bytes > runs.size()) break;
        if (code == Move) {
            x += runs[i];
            y += runs[i + 1];
        } else {
            put(&runs[i], code, false);
        }
        i += (bytes + 1) / 2 * 2;
    }
    return rows;
}

// Headers and pixels of a file, read one after the other. Each step tells whether the next may go
// on.
class BitmapReader {
public:
    explicit BitmapReader(const String& path) : path_(path), file_(path, kOpenIn | kOpenBinary) {}

    bool ReadAll() { return ReadFileHeader() && ReadInfoHeader() && ReadColours() && ReadPixels(); }
    const BITMAPINFO& Info() const { return *reinterpret_cast<const BITMAPINFO*>(info_.data()); }
    const void* Pixels() const { return pixels_.data(); }

private:
    template <class Record>
    bool Read(Record* record, size_t bytes) {
        file_.Read(record, bytes);
        return file_.CountRead() == bytes;
    }

    bool ReadFileHeader() {
        size_ = file_.IsOpen() ? file_.Size() : -1;
        if (size_ < 0 || size_ > kGreatestFile) {
            LogErrorf(u"Could not read file %s", path_);
            return false;
        }
        if (!Read(&fileHeader_, sizeof fileHeader_)) {
            LogErrorf(u"Error reading file header for bitmap file %s", path_);
            return false;
        }
        if (fileHeader_.bfSize != size_)
            LogErrorf(u"USize of bitmap %s (%lu) reported incorrectly as %lu in file!\n", path_,
                      static_cast<unsigned long>(size_),
                      static_cast<unsigned long>(fileHeader_.bfSize));
        return true;
    }

    bool ReadInfoHeader() {
        if (Read(&header_, sizeof header_) && header_.biSize >= sizeof header_) return true;
        LogErrorf(u"Error reading info header for bitmap file %s", path_);
        return false;
    }

    bool ReadColours() {
        const size_t bytes = ColourCount(header_) * sizeof(RGBQUAD);
        file_.Seek(static_cast<int64_t>(sizeof fileHeader_) + header_.biSize); // some are longer
        header_.biSize = sizeof header_;
        // Room for a whole table: shorter ones are filled up with black.
        info_.resize((sizeof header_ + 256 * sizeof(RGBQUAD) + bytes) / sizeof(uint64_t) + 1);
        auto* info = reinterpret_cast<BITMAPINFO*>(info_.data());
        info->bmiHeader = header_;
        if (HasRuns(header_)) info->bmiHeader.biCompression = BI_RGB; // once they are read
        if (bytes == 0 || Read(info->bmiColors, bytes)) return true;
        LogErrorf(u"GuiColor table not read in bitmap file %s", path_);
        return false;
    }

    bool ReadPixels() {
        const bool hasRuns = HasRuns(header_);
        const int64_t whole = PixelBytes(header_);
        const int64_t length = size_ - fileHeader_.bfOffBits;
        const int64_t promised = hasRuns ? length : whole; // runs tell themselves where they end
        const bool isSensible = whole > 0 && (!hasRuns || whole <= kGreatestPicture);
        if (isSensible && promised > 0 && length >= promised) {
            pixels_.resize(static_cast<size_t>(promised));
            file_.Seek(fileHeader_.bfOffBits);
            if (file_.IsGood() && Read(pixels_.data(), pixels_.size())) {
                if (hasRuns) pixels_ = ExpandRuns(header_, pixels_);
                return true;
            }
        }
        LogErrorf(u"Not enough bits read from bitmap file %s", path_);
        return false;
    }

    const String path_;
    Stream file_;
    int64_t size_ = 0;
    BITMAPFILEHEADER fileHeader_{};
    BITMAPINFOHEADER header_{};
    std::vector<uint64_t> info_; // header and colours, aligned
    std::vector<BYTE> pixels_;
};

} // namespace

HBITMAP ReadBitmapFile(const String& path, GuiPalette& palette) {
    SetLastError(0); // what went wrong before is not about the file
    BitmapReader reader(path);
    if (!reader.ReadAll()) return nullptr;
    int count = 0;
    palette = GuiPalette::Owning(CreateDIBPalette(reader.Info(), count));
    const MeasuringContext screen(nullptr);
    const HBITMAP bitmap = CreateDIBitmap(screen.GetDC(), &reader.Info().bmiHeader, CBM_INIT,
                                          reader.Pixels(), &reader.Info(), DIB_RGB_COLORS);
    if (!bitmap)
        LogErrorf(u"CreateDIBitmap failed for bitmap file %s; last error = %d", path,
                  static_cast<int>(GetLastError()));
    return bitmap;
}
