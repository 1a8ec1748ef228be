#include "dialogs/style_list_control.h"

#include "platform/controls.h"
#include "platform/window.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"

namespace {

constexpr Colour kFocusedColour = 0xE01C1C;
constexpr Colour kSelectedColour = 0x808080;
constexpr int kSpace = 32;
constexpr int kColumnMargin = 4; // pixels

} // namespace

StyleListControl::StyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                                   Music& music, int scale)
    : ListViewControl(dialog, callback, id), pictures_(music, scale) {
    const int width = GetWidth() - GetSystemMetrics(SM_CXVSCROLL) - kColumnMargin;
    SetColumns({{width, String(), ListViewColumn::kLeft}});
}

void StyleListControl::OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                                  UINT_PTR) {
    if (row < 0) return;
    const Colour marked = HasFocus() ? kFocusedColour : kSelectedColour;
    pictures_.DrawRow(surface, place, state & ODS_SELECTED ? marked : kNoColour,
                      [&](MusicPainter& painter, int width, int height) {
                          DrawEntry(painter, row, width, height);
                      });
}

void StyleListControl::DrawStave(MusicPainter& painter, int left, int right, int lowestLine) {
    const PenStyle* const pen =
        painter.GetMusic()->GetHouseStyle().PenStyles().Find(StyleIds::PenStave);
    for (int line = 0; line < 5; ++line) {
        const int y = lowestLine + line * kSpace;
        painter.DrawStyledLine({}, pen, {left, y}, {right, y});
    }
}
