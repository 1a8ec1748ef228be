#include "gui/controls/image_list_control.h"

#include "gui/surfaces/image_list.h"
#include "gui/surfaces/window_paint_surface.h"

ImageListControl::ImageListControl(EventWindow* parent, const ImageList* list, int id, int x, int y,
                                   int width, int height)
    : CustomControl(parent, String(), id, x, y, width, height), list_(list) {}

void ImageListControl::SetImage(int index, bool redraw) {
    index_ = index;
    if (redraw) Invalidate();
}

void ImageListControl::OnPaint(WindowPaintSurface& surface) {
    ImageReference{list_, index_}.Draw(surface);
}
