#pragma once

#include "dialogs/styles/line_sample_combo_box.h"

// The strokes that a line can have: LineType without None. Slurs have the first three alone.
class LineTypeComboBox : public LineSampleComboBox {
public:
    LineTypeComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id, Music& music,
                     bool isForSlurs);

private:
    void DrawSample(MusicPainter& painter, int row, PagePoint left, PagePoint right) override;
};
