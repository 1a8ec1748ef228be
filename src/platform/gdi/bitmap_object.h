#pragma once

#include "platform/gdi/dib.h"
#include "platform/gdi/object.h"
#include "platform/gdi/pixel_surface.h"

struct BitmapObject : platform::GdiObject {
    BitmapObject(SIZE units, platform::PixelScale scale, bool isMonochrome);
    explicit BitmapObject(platform::PixelSurface picture);
    // Its pixels are also the caller's, packed as the header says.
    explicit BitmapObject(const BITMAPINFOHEADER& header);

    // One black pixel that every new memory context starts with, and that callers select back.
    static BitmapObject& Initial();

    void* SharedBits() const { return sharedBits_.get(); }
    // Around each use of `pixels`, for the callers who share them.
    void TakeSharedBits();
    void GiveSharedBits();

    platform::PixelSurface pixels;
    bool isMonochrome = false;
    int bitsPerPixel = 32;

private:
    std::unique_ptr<BYTE[]> sharedBits_;
    platform::DibFormat sharedFormat_{BITMAPINFOHEADER{}};
};
