/*
 * Draws the rows of a combo box as pictures of music. OnDrawItem takes care of the background and
 * the frame and has the painter prepare a surface, on which the derived class draws its entry
 * through DrawEntry. Pictures appear only between SetMusic and ForgetMusic.
 */
#include "dialogs/controls/music_combo_box.h"

#include "graphics/graphic_surface.h"
#include "gui/screen.h"
#include "platform/controls.h"
#include "platform/window.h"
#include "score/housestyle/symbol.h"

namespace {

constexpr int kScale = 4; // 1/32 spaces a pixel
constexpr Colour kSelectedColour = 0xE01C1C;

} // namespace

void MusicComboBox::SetMusic(Music& music) {
    pictures_ = std::make_unique<MusicPicturePainter>(music, kScale);
}

void MusicComboBox::ForgetMusic() {
    pictures_.reset();
}

void MusicComboBox::OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                               UINT_PTR) {
    // Without a painter GetMusic would follow a null pointer, so such a row gets its background
    // only. The same goes for a row outside the list, as when the box is empty.
    if (!pictures_ || row < 0 || row >= GetCount())
        return surface.FillRect(
            place, GetSystemColour(state & ODS_DISABLED ? COLOR_BTNFACE : COLOR_WINDOW));
    const bool isSelected = state & ODS_SELECTED;
    pictures_->DrawRow(surface, place, isSelected ? kSelectedColour : kNoColour,
                       [&](MusicPainter& painter, int width, int height) {
                           DrawEntry(painter, row, width, height);
                       });
    // The frame is drawn after the picture, which covers the whole row and would hide it.
    const RECT frame{place.left + GetFrameLeft(), place.top, place.right - kMargin, place.bottom};
    if (isSelected) surface.DrawRectangle(frame, MakePen(kSelectedColour));
}

void MusicComboBox::DrawCentred(MusicPainter& painter, const Symbol* symbol, int x, int y) {
    if (!symbol) return;
    const SymbolExtents& extents = symbol->GetExtents({});
    // The middle of the extents is moved to x: a symbol from -4 to 20 that is to stand at 100 is
    // drawn at 92. The height is taken as given.
    painter.DrawSymbol({}, *symbol, {x - (extents.left + extents.right) / 2, y});
}
