#pragma once

#include "core/files/disk_file.h"
#include "graphics/graphic_surface.h"

// Drawing that becomes a metafile, which other programs can take apart again.
class EnhancedMetafile : public GraphicSurface {
public:
    struct Size { // in millimetres
        float width = 0;
        float height = 0;
    };

    // Without a size, the picture is as large as what is drawn.
    EnhancedMetafile(const DiskFile& file, const Size* size, bool drawsLinesAsRectangles);
    ~EnhancedMetafile() override; // drops what isn't finished

    float GetPixelsPerMm() const { return static_cast<float>(GetResolution().cx) / 25.4f; }

    // Writes the file. Until then the one that was there stays; throws when it can't be written.
    void Finish();

    // Smoothed shapes would be pixels.
    void Control(int, void*) override {}
};
