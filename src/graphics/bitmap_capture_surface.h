#pragma once

#include "core/files/disk_file.h"
#include "graphics/memory_surface.h"

#include <vector>

// A picture in memory whose pixels can be read, row by row: pictures of pages are too large for a
// second copy.
class BitmapCaptureSurface : public MemorySurface {
public:
    // Throws when there is no memory for it.
    BitmapCaptureSurface(int width, int height, bool isColour);

    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }
    bool IsColour() const { return isColour_; }

    // From the top down: 0x00RRGGBB for each pixel of a coloured picture, else a bit, the highest
    // first, which is 1 for white. Valid until the next call.
    std::span<const uint32_t> ReadColourRow(int row) const;
    std::span<const uint8_t> ReadBlackAndWhiteRow(int row) const;

    // Writes a BMP file. Until it is whole, the one that was there stays; throws when it can't be
    // written.
    void SaveAsBitmap(const DiskFile& file, int pixelsPerMetre) const;

    // What isn't white, and a pixel around it. The whole of a white picture.
    RECT FindContentBounds() const;

private:
    void ReadRow(int row, int bitsPerPixel, void* pixels) const;
    RECT FindInkInRow(int row) const; // left and right; empty without ink

    int width_;
    int height_;
    bool isColour_;
    mutable std::vector<uint32_t> row_;
};
