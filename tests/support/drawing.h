/*
 * Sets a painter up to draw music into memory and detaches it again at the end of a scope.
 */
#pragma once

#include "graphics/memory_surface.h"
#include "score/painting/drawn_region.h"
#include "score/painting/music_painter.h"

// While it lasts, what is drawn leaves its places in the list.
class Drawing {
public:
    // The painter keeps pointers to the music and the regions, so both must outlive this object.
    // With 2 units to a pixel the view covers 2000 by 800 units.
    Drawing(MusicPainter& painter, Music& music, DrawnRegionList& regions, int unitsPerPixel = 1)
        : painter_(painter) {
        painter.SetSurface(&surface_);
        painter.AttachMusic(&music);
        painter.SetViewport(kWidth, kHeight, kWidth * unitsPerPixel, kHeight * unitsPerPixel);
        painter.SetRegionList(&regions);
    }
    ~Drawing() {
        // The surface is a member and dies with this object, so the painter must let go of it
        // first.
        painter_.SetRegionList(nullptr);
        painter_.SetSurface(nullptr);
    }
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

private:
    static constexpr int kWidth = 1000;
    static constexpr int kHeight = 400;

    MusicPainter& painter_;
    MemorySurface surface_{kWidth, kHeight};
};
