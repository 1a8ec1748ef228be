#pragma once

#include "core/maths.h"
#include "graphics/gui_color.h"
#include "platform/types.h"

#include <memory>

class GraphicSurface;
class MusicPainter;
class PagePicture;
class ScoreView;
class WindowPaintSurface;
struct BarPlace;
struct Caret;
struct ScoreRect;
struct VisiblePage;

// Paints a view: the desk, the pages as they were drawn last, and on top of them what moves often:
// the caret, the playback line and what follows the mouse.
class ViewPainter {
public:
    explicit ViewPainter(ScoreView& view);
    ~ViewPainter();

    void Paint(WindowPaintSurface& window);

private:
    void DrawEverything(GraphicSurface& surface, const RECT& area);
    void FillDesk(GraphicSurface& surface, const RECT& area) const;
    bool DrawPage(GraphicSurface& surface, VisiblePage& page);
    bool RenewPicture(VisiblePage& page, const ScoreRect& needed);
    void DrawPaper(PagePicture& picture, const ScoreRect& sheet) const;
    void DrawOnTop(GraphicSurface& surface);
    void DrawCaret(const VisiblePage& page);
    Span GetCaretHeight(const Caret& caret, const BarPlace& place) const;
    void DrawPlaybackLine(const VisiblePage& page);
    void ReportTime(double milliseconds) const;

    ScoreView& view_;
    std::unique_ptr<MusicPainter> painter_;
};
