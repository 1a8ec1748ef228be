#pragma once

#include "dialogs/styles/line_sample_combo_box.h"

// The heads that an arrow can have. The first entry is type 1.
class ArrowTypeComboBox : public LineSampleComboBox {
public:
    enum class End : bool { Start, End }; // of the line: which way the arrow points

    ArrowTypeComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id, Music& music,
                      End end);

private:
    void DrawSample(MusicPainter& painter, int row, PagePoint left, PagePoint right) override;

    const End end_;
};
