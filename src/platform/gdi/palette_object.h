#pragma once

#include "platform/gdi/object.h"

#include <vector>

// Kept for callers that carry a picture's colours along; no device needs one.
struct PaletteObject : platform::GdiObject {
    explicit PaletteObject(std::vector<PALETTEENTRY> entries)
        : GdiObject(OBJ_PAL), entries(std::move(entries)) {}

    std::vector<PALETTEENTRY> entries;
};
