/*
 * Draws the requested part of a page on a TIFF surface and saves it with its resolution and the
 * chosen compression. One scale serves for the area, the drawing and the resolution, so that they
 * agree.
 */
#include "document/pictures/tiff_graphics_export_filter.h"

#include "core/resources/res_id.h"
#include "core/text/text.h"
#include "document/pictures/page_drawing.h"
#include "document/save_graphics_options.h"
#include "graphics/tiff_surface.h"
#include "texts/pictures.h"

namespace {

// 0 is uncompressed and 2 is run lengths; 1 and whatever else comes give PackBits.
TIFFSurface::Compression ToCompression(int choice) {
    if (choice == 0) return TIFFSurface::Uncompressed;
    return choice == 2 ? TIFFSurface::RunLengths : TIFFSurface::PackBits;
}

} // namespace

String TIFFGraphicsExportFilter::GetExtension() const {
    return ResId(Texts::TIFFExtension).GetString();
}

String TIFFGraphicsExportFilter::GetFileType() const {
    return ResId(Texts::TIFFFileCode).GetString();
}

void TIFFGraphicsExportFilter::Export(const PictureRequest& request) const {
    const SaveGraphicsOptions& options = request.options;
    const PageDrawing drawing(request, options.isBlackAndWhite ? PageDrawing::Ink::Black
                                                               : PageDrawing::Ink::AsChosen);
    // Zero or less counts as 1, because DrawArea divides by the scale.
    const float scale = options.scale > 0 ? options.scale : 1;
    const PageDrawing::Area area = drawing.FindArea(scale);
    TIFFSurface picture(area.width, area.height, !options.isBlackAndWhite);
    drawing.DrawArea(picture, area, scale);
    // In pixels per centimetre: scale 1 and 16 units per mm give 40.
    picture.Save(request.file, scale / 4 * drawing.GetUnitsPerMm() * 10,
                 ToCompression(options.tiffCompression));
}
