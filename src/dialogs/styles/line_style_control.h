#pragma once

#include "dialogs/controls/preview_painter.h"
#include "gui/controls/owner_draw_control.h"

class LineStyle;

// A picture of a line style: a line on one system, and its continuation on the next.
class LineStyleControl : public OwnerDrawControl {
public:
    LineStyleControl(EventWindow* dialog, int id, Music& music, LineStyle& style);

    void OnPaint(WindowPaintSurface& surface) override;

private:
    void Draw(int width, int height);

    LineStyle& style_;
    PreviewPainter painter_;
};
