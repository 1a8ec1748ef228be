/*
 * Draws each row of a combo box as a sample line. OnDrawItem fills the background, lets the
 * derived class add its line through DrawSample, and copies the finished picture to the list. One
 * painter serves all rows and is lent a surface for a single drawing at a time.
 */
#include "dialogs/styles/line_sample_combo_box.h"

#include "graphics/memory_surface.h"
#include "gui/screen.h"
#include "platform/controls.h"
#include "platform/window.h"

LineSampleComboBox::LineSampleComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id,
                                       Music& music, int penWidth, int scale)
    : GuiComboBox(dialog, callback, id),
      pen_(StyleId(), u"Arrow"_s, static_cast<int16_t>(penWidth)), scale_(scale), painter_(music) {}

// Made ready in memory, so that it does not flicker.
void LineSampleComboBox::OnDrawItem(int row, GraphicSurface& surface, const RECT& place, UINT state,
                                    UINT_PTR) {
    const int width = place.right - place.left, height = place.bottom - place.top;
    if (width <= 0 || height <= 0) return;
    const bool isSelected = state & ODS_SELECTED;
    MemorySurface picture(surface, width, height);
    picture.FillRect(RECT{0, 0, width, height},
                     GetSystemColour(isSelected             ? COLOR_HIGHLIGHT
                                     : state & ODS_DISABLED ? COLOR_BTNFACE
                                                            : COLOR_WINDOW));
    // Windows passes -1 when there is no item to draw; the background alone is painted then.
    if (row >= 0) {
        painter_.SetSurface(&picture);
        // With a scale of 4, a row of 100 by 16 pixels measures 400 by 64 units. The origin lies
        // at height 32, and with a margin of 60 the line runs from 60 to 340.
        painter_.SetViewport(width, height, width * scale_, height * scale_);
        painter_.SetOrigin(0, height * scale_ / 2);
        painter_.ForceColour(GetSystemColour(isSelected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
        const int margin = width * scale_ * 15 / 100;
        DrawSample(painter_, row, {margin, 0}, {width * scale_ - margin, 0});
        painter_.ClearForcedColour();
        // The picture is local to this call, so the painter must not keep a pointer to it.
        painter_.SetSurface(nullptr);
    }
    surface.CopyFrom(place, picture, POINT{0, 0});
}
