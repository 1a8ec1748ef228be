/*
 * Gives out pictures that share a BitmapData record: copying one copies a pointer, and all copies
 * see the same bitmap. The constructors fill the record from a handle, colours, a size, a file or
 * a resource, setting ownsBitmaps where they make the bitmap themselves. Size, drawing, pixels and
 * saving are passed on to the record.
 */
#include "graphics/gui_bitmap.h"

#include "core/containers/hash_table.h"
#include "graphics/bitmap_data.h"
#include "graphics/bitmap_file.h"
#include "graphics/window_exception.h"
#include "platform/gdi.h"

GuiBitmap::GuiBitmap() : data_(std::make_shared<BitmapData>()) {}

GuiBitmap::GuiBitmap(HBITMAP bitmap) : GuiBitmap() {
    data_->looks[0].bitmap = bitmap;
}

GuiBitmap::GuiBitmap(const TVArray<GuiColor>& colours, int width) : GuiBitmap() {
    data_->colours = &colours;
    data_->width = width;
}

GuiBitmap::GuiBitmap(const Surface& surface, int width, int height) : GuiBitmap() {
    data_->ownsBitmaps = true;
    // The bitmap takes the colour format of the surface, so copying between the two needs no
    // conversion.
    data_->looks[0].bitmap = CreateCompatibleBitmap(surface.GetDC(), width, height);
}

GuiBitmap::GuiBitmap(const String& path) : GuiBitmap() {
    data_->ownsBitmaps = true;
    data_->looks[0].bitmap = ReadBitmapFile(path, data_->palette);
    if (!data_->looks[0].bitmap) ReportWindowFailure(String(u"Could not load bitmap ") + path);
}

GuiBitmap::GuiBitmap(const ResId& resource) : GuiBitmap() {
    data_->ownsBitmaps = true;
    data_->isFromResource = true;
    data_->resource = resource;
    data_->Load();
}

GuiBitmap::~GuiBitmap() = default;
GuiBitmap::GuiBitmap(const GuiBitmap& other) = default;
// Swapping with a fresh record leaves the other picture an empty one. data_ is thus never null,
// and the methods below use it without a test.
GuiBitmap::GuiBitmap(GuiBitmap&& other) noexcept : GuiBitmap() {
    data_.swap(other.data_);
}
GuiBitmap& GuiBitmap::operator=(const GuiBitmap& other) = default;
GuiBitmap& GuiBitmap::operator=(GuiBitmap&& other) noexcept {
    // The records change places, so the old one lives on in the other picture until that is
    // destroyed or assigned.
    data_.swap(other.data_);
    return *this;
}

HBITMAP GuiBitmap::GetHandle() const {
    return data_->looks[0].bitmap;
}

void GuiBitmap::GetSize(int& width, int& height) const {
    data_->GetSize(width, height);
}

HDC GuiBitmap::GetMemoryDC(const Surface& surface, BitmapLook look) const {
    return data_->GetMemoryDC(surface, look);
}

std::vector<BYTE> GuiBitmap::GetBits(const Surface& surface, BitmapLook look,
                                     BITMAPINFOHEADER& header) const {
    return data_->GetBits(surface, look, header);
}

const GuiPalette& GuiBitmap::GetPalette() const {
    return data_->palette;
}

const TVArray<GuiColor>* GuiBitmap::GetColours() const {
    return data_->colours;
}

void GuiBitmap::SaveAs(const Surface& surface, const String& path) const {
    data_->SaveAs(surface, path);
}

const GuiBitmap& GetCachedBitmap(const ResId& resource) {
    // Never destroyed: controls draw with them until the process ends.
    static auto& bitmaps = *new TVHashTable<int, GuiBitmap>;
    // The number alone is the key: the first request loads the picture, later ones find it.
    if (!bitmaps.Contains(resource.Number())) bitmaps.Set(resource.Number(), GuiBitmap(resource));
    return *bitmaps.Find(resource.Number());
}
