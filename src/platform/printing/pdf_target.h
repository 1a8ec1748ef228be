#pragma once

#include "platform/printing/pdf_batch.h"
#include "platform/printing/pdf_document.h"

namespace platform {

// A page of a PDF. Shapes and text stay what they are, with the fonts embedded. The page has the
// device's pixels, which are far smaller than anyone sees.
class PdfTarget : public DrawingTarget {
public:
    PdfTarget(PdfDocument& document, SIZE pixels, double pointsPerPixel);
    ~PdfTarget() override; // before the page is shown

    void SetClip(const Region* clip) override;
    RECT ClipBounds() const override;
    // What is already there cannot be read: every mode but R2_NOP paints plainly, and drawing by
    // exclusive or, which is meant to vanish again, draws nothing.
    void FillRect(const RECT& rectangle, uint32_t colour, int mode) override;
    void FillPath(const Path& path, uint32_t colour, int mode) override;
    void StrokePath(const Path& path, const PenObject& pen, int mode) override;
    void DrawGlyphs(const GlyphRun& run, uint32_t colour) override;
    void DrawPicture(const PixelSurface& picture, const PicturePlacement& placement,
                     DWORD operation, uint32_t brushColour) override;
    _cairo* CreateCairo() override;
    void Finished(const RECT&) override {}

private:
    PdfBatch& BatchOf(uint32_t colour);
    void DrawBatch();
    _cairo* MakeContext() const;

    PdfDocument& document_;
    SIZE pixels_;
    double pointsPerPixel_;
    bool hasClip_ = false;
    Region clip_;
    PdfBatch batch_;
    uint32_t batchColour_ = 0;
};

} // namespace platform
