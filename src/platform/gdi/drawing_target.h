#pragma once

#include "platform/gdi/path.h"
#include "platform/gdi/region.h"

struct PenObject;
struct _cairo;

namespace platform {

class PixelSurface;
class ScaledFont;
struct Glyph;
struct ShapedText;
enum class FillRule;

struct PlacedGlyph {
    const Glyph* glyph;
    int x; // of the drawing point on the baseline
    int y;
};

// One line of text that is drawn in one go. `text` is what it says, for targets that keep it.
struct GlyphRun {
    ScaledFont* font;
    std::span<const PlacedGlyph> glyphs;
    const WCHAR* text;
    int length;
    const ShapedText* shaped; // tells what each glyph shows; null: one character after the other
    double spread;            // of shaped letters: 1 where they stand as their font has it
};

// Where a picture goes: source pixels stretched over a target box; a mirrored side swaps them.
struct PicturePlacement {
    RECT target;
    RECT source;
    bool mirrorX;
    bool mirrorY;
    bool smooth;
};

// What a device context draws on: pixels in memory, or the page of a printed document. Coordinates
// are the context's device pixels, colours are 0xRRGGBB.
class DrawingTarget {
public:
    virtual ~DrawingTarget() = default;

    // The region callers selected, or null for none.
    virtual void SetClip(const Region* clip) = 0;
    virtual RECT ClipBounds() const = 0;

    // `mode` is an R2_ value.
    virtual void FillRect(const RECT& rectangle, uint32_t colour, int mode) = 0;
    virtual void FillPath(const Path& path, uint32_t colour, int mode) = 0;
    virtual void StrokePath(const Path& path, const PenObject& pen, int mode) = 0;
    virtual void DrawGlyphs(const GlyphRun& run, uint32_t colour) = 0;
    virtual void DrawPicture(const PixelSurface& picture, const PicturePlacement& placement,
                             DWORD operation, uint32_t brushColour) = 0;

    // For smoothed drawing: clipped, whole coordinates in the middle of pixels. Call Finished with
    // what was touched; the caller gives the cairo context back with cairo_destroy.
    virtual _cairo* CreateCairo() = 0;
    virtual void Finished(const RECT& touched) = 0;
};

} // namespace platform
