#pragma once

#include "dialogs/controls/preview_painter.h"
#include "gui/controls/gui_combo_box.h"
#include "score/housestyle/pen_style.h"

// A list that drops down with short lines, drawn in the colours of texts in lists. The dialog's
// template has it "drawn".
class LineSampleComboBox : public GuiComboBox {
public:
    // `scale`: how many units a pixel has, in which the pen is measured too.
    LineSampleComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id, Music& music,
                       int penWidth, int scale);

    void OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                    UINT_PTR data) override;

protected:
    // The origin is in the middle of the left edge.
    virtual void DrawSample(MusicPainter& painter, int row, PagePoint left, PagePoint right) = 0;
    const PenStyle& GetPen() const { return pen_; }

private:
    PenStyle pen_;
    const int scale_;
    PreviewPainter painter_;
};
