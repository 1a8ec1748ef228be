#pragma once

#include "core/containers/value_array.h"
#include "core/resources/res_id.h"
#include "graphics/gui_color.h"
#include "graphics/gui_palette.h"
#include "graphics/surface.h"

#include <vector>

struct BITMAPINFOHEADER;

// What all copies of a GuiBitmap share: the platform's bitmaps of one picture, and where they come
// from.
class BitmapData {
public:
    BitmapData() = default;
    ~BitmapData();
    BitmapData(const BitmapData&) = delete;
    BitmapData& operator=(const BitmapData&) = delete;

    void Load(); // the picture of `resource`
    void GetSize(int& width, int& height);
    HDC GetMemoryDC(const Surface& surface, BitmapLook look);
    std::vector<BYTE> GetBits(const Surface& surface, BitmapLook look, BITMAPINFOHEADER& header);
    void SaveAs(const Surface& surface, const String& path);

    struct Look {
        HBITMAP bitmap = nullptr;
        HDC dc = nullptr; // once it is needed
    };

    bool ownsBitmaps = false;
    GuiPalette palette;
    bool isFromResource = false;
    ResId resource;
    const TVArray<GuiColor>* colours = nullptr;
    int width = -1; // not known yet
    int height = 0;
    Look looks[3];

private:
    void Unload(Look& look, bool deletesBitmap);
    HBITMAP MakeLook(HDC dc, BitmapLook look);
};

// A picture of the resource library, or else of the program itself. Null when there is none.
HBITMAP LoadBitmapResource(const ResId& id, GuiPalette& palette);
