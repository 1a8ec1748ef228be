#pragma once

#include "graphics/memory_surface.h"
#include "view/geometry/score_rect.h"

class DrawnRegionList;
class MusicPainter;
class Page;

// A page as it was drawn at one size: the whole of it, or around what a view shows of a large one.
// Views copy it to the screen as long as the page does not change.
class PagePicture {
public:
    // The area is in the page's own coordinates.
    PagePicture(const ScoreRect& area, float zoom);

    bool Shows(const ScoreRect& area, float zoom) const;
    const ScoreRect& GetArea() const { return area_; }
    const MemorySurface& GetSurface() const { return surface_; }
    int GetWidth() const; // pixels
    int GetHeight() const;
    bool IsUsable() const { return surface_.GetDC() != nullptr; } // false: no memory for it

    // The paper is drawn already.
    MemorySurface& GetPaper() { return surface_; }
    void DrawPage(const Page& page, MusicPainter& painter, DrawnRegionList& regions);

private:
    ScoreRect area_;
    float zoom_;
    MemorySurface surface_;
};

// What a picture covers of a page, when the view needs a part of it.
ScoreRect ChoosePictureArea(const ScoreRect& page, const ScoreRect& needed, float zoom);
