#pragma once

#include "core/containers/value_array.h"
#include "graphics/gui_color.h"

#include <cstdint>
#include <optional>

class DiskFile;

struct TiffPicture {
    TVArray<GuiColor> pixels; // rows from the top down
    uint32_t width = 0;
    // Pixels per millimetre; -1: the file doesn't tell.
    float xDensity = -1;
    float yDensity = -1;
};

// The first picture of the file, on white paper; none when it cannot be read whole.
std::optional<TiffPicture> ReadTiffFile(const DiskFile& file);
