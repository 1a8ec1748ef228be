/*
 * Gives PICT its place among the formats, with an extension and a file code. Export throws without
 * looking at the request, so no file is touched.
 */
#include "document/pictures/pict_graphics_export_filter.h"

#include "core/resources/res_id.h"
#include "core/text/text.h"
#include "graphics/graphics_export_exception.h"
#include "texts/pictures.h"

String PICTGraphicsExportFilter::GetExtension() const {
    return ResId(Texts::PICTExtension).GetString();
}

String PICTGraphicsExportFilter::GetFileType() const {
    return ResId(Texts::PICTFileCode).GetString();
}

void PICTGraphicsExportFilter::Export(const PictureRequest&) const {
    throw GraphicsExportException(ResId(Texts::CannotWritePicture));
}
