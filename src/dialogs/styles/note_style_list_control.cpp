/*
 * Lists the noteheads of a score, one row for each, where the row is also the number of the style.
 * Fill makes the rows only; the label and the heads are read from the house style whenever a row
 * is drawn.
 */
#include "dialogs/styles/note_style_list_control.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"

namespace {

constexpr int kScale = 4;
constexpr int kNumberX = 32;
constexpr int kNumberWidth = 24 * kScale;

} // namespace

NoteStyleListControl::NoteStyleListControl(EventWindow* dialog, ListViewControlCallback* callback,
                                           int id, Music& music)
    : StyleListControl(dialog, callback, id, music, kScale) {
    Fill();
}

// Needed after a style is added or deleted, since the number of rows is taken here and not
// followed.
void NoteStyleListControl::Fill() {
    ClearItems();
    const int count = static_cast<int>(GetMusic().GetHouseStyle().NoteStyles().size());
    for (int row = 0; row < count; ++row)
        InsertItem(row, row);
}

void NoteStyleListControl::DrawLabel(MusicPainter& painter, int row, int, int height) const {
    MusicPicturePainter::DrawNumber(painter, row, kNumberX, height / 2);
}

void NoteStyleListControl::DrawEntry(MusicPainter& painter, int row, int width, int height) {
    const HouseStyle& house = GetMusic().GetHouseStyle();
    const NoteStyle& style = house.GetNoteStyle(row);
    const int middle = height / 2;
    painter.DrawStyledLine({}, house.PenStyles().Find(StyleIds::PenStave),
                           {kNumberWidth + kNumberX, middle}, {width - kNumberWidth, middle});
    // Room for the number is left at both ends. A width of 1088 gives (1088 - 192 - 96) / 4 = 200,
    // so the heads stand at 160, 360, 560 and 760 on a line from 128 to 992. A slot without a head
    // leaves its gap.
    const int step = (width - 2 * kNumberWidth - 3 * kNumberX) / NoteStyle::SlotCount;
    for (int slot = 0; slot < NoteStyle::SlotCount; ++slot)
        if (const Symbol* const head = style.GetNotehead(slot))
            painter.DrawSymbol({}, *head, {kNumberWidth + 2 * kNumberX + slot * step, middle});
}
