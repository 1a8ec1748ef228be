#include "dialogs/style_list_control.h"

#include "graphics/memory_surface.h"
#include "platform/controls.h"
#include "platform/messages.h"
#include "platform/window.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/music.h"
#include "score/painting/music_painter.h"

namespace {

constexpr Colour kFocusedColour = 0xE01C1C;
constexpr Colour kSelectedColour = 0x808080;
constexpr uint32_t kPainting =
    PaintsSelection | PaintsThinLinesGrey | PaintsHiddenObjects | PaintsSystemMarks;
constexpr int kSpace = 32;
constexpr int kColumnMargin = 4; // pixels

} // namespace

StyleListControl::StyleListControl(EventWindow* dialog, ListViewControlCallback* callback, int id,
                                   Music& music, int scale)
    : ListViewControl(dialog, callback, id), music_(&music), scale_(scale),
      painter_(std::make_unique<MusicPainter>(PartSelection(), kPainting)) {
    const int width = GetWidth() - GetSystemMetrics(SM_CXVSCROLL) - kColumnMargin;
    SetColumns({{width, String(), ListViewColumn::kLeft}});
    painter_->AttachMusic(music_);
}

StyleListControl::~StyleListControl() {
    painter_->AttachMusic(nullptr);
}

void StyleListControl::SetMusic(Music& music) {
    music_ = &music;
    painter_->AttachMusic(music_);
}

// Made ready in memory, so that it does not flicker.
void StyleListControl::OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                                  UINT_PTR) {
    const int width = place.right - place.left, height = place.bottom - place.top;
    if (row < 0 || width <= 0 || height <= 0) return;
    const bool isSelected = state & ODS_SELECTED;
    const Colour marked = HasFocus() ? kFocusedColour : kSelectedColour;
    MemorySurface picture(surface, width, height);
    picture.FillRect(RECT{0, 0, width, height}, GuiColors::White);

    painter_->SetSurface(&picture);
    painter_->SetViewport(width, height, width * scale_, height * scale_);
    painter_->SetOrigin(0, 0);
    if (isSelected) painter_->ForceColour(marked);
    DrawEntry(*painter_, row, (width - 2) * scale_, height * scale_);
    painter_->ClearForcedColour();
    painter_->ClearYOrigin();
    painter_->SetSurface(nullptr);

    surface.CopyFrom(place, picture, POINT{0, 0});
    if (isSelected) surface.DrawRectangle(place, MakePen(marked, 1));
}

void StyleListControl::DrawStave(MusicPainter& painter, int left, int right, int lowestLine) {
    const PenStyle* const pen =
        painter.GetMusic()->GetHouseStyle().PenStyles().Find(StyleIds::PenStave);
    for (int line = 0; line < 5; ++line) {
        const int y = lowestLine + line * kSpace;
        painter.DrawStyledLine({}, pen, {left, y}, {right, y});
    }
}
