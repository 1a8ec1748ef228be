#pragma once

#include "graphics/bitmap_capture_surface.h"

// A picture that becomes a TIFF file.
class TIFFSurface : public BitmapCaptureSurface {
public:
    enum Compression : uint16_t { Uncompressed = 1, RunLengths = 2, PackBits = 32773 };

    TIFFSurface(int width, int height, bool isColour)
        : BitmapCaptureSurface(width, height, isColour) {}

    // Writes a part of the picture. Until it is whole, the file that was there stays; throws when
    // it can't be written. Run lengths are for black and white alone.
    void Save(const DiskFile& file, const RECT& part, float pixelsPerCentimetre,
              Compression compression) const;
    void Save(const DiskFile& file, float pixelsPerCentimetre, Compression compression) const {
        Save(file, {0, 0, GetWidth(), GetHeight()}, pixelsPerCentimetre, compression);
    }

private:
    void PackRow(int row, const RECT& part, uint8_t* packed) const;
};
