/*
 * Fills a combo box with the names of arrow heads and draws each as a sample line. The row alone
 * decides the head, and `end_` decides at which side of the sample it stands.
 */
#include "dialogs/styles/arrow_type_combo_box.h"

#include "core/resources/res_id.h"
#include "texts/signs.h"

namespace {

constexpr int kPenWidth = 10;
constexpr int kScale = 10;
// Must keep the order of MusicPainter::ArrowHead, because DrawSample casts the row plus 1: row 0
// is head 1, row 4 is head 5.
constexpr int kNames[] = {Texts::FilledNotchedArrow, Texts::OpenNotchedArrow, Texts::FilledArrow,
                          Texts::OpenArrow, Texts::LineArrow};

} // namespace

ArrowTypeComboBox::ArrowTypeComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id,
                                     Music& music, End end)
    : LineSampleComboBox(dialog, callback, id, music, kPenWidth, kScale), end_(end) {
    for (const int name : kNames)
        AddString(ResId(name).GetString());
    SetToolTip(false); // the name of the head that is chosen
}

void ArrowTypeComboBox::DrawSample(MusicPainter& painter, int row, PagePoint left,
                                   PagePoint right) {
    PagePoint tip = end_ == End::End ? right : left;
    const PagePoint start = end_ == End::End ? left : right;
    painter.DrawArrowHead({}, &GetPen(), static_cast<MusicPainter::ArrowHead>(row + 1), tip, start);
    painter.DrawStyledLine({}, &GetPen(), start, tip);
}
