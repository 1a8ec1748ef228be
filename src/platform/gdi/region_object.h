/*
 * Makes a pixel region a GDI object that holds its pixels by value.
 */
#pragma once

#include "platform/gdi/object.h"
#include "platform/gdi/region.h"

struct RegionObject : platform::GdiObject {
    explicit RegionObject(platform::Region pixels)
        : GdiObject(OBJ_REGION), pixels(std::move(pixels)) {}

    platform::Region pixels;
};
