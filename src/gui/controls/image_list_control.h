#pragma once

#include "gui/custom_control.h"

class ImageList;

// Shows one picture of a list, which stays the caller's.
class ImageListControl : public CustomControl {
public:
    ImageListControl(EventWindow* parent, const ImageList* list, int id, int x, int y, int width,
                     int height);

    void SetImage(int index, bool redraw = true);
    int GetImage() const { return index_; }
    void OnPaint(WindowPaintSurface& surface) override;

private:
    const ImageList* list_;
    int index_ = 0;
};
