#pragma once

#include "graphics/memory_surface.h"
#include "platform/types.h"
#include "view/geometry/score_rect.h"

class DrawnRegionList;
class MusicPainter;
class Page;

// A page as it was drawn at one size, or a part of it. Views copy it to the screen as long as the
// page does not change.
class PagePicture {
public:
    // The sheet begins at 0, 0, its lower left corner, and the part is in the same coordinates. It
    // looks exactly as it does in a picture of the whole sheet.
    PagePicture(const ScoreRect& sheet, const ScoreRect& part, float zoom);
    PagePicture(const ScoreRect& sheet, float zoom) : PagePicture(sheet, sheet, zoom) {}

    bool Shows(const ScoreRect& area, float zoom) const;
    float GetZoom() const { return zoom_; }
    const MemorySurface& GetSurface() const { return surface_; }
    const RECT& GetPlace() const { return place_; } // on the sheet, in pixels from its upper left
    int GetWidth() const { return place_.right - place_.left; }
    int GetHeight() const { return place_.bottom - place_.top; }
    bool IsUsable() const { return surface_.GetDC() != nullptr; } // false: no memory for it

    // The paper is drawn already.
    MemorySurface& GetPaper() { return surface_; }
    void DrawPage(const Page& page, MusicPainter& painter, DrawnRegionList& regions);

private:
    ScoreRect part_;
    float zoom_;
    RECT place_;
    MemorySurface surface_;
};

// What a picture covers of a page that is scrolled, when the view needs a part of it.
ScoreRect ChoosePictureArea(const ScoreRect& page, const ScoreRect& needed, float zoom);
