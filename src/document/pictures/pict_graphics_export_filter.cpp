#include "document/pictures/pict_graphics_export_filter.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "core/text.h"
#include "graphics/graphics_export_exception.h"

String PICTGraphicsExportFilter::GetExtension() const {
    return ResId(6026_text).GetString();
}

String PICTGraphicsExportFilter::GetFileType() const {
    return ResId(6028_text).GetString();
}

void PICTGraphicsExportFilter::Export(const PictureRequest&) const {
    throw GraphicsExportException(ResId(4149_text));
}
