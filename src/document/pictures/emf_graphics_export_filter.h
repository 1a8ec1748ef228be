/*
 * Declares the filter that writes a page, or some systems, as an enhanced metafile.
 */
#pragma once

#include "document/pictures/graphics_export_filter.h"

class EMFGraphicsExportFilter : public GraphicsExportFilter {
public:
    String GetExtension() const override;
    String GetFileType() const override;
    void Export(const PictureRequest& request) const override;
};
