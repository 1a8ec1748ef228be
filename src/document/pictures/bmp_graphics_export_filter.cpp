/*
 * Draws the requested part of a page on a bitmap and saves it with its resolution. The scale is
 * settled first, because the area, the drawing and the resolution all depend on it.
 */
#include "document/pictures/bmp_graphics_export_filter.h"

#include "core/resources/res_id.h"
#include "core/text/text.h"
#include "document/pictures/page_drawing.h"
#include "document/save_graphics_options.h"
#include "graphics/bitmap_capture_surface.h"
#include "graphics/display_surface.h"
#include "texts/pictures.h"

String BMPGraphicsExportFilter::GetExtension() const {
    return ResId(Texts::BMPExtension).GetString();
}

String BMPGraphicsExportFilter::GetFileType() const {
    return ResId(Texts::BMPFileCode).GetString();
}

void BMPGraphicsExportFilter::Export(const PictureRequest& request) const {
    constexpr int byScale = 0, likeScreen = 4;
    const SaveGraphicsOptions& options = request.options;
    const PageDrawing drawing(request, options.isBlackAndWhite ? PageDrawing::Ink::Black
                                                               : PageDrawing::Ink::AsChosen);
    float scale = options.sizeMode == byScale ? options.scale : 1;
    // Chosen so that a millimetre of the page gets as many pixels as on the screen: with 4 pixels
    // and 16 units to the millimetre the scale is 4 * 4 / 16 = 1.
    if (options.sizeMode == likeScreen)
        scale = static_cast<float>(DisplaySurface().GetPixelsPerMm()) * 4 / drawing.GetUnitsPerMm();
    if (!(scale > 0)) scale = 1;
    const PageDrawing::Area area = drawing.FindArea(scale);
    BitmapCaptureSurface picture(area.width, area.height, !options.isBlackAndWhite);
    drawing.DrawArea(picture, area, scale);
    // The resolution is in pixels per metre: scale 1 and 16 units per mm give 4000.
    picture.SaveAsBitmap(request.file,
                         static_cast<int>(scale / 4 * drawing.GetUnitsPerMm() * 1000));
}
