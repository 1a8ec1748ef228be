#pragma once

#include "core/containers/value_array.h"
#include "graphics/gui_color.h"
#include "graphics/surface.h"

#include <memory>
#include <vector>

class BitmapData;
class ResId;
struct BITMAPINFOHEADER;

// A picture, or none. Copies share one record, which owns what the platform needs to draw it. A
// picture made from colours also has a faded and a tinted look.
class GuiBitmap {
public:
    GuiBitmap();                        // none
    explicit GuiBitmap(HBITMAP bitmap); // stays the caller's
    // Rows from the top down. The array stays the caller's and has to outlive the picture.
    GuiBitmap(const TVArray<GuiColor>& colours, int width);
    GuiBitmap(const Surface& surface, int width, int height); // to draw on
    explicit GuiBitmap(const String& path);
    explicit GuiBitmap(const ResId& resource);
    ~GuiBitmap();
    GuiBitmap(const GuiBitmap& other);
    GuiBitmap(GuiBitmap&& other) noexcept;
    GuiBitmap& operator=(const GuiBitmap& other);
    GuiBitmap& operator=(GuiBitmap&& other) noexcept;

    HBITMAP GetHandle() const; // null when loading failed
    void GetSize(int& width, int& height) const;
    // A context with that look of the picture selected, made once.
    HDC GetMemoryDC(const Surface& surface, BitmapLook look = BitmapLook::Picture) const;
    // The pixels for a printer: 24 bits each, the bottom row first. Empty when there are none.
    std::vector<BYTE> GetBits(const Surface& surface, BitmapLook look,
                              BITMAPINFOHEADER& header) const;
    const GuiPalette& GetPalette() const;
    const TVArray<GuiColor>* GetColours() const; // null unless made from colours

    // Writes a BMP file; throws when it cannot.
    void SaveAs(const Surface& surface, const String& path) const;

private:
    std::shared_ptr<BitmapData> data_;
};

// The program's own picture of that number, shared by all who show it.
const GuiBitmap& GetCachedBitmap(const ResId& resource);
