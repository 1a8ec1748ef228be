#pragma once

#include "graphics/gui_color.h"
#include "platform/types.h"

#include <memory>

class GraphicSurface;
class MusicPainter;
class PagePicture;
class ScoreView;
class WindowPaintSurface;
struct ScoreRect;
struct VisiblePage;

// Paints a view: the desk, the pages as they were drawn last, and on top of them what moves often:
// the caret, the playback line and what follows the mouse.
class ViewPainter {
public:
    explicit ViewPainter(ScoreView& view);
    ~ViewPainter();

    MusicPainter& GetMusicPainter() const { return *painter_; }
    void Paint(WindowPaintSurface& window);

private:
    void DrawEverything(GraphicSurface& surface, const RECT& area);
    void FillDesk(GraphicSurface& surface, const RECT& area) const;
    bool DrawPage(GraphicSurface& surface, VisiblePage& page);
    bool RenewPicture(VisiblePage& page, const ScoreRect& needed);
    void DrawPaper(PagePicture& picture) const;
    void DrawOnTop(GraphicSurface& surface);
    void DrawCaret(const VisiblePage& page);
    void DrawPlaybackLine(const VisiblePage& page);

    ScoreView& view_;
    std::unique_ptr<MusicPainter> painter_;
};
