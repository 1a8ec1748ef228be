#pragma once

#include "platform/gdi/object.h"
#include "platform/gdi/path.h"
#include "platform/gdi/region.h"
#include "platform/gdiplus.h"

#include <string>

// What the handles of smoothed drawing point to.

struct GpGraphics {
    HDC dc;
    GpSmoothingMode smoothing = SmoothingModeNone;
    GpTextRenderingHint textHint = TextRenderingHintSystemDefault;
    GpMatrix world;
    bool hasClip = false;
    platform::Region clip; // device pixels
};

struct GpPath {
    platform::Path path;
};

struct GpPen {
    ARGB colour;
    float width;
};

struct GpBrush {
    ARGB colour;
};

struct GpFontFamily {
    std::u16string name;
};

struct GpFont {
    std::u16string familyName;
    float size; // of the em, pixels
    int style;
};

struct GpStringFormat {
    int flags;
};
