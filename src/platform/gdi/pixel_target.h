#pragma once

#include "platform/gdi/drawing_target.h"
#include "platform/gdi/pixel_surface.h"

#include <vector>

namespace platform {

class ColourBlender;
struct Span;

// Draws on a part of a pixel surface, without smoothing except for text. Coordinates are units of
// the surface's scale.
class PixelTarget : public DrawingTarget {
public:
    // `origin` is where the context's (0, 0) lies on the surface, `visible` is in its coordinates.
    PixelTarget(PixelSurface& surface, POINT origin, const Region& visible);

    // A monochrome surface holds only black and white.
    void SetMonochrome(bool isMonochrome) { isMonochrome_ = isMonochrome; }
    void Move(POINT origin, const Region& visible);
    // 0xRRGGBB; all ones outside. Of a unit, the pixel in its middle.
    uint32_t GetPixel(POINT point) const { return PixelAt(point.x + 0.5, point.y + 0.5); }
    uint32_t PixelAt(double x, double y) const;
    const PixelSurface& Surface() const { return surface_; }
    PixelScale Scale() const { return surface_.Scale(); }
    POINT Origin() const { return origin_; }

    void SetClip(const Region* clip) override;
    RECT ClipBounds() const override;
    void FillRect(const RECT& rectangle, uint32_t colour, int mode) override;
    void FillPath(const Path& path, uint32_t colour, int mode) override;
    void StrokePath(const Path& path, const PenObject& pen, int mode) override;
    void DrawGlyphs(const GlyphRun& run, uint32_t colour) override;
    void DrawPicture(const PixelSurface& picture, const PicturePlacement& placement,
                     DWORD operation, uint32_t brushColour) override;
    _cairo* CreateCairo() override;
    void Finished(const RECT& touched) override;

private:
    struct Ink;

    void UpdateClip();
    _cairo* MakeCairo(); // clipped, in the surface's pixels
    void DrawOnSurface(const GlyphRun& run, POINT origin, uint32_t colour);
    Ink MakeInk(uint32_t colour, int mode) const;
    void FillOnSurface(const RECT& rectangle, const Ink& ink);
    void FillSpans(const std::vector<Span>& spans, const Ink& ink);
    void DrawOutline(const ScaledFont& font, const PlacedGlyph& placed, uint32_t colour);
    void RemoveShades(const RECT& box); // of a monochrome surface
    void DrawGlyph(const PlacedGlyph& placed, const RECT& clip, const ColourBlender& blender);

    PixelSurface& surface_;
    POINT origin_;
    Region visible_;
    Region callersClip_;
    bool hasCallersClip_ = false;
    bool isMonochrome_ = false;
    RECT clipInUnits_{}; // the bounds, from the surface's corner
    Region clip_;        // visible and inside the caller's clip, in the surface's pixels
    RECT clipBounds_{};
};

} // namespace platform
