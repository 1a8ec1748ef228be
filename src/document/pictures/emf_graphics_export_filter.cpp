/*
 * Draws a page into an enhanced metafile. GetSize finds the size of the picture in millimetres,
 * the metafile tells its pixels per millimetre, and the two together give DrawPage its size in
 * device pixels.
 */
#include "document/pictures/emf_graphics_export_filter.h"

#include "core/resources/res_id.h"
#include "core/text/text.h"
#include "document/pictures/page_drawing.h"
#include "document/score.h"
#include "graphics/enhanced_metafile.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "texts/pictures.h"

namespace {

// A scale is told in pixels of common screens, 96 to the inch.
EnhancedMetafile::Size GetSize(const PictureRequest& request, const PageDrawing& drawing) {
    constexpr int byScale = 0;
    constexpr float pixelsPerMm = 96 / 25.4f;
    const MusicOptions& rules = request.score.GetMusic().GetEngravingRules();
    // Without a usable scale the picture is as large as the paper.
    if (request.options.sizeMode != byScale || !(request.options.scale > 0))
        return {rules.GetPageWmm(request.part), rules.GetPageHmm(request.part)};
    // Millimetres for one page unit. At scale 1 a unit is a quarter of a pixel, so a page 3000
    // units wide has 750 pixels, or about 198 mm.
    const float unit = request.options.scale / 4 / pixelsPerMm;
    return {static_cast<float>(drawing.GetPageWidth()) * unit,
            static_cast<float>(drawing.GetPageHeight()) * unit};
}

} // namespace

String EMFGraphicsExportFilter::GetExtension() const {
    return ResId(Texts::EMFExtension).GetString();
}

String EMFGraphicsExportFilter::GetFileType() const {
    return ResId(Texts::EMFFileCode).GetString();
}

void EMFGraphicsExportFilter::Export(const PictureRequest& request) const {
    const SaveGraphicsOptions& options = request.options;
    const PageDrawing drawing(request);
    // Throws for a page that is too large before the metafile is made for the file.
    drawing.RequireSize(options.scale);
    const EnhancedMetafile::Size size = GetSize(request, drawing);
    EnhancedMetafile metafile(request.file, options.isCropped ? nullptr : &size,
                              options.drawsLinesAsRectangles);
    if (options.isSmoothed) metafile.SetOptions(Surface::DrawsSmoothedText);
    const float pixelsPerMm = metafile.GetPixelsPerMm();
    // A cropped picture gets no paper, since the white would cover the whole page and not just the
    // music.
    drawing.DrawPage(metafile, size.width * pixelsPerMm, size.height * pixelsPerMm,
                     options.isCropped ? PageDrawing::Paper::None : PageDrawing::Paper::White);
    metafile.Finish();
}
