/*
 * Makes one filter for each format and finds a format by asking the filters for their names. The
 * position in the list is the number of the format, so both functions depend on the same order.
 */
#include "core/text/text.h"
#include "document/pictures/bmp_graphics_export_filter.h"
#include "document/pictures/emf_graphics_export_filter.h"
#include "document/pictures/eps_graphics_export_filter.h"
#include "document/pictures/pict_graphics_export_filter.h"
#include "document/pictures/tiff_graphics_export_filter.h"

GraphicsExportFilterList MakeGraphicsExportFilters() {
    GraphicsExportFilterList filters;
    filters.push_back(std::make_unique<EPSGraphicsExportFilter>());
    filters.push_back(std::make_unique<BMPGraphicsExportFilter>());
    filters.push_back(std::make_unique<PICTGraphicsExportFilter>());
    filters.push_back(std::make_unique<EMFGraphicsExportFilter>());
    // This is number 4, the last. A further filter would get the number 5, which kNoGraphicsFormat
    // uses for no match.
    filters.push_back(std::make_unique<TIFFGraphicsExportFilter>());
    return filters;
}

int FindGraphicsFormat(const String& type) {
    const GraphicsExportFilterList filters = MakeGraphicsExportFilters();
    for (size_t i = 0; i < filters.size(); ++i)
        if (type.EqualsNoCase(filters[i]->GetFileType()) ||
            type.EqualsNoCase(filters[i]->GetExtension()))
            return static_cast<int>(i);
    return kNoGraphicsFormat;
}
