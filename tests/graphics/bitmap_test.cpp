/*
 * Makes pictures from colours, from drawing and from BMP files built byte by byte, and reads
 * single pixels back to see whether they survived. The helpers write the files into a home folder;
 * GuiBitmap or ReadBitmapFile then loads them, and a PixelPicture takes the result so that it can
 * be looked at. Damaged files must give no bitmap. The last test counts the living GDI objects
 * around many short-lived surfaces.
 */
#include "core/files/stream.h"
#include "core/text/text.h"
#include "graphics/bitmap_file.h"
#include "graphics/display_surface.h"
#include "graphics/gui_palette.h"
#include "graphics/pixels.h"
#include "platform/gdi/object.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>

namespace {

// The folder is created on demand, so a test can write at once. Files of the same name are shared
// between runs and are overwritten.
String InHome(const char* name) {
    const char* home = std::getenv("VELLOMAR_HOME");
    const std::string folder = home ? home : "/tmp/vellomar-test-home";
    std::filesystem::create_directories(folder);
    return String((folder + "/" + name).c_str());
}

// A BMP file of 2 x 2 pixels with 24 bits: red and green above blue and white.
std::vector<BYTE> SmallBitmap() {
    // The headers take 14 and 40 bytes, so the pixels begin at 54, and with 16 bytes of them the
    // file has 70.
    BITMAPFILEHEADER file{0x4D42, 70, 0, 0, 54};
    BITMAPINFOHEADER info{40, 2, 2, 1, 24, 0, 16, 0, 0, 0, 0};
    // Rows run from the bottom up, and a pixel is blue, green, red. Two pixels are 6 bytes, filled
    // up with two zeros because a row must be a multiple of 4.
    const BYTE rows[] = {255, 0, 0, 255, 255, 255, 0, 0, 0, 0, 255, 0, 255, 0, 0, 0};
    std::vector<BYTE> bytes;
    const auto add = [&bytes](const void* part, size_t size) {
        bytes.insert(bytes.end(), static_cast<const BYTE*>(part),
                     static_cast<const BYTE*>(part) + size);
    };
    add(&file, sizeof file);
    add(&info, sizeof info);
    add(rows, sizeof rows);
    return bytes;
}

void WriteFile(const String& path, const std::vector<BYTE>& bytes) {
    Stream(path, kOpenOut | kOpenTruncate | kOpenBinary).Write(bytes.data(), bytes.size());
}

} // namespace

TEST(GuiBitmap, ShowsAPictureMadeFromColoursInThreeLooks) {
    const GuiColor six[] = {0x000000, 0xFF0000, 0xFFFFFF, 0x00FF00, 0x0000FF, 0x123456};
    const TVArray<GuiColor> colours(six, 6);
    // Six colours in rows of three give a height of 2.
    const GuiBitmap bitmap(colours, 3);
    int width = 0, height = 0;
    bitmap.GetSize(width, height);
    EXPECT_EQ(width, 3);
    EXPECT_EQ(height, 2);

    PixelPicture picture(3, 2);
    // What black turns into, indexed by the look, so the entries must stand in the order of the
    // enumeration. White stays white in each of the three.
    const GuiColor black[] = {0x000000, 0xCCCCCC, 0x0000B3};
    for (const BitmapLook look : {BitmapLook::Picture, BitmapLook::Faded, BitmapLook::Tinted}) {
        picture.StretchBitmap(bitmap, 0, 0, 3, 2, look);
        EXPECT_EQ(picture.At(0, 0), black[static_cast<int>(look)]);
        EXPECT_EQ(picture.At(2, 0), GuiColors::White);
    }
    picture.StretchBitmap(bitmap, 0, 0, 3, 2, BitmapLook::Picture);
    EXPECT_EQ(picture.At(2, 1), 0x123456u);
}

TEST(GuiBitmap, SavedPicturesReadTheSame) {
    PixelPicture picture(5, 3);
    // The right and lower edges are not filled, so this is the single pixel (1, 0). Lying off the
    // middle, it would show a picture that came back mirrored or upside down, and its three
    // unequal parts would show swapped colours.
    picture.FillRect(RECT{1, 0, 2, 1}, 0x204060);
    const String path = InHome("saved.bmp");
    picture.GetBitmap().SaveAs(picture, path);
    const GuiBitmap read(path);
    PixelPicture copy(5, 3);
    copy.DrawBitmap(read, 0, 0, 0, 0, 5, 3);
    EXPECT_EQ(copy.Pixels(), picture.Pixels());
}

// The table of colours stands behind a header of a later kind.
TEST(BitmapFile, ReadsRunsOfPixels) {
    constexpr DWORD headerSize = 124, runs = 1, colours = 2;
    // A pair is a count and a colour, and 0, 0 ends the row. In the upper row 0, 3 announces three
    // single pixels, 0 1 0, followed by a zero to make their number even; 0, 1 ends the picture.
    const BYTE rows[] = {3, 1, 0, 0,              // the lower row: three of colour 1
                         0, 3, 0, 1, 0, 0, 0, 1}; // the upper one, pixel by pixel
    // The pixels begin at 14 + 124 + 2 * 4 = 146.
    const DWORD offset = sizeof(BITMAPFILEHEADER) + headerSize + colours * sizeof(RGBQUAD);
    const BITMAPFILEHEADER file{0x4D42, offset + sizeof rows, 0, 0, offset};
    const BITMAPINFOHEADER info{headerSize, 3, 2, 1, 8, runs, sizeof rows, 0, 0, colours, 0};
    const RGBQUAD table[colours] = {{0, 0, 255, 0}, {255, 0, 0, 0}}; // red, blue
    std::vector<BYTE> bytes(offset + sizeof rows);
    std::memcpy(bytes.data(), &file, sizeof file);
    // Just the first 40 bytes of the header are filled in; the other 84 stay zero from the vector.
    // The table must go behind all 124, as the size in the header says.
    std::memcpy(bytes.data() + sizeof file, &info, sizeof info);
    std::memcpy(bytes.data() + sizeof file + headerSize, table, sizeof table);
    std::memcpy(bytes.data() + offset, rows, sizeof rows);
    const String path = InHome("runs.bmp");
    constexpr GuiColor red = 0xFF0000, blue = 0x0000FF;
    // From the top row down, although the file has the lower row first.
    const GuiColor expected[] = {red, blue, red, blue, blue, blue};
    for (const DWORD size : {DWORD{sizeof rows}, DWORD{0}}) { // some programs leave it out
        std::memcpy(bytes.data() + sizeof file + offsetof(BITMAPINFOHEADER, biSizeImage), &size,
                    sizeof size);
        WriteFile(path, bytes);
        PixelPicture picture(3, 2);
        picture.DrawBitmap(GuiBitmap(path), 0, 0, 0, 0, 3, 2);
        for (int i = 0; i < 6; ++i)
            EXPECT_EQ(picture.At(i % 3, i / 3), expected[i]) << i;
    }
}

TEST(BitmapFile, RefusesWhatIsNotAllThere) {
    const std::vector<BYTE> good = SmallBitmap();
    // Works on a copy, so the cases don't add up. Offset 2 is the file size, 10 the start of the
    // pixels, 18 the width and 22 the height.
    const auto changed = [&good](size_t offset, std::vector<BYTE> bytes) {
        std::vector<BYTE> file = good;
        std::copy(bytes.begin(), bytes.end(), file.begin() + static_cast<ptrdiff_t>(offset));
        return file;
    };
    // The missing byte is just filling at the end of the last row, but the file is refused all the
    // same.
    const std::vector<BYTE> cut(good.begin(), good.end() - 1);
    const struct {
        const char* what;
        std::vector<BYTE> file;
        bool isReadable;
    } cases[] = {
        {"good", good, true},
        {"wrong size in the header", changed(2, {99, 99}), true},
        {"cut short", cut, false},
        {"taller than its pixels", changed(22, {0xFF, 0xFF, 0}), false},
        {"far too wide", changed(18, {0xFF, 0xFF, 0xFF, 0x7F}), false},
        {"pixels behind the end", changed(10, {0xFF, 0xFF, 0xFF, 0xFF}), false},
        {"no headers", {1, 2, 3}, false},
    };
    for (const auto& c : cases) {
        const String path = InHome("damaged.bmp");
        WriteFile(path, c.file);
        // A new palette for each file, so a refused one leaves nothing for the next.
        GuiPalette palette;
        const HBITMAP bitmap = ReadBitmapFile(path, palette);
        EXPECT_EQ(bitmap != nullptr, c.isReadable) << c.what;
        DeleteObject(bitmap);
    }
}

TEST(MemorySurface, LeavesNothingBehind) {
    { const PixelPicture warmUp(4, 4); }
    const int before = platform::GdiObject::LiveCount();
    for (int i = 0; i < 10000; ++i) {
        MemorySurface surface(8, 8);
        surface.DrawLine(MakePen(static_cast<GuiColor>(i)), 0, 0, 8, 8);
        surface.FillRect(RECT{0, 0, 4, 4}, static_cast<GuiColor>(i));
    }
    EXPECT_EQ(platform::GdiObject::LiveCount(), before);

    const DisplaySurface display;
    // On a surface made with false, a light colour comes out as pure white.
    MemorySurface black(display, 4, 4, false);
    black.FillRect(RECT{0, 0, 4, 4}, 0xE0E0FF);
    EXPECT_EQ(GetPixel(black.GetDC(), 1, 1), 0xFFFFFFu);
}
