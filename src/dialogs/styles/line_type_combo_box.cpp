/*
 * Fills a combo box with numbered rows and draws each as a sample stroke, taken from kSamples by
 * its row.
 */
#include "dialogs/styles/line_type_combo_box.h"

namespace {

constexpr int kPenWidth = 8;
constexpr int kScale = 8;
constexpr int kGap = 32;
constexpr int kDash = 80;
constexpr int kSlurTypes = 3;

struct Sample {
    int gap;
    int dash;
    int symbol; // the line is a row of it
};
// The position is the row: row 2 has gaps of 32 and dashes of 80, row 3 repeats symbol 34.
constexpr Sample kSamples[] = {{0, 0, 0},  {kGap, 0, 0}, {kGap, kDash, 0}, {0, 0, 34},
                               {0, 0, 35}, {0, 0, 190},  {0, 0, 191}};

} // namespace

LineTypeComboBox::LineTypeComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id,
                                   Music& music, bool isForSlurs)
    : LineSampleComboBox(dialog, callback, id, music, kPenWidth, kScale) {
    // Slurs get rows 0 to 2, which are all pen strokes; other lines get all seven.
    const int count = isForSlurs ? kSlurTypes : static_cast<int>(std::size(kSamples));
    for (int row = 0; row < count; ++row)
        AddString(String(row + 1));
}

void LineTypeComboBox::DrawSample(MusicPainter& painter, int row, PagePoint left, PagePoint right) {
    const Sample& sample = kSamples[row];
    if (sample.symbol)
        painter.DrawSymbolAlongLine({}, sample.symbol, left, right, 1);
    else
        painter.DrawStyledLine({}, &GetPen(), left, right,
                               {.gap = sample.gap, .dash = sample.dash});
}
