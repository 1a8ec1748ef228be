#pragma once

#include "document/pictures/graphics_export_filter.h"

// Draws what a request asks for, on a surface of any kind. Lengths are those of the page: 128 make
// a stave's height, and y grows upwards.
class PageDrawing {
public:
    // The pixels that show a part of the page.
    struct Area {
        int width = 0;
        int height = 0;
        int originX = 0; // its lower left corner, on the page
        int originY = 0;
    };

    // Light colours would vanish from pictures without greys.
    enum class Ink { AsChosen, Black };

    explicit PageDrawing(const PictureRequest& request, Ink ink = Ink::AsChosen);

    int GetPageWidth() const;
    int GetPageHeight() const;
    float GetUnitsPerMm() const;
    // Throws for pages that become larger than any picture can be.
    void RequireSize(float scale) const;
    // The page, its music with a margin, or the rectangle, as the options have it. A unit has a
    // quarter of the scale in pixels.
    Area FindArea(float scale) const;
    Area GetWholePage(float scale) const;

    // Fills the surface with white paper first.
    void DrawArea(Surface& surface, const Area& area, float scale) const;
    // The whole page, on as many device units.
    enum class Paper { White, None };
    void DrawPage(Surface& surface, float width, float height, Paper paper) const;

private:
    Area GetRectangleArea(float scale) const;
    Area GetCroppedArea(float scale) const;
    void Draw(MusicPainter& painter) const;
    void MaskOutsideRectangle(MusicPainter& painter) const;
    uint32_t GetPainterFlags() const;

    const PictureRequest& request_;
    const Ink ink_;
};
