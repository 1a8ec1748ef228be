#pragma once

#include "document/pictures/graphics_export_filter.h"

// Only systems that this editor doesn't run on can write PICT files: exporting always fails.
class PICTGraphicsExportFilter : public GraphicsExportFilter {
public:
    String GetExtension() const override;
    String GetFileType() const override;
    void Export(const PictureRequest& request) const override;
};
