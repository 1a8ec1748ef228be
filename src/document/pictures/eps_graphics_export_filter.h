#pragma once

#include "document/pictures/graphics_export_filter.h"

// Encapsulated PostScript, with a preview for programs that can't read it.
class EPSGraphicsExportFilter : public GraphicsExportFilter {
public:
    String GetExtension() const override;
    String GetFileType() const override;
    void Export(const PictureRequest& request) const override;
};
