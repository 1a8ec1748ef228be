/*
 * Draws the rows of a list of styles as small pieces of music, with the shortcut of each entry at
 * the right. OnDrawItem has the shortcut drawn first and hands the width that remains to
 * DrawEntry. Coordinates inside a row are multiplied by a scale, which is why sizes in pixels are
 * too.
 */
#include "dialogs/style_list_control.h"

#include "graphics/gui_font.h"
#include "gui/menus/shortcut_table.h"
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
constexpr int kKeySize = 12;     // pixels

} // namespace

StyleListControl::StyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                                   Music& music, int scale, const ShortcutTable* shortcuts)
    : ListViewControl(dialog, callback, id), pictures_(music, scale), scale_(scale),
      shortcuts_(shortcuts) {
    // Leaves room for a vertical scroll bar even when none is shown, so the single column needn't
    // change when one appears.
    const int width = GetWidth() - GetSystemMetrics(SM_CXVSCROLL) - kColumnMargin;
    SetColumns({{width, String(), ListViewColumn::kLeft}});
}

void StyleListControl::OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                                  UINT_PTR) {
    // There can be a call to draw without an item, which has no entry to look up.
    if (row < 0) return;
    const Colour marked = HasFocus() ? kFocusedColour : kSelectedColour;
    pictures_.DrawRow(surface, place, state & ODS_SELECTED ? marked : kNoColour,
                      [&](MusicPainter& painter, int width, int height) {
                          DrawEntry(painter, row, DrawShortcut(painter, row, width, height),
                                    height);
                      });
}

int StyleListControl::DrawShortcut(MusicPainter& painter, int row, int width, int height) const {
    KeyCode key;
    const int command = GetEntryCommand(row);
    // `key` is only read after FindKey has succeeded. Without a shortcut the entry gets the full
    // width.
    if (!shortcuts_ || command <= 0 || !shortcuts_->FindKey(command, key)) return width;
    FontSpec spec;
    spec.faceName = u"Arial";
    spec.size = kKeySize * scale_;
    const GuiFont font(spec);
    const String text = key.ToString();
    const int left = width - font.GetExtent(text).width;
    painter.DrawString({left, height / 2 - spec.size / 3}, text, font, 0);
    // The entry ends two pixels before the text: at scale 10, a width of 600 and a text of 150
    // give a left edge of 450 and a result of 430.
    return left - 2 * scale_;
}

void StyleListControl::DrawStave(MusicPainter& painter, int left, int right, int lowestLine) {
    const PenStyle* const pen =
        painter.GetMusic()->GetHouseStyle().PenStyles().Find(StyleIds::PenStave);
    for (int line = 0; line < 5; ++line) {
        // The five lines stand at 0, 32, 64, 96 and 128 above `lowestLine`.
        const int y = lowestLine + line * kSpace;
        painter.DrawStyledLine({}, pen, {left, y}, {right, y});
    }
}
