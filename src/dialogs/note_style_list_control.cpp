/*
 * Draws one row for each note style: its number, then a stave line with its noteheads spread along
 * it. Rows carry no more than an index, and DrawEntry looks up the style in the house style each
 * time, so changed noteheads need a repaint but a changed number of styles needs Fill.
 */
#include "dialogs/note_style_list_control.h"

#include "graphics/gui_font.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"

namespace {

constexpr int kScale = 4;
constexpr int kSpace = 32;
constexpr int kNumberSize = 12 * kScale;

} // namespace

NoteStyleListControl::NoteStyleListControl(EventWindow* dialog, ListViewControlCallback* callback,
                                           int id, Music& music)
    : StyleListControl(dialog, callback, id, music, kScale) {
    Fill();
}

void NoteStyleListControl::Fill() {
    ClearItems();
    const int count = static_cast<int>(GetMusic().GetHouseStyle().NoteStyles().size());
    for (int i = 0; i < count; ++i)
        InsertItem(i, i);
}

void NoteStyleListControl::DrawEntry(MusicPainter& painter, int row, int width, int height) {
    const HouseStyle& house = GetMusic().GetHouseStyle();
    // Until Fill runs again the list can have rows for styles that are gone; they stay blank.
    if (row >= static_cast<int>(house.NoteStyles().size())) return;
    FontSpec spec;
    spec.faceName = u"Arial";
    spec.size = kNumberSize;
    const GuiFont font(spec);
    // The room is that of three digits whatever the number, so that the lines start at the same
    // place in every row.
    const int numberWidth = font.GetExtent(u"100").width;
    const int middle = height / 2;
    painter.DrawString({kSpace, middle - kNumberSize / 3}, String(row), font, 0);

    const int left = kSpace + numberWidth;
    const int right = width - numberWidth;
    painter.DrawStyledLine({}, house.PenStyles().Find(StyleIds::PenStave), {left, middle},
                           {right, middle});
    const NoteStyle& style = *house.NoteStyles()[static_cast<size_t>(row)];
    // With four slots, left 100 and right 932, the step is (932 - 100 - 64) / 4 = 192, and the
    // heads stand at 132, 324, 516 and 708. A slot without a notehead leaves its place empty.
    const int step = (right - left - 2 * kSpace) / NoteStyle::SlotCount;
    for (int slot = 0; slot < NoteStyle::SlotCount; ++slot)
        if (const Symbol* const head = style.GetNotehead(slot))
            painter.DrawSymbol({}, *head, {left + kSpace + slot * step, middle});
}
