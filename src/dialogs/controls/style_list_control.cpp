/*
 * Draws list rows as small pictures of music, with the shortcut key of an entry at the right. For
 * a row, OnDrawItem has the picture painter set up the drawing, then calls DrawLabel for the key
 * and DrawEntry, which derived classes supply, for the picture. Key sizes are pixels multiplied by
 * scale_, since the painter works in score units.
 */
#include "dialogs/controls/style_list_control.h"

#include "graphics/graphic_surface.h"
#include "graphics/gui_font.h"
#include "gui/menus/shortcut_table.h"
#include "platform/controls.h"
#include "platform/window.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/staves/stave_units.h"

namespace {

constexpr Colour kFocusedColour = 0xE01C1C;
constexpr Colour kSelectedColour = 0x808080; // while something else has the focus
constexpr int kColumnMargin = 4;             // pixels
constexpr int kKeySize = 12;                 // pixels

} // namespace

StyleListControl::StyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                                   Music& music, int scale, const ShortcutTable* shortcuts)
    : ListViewControl(dialog, callback, id), pictures_(music, scale), scale_(scale),
      shortcuts_(shortcuts) {
    // The one column leaves room for a vertical scroll bar from the start, so its appearance hides
    // no part of a picture.
    const int width = GetWidth() - GetSystemMetrics(SM_CXVSCROLL) - kColumnMargin;
    SetColumns({{width, String(), ListViewColumn::kLeft}});
}

void StyleListControl::OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                                  UINT_PTR) {
    // Windows asks for item -1 when an empty list has the focus.
    if (row < 0) return;
    const Colour marked = HasFocus() ? kFocusedColour : kSelectedColour;
    const bool isSelected = state & ODS_SELECTED;
    pictures_.DrawRow(surface, place, isSelected ? marked : kNoColour,
                      [&](MusicPainter& painter, int width, int height) {
                          // The key of a selected row keeps the focus colour; only the entry and
                          // the frame turn grey when the focus is elsewhere.
                          if (isSelected) painter.ForceColour(kFocusedColour);
                          DrawLabel(painter, row, width, height);
                          if (isSelected) painter.ForceColour(marked);
                          // The entry gets a smaller width, so that a picture laid out within it
                          // stays clear of the key.
                          DrawEntry(painter, row, width - GetKeyRoom(row), height);
                      });
    if (isSelected) surface.DrawRectangle(place, MakePen(marked));
}

String StyleListControl::GetKeyText(int row) const {
    KeyCode key;
    // Without a table the command is 0, and the test below then stops before it uses the null
    // pointer.
    const int command = shortcuts_ ? GetEntryCommand(row) : 0;
    return command > 0 && shortcuts_->FindKey(command, key) ? key.ToString() : String();
}

GuiFont StyleListControl::GetKeyFont() const {
    FontSpec spec;
    spec.faceName = u"Arial";
    spec.size = kKeySize * scale_;
    return GuiFont(spec);
}

int StyleListControl::MeasureKey(int row) const {
    const String text = GetKeyText(row);
    // Two pixels are added as a gap between picture and key.
    return text.IsEmpty() ? 0 : GetKeyFont().GetExtent(text).width + 2 * scale_;
}

void StyleListControl::DrawLabel(MusicPainter& painter, int row, int width, int height) const {
    const String text = GetKeyText(row);
    if (text.IsEmpty()) return;
    const GuiFont font = GetKeyFont();
    // With y upwards, this sets the text a third of its size below the middle: at scale 4 and a
    // height of 80, 40 - 16 = 24.
    const int bottom = height / 2 - kKeySize * scale_ / 3;
    painter.DrawString({width - font.GetExtent(text).width, bottom}, text, font, 0);
}

void StyleListControl::DrawStave(MusicPainter& painter, int left, int right, int lowestLine) {
    // Taken from the music being painted, so the lines follow its house style.
    const PenStyle* const pen =
        painter.GetMusic()->GetHouseStyle().PenStyles().Find(StyleIds::PenStave);
    for (int line = 0; line < 5; ++line) {
        const int y = lowestLine + line * kSpace;
        painter.DrawStyledLine({}, pen, {left, y}, {right, y});
    }
}
