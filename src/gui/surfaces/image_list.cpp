#include "gui/surfaces/image_list.h"

#include "graphics/gui_bitmap.h"
#include "platform/common_controls.h"
#include "platform/window.h"

ImageList::ImageList(int width, int height)
    : list_(ImageList_Create(width, height, ILC_COLOR24 | ILC_MASK, 0, 1)) {}

ImageList::~ImageList() {
    if (list_) ImageList_Destroy(list_);
}

int ImageList::AddMasked(const GuiBitmap& bitmap, GuiColor transparent) {
    if (ImageList_AddMasked(list_, bitmap.GetHandle(), ToColorRef(transparent)) >= 0) ++count_;
    return count_;
}

bool ImageList::Draw(const Surface& surface, int index, int x, int y) const {
    return ImageList_Draw(list_, index, surface.GetDC(), x, y, ILD_TRANSPARENT) > 0;
}

void ImageList::DrawBlended(const Surface& surface, int index, int x, int y) const {
    ImageList_DrawEx(list_, index, surface.GetDC(), x, y, 0, 0, CLR_NONE,
                     GetSysColor(COLOR_BTNFACE), ILD_TRANSPARENT | ILD_BLEND25);
}

void ImageList::SetBackgroundColour(GuiColor colour) {
    ImageList_SetBkColor(list_, ToColorRef(colour));
}

int ImageList::GetImageWidth() const {
    int width = 0, height = 0;
    GetImageSize(width, height);
    return width;
}

int ImageList::GetImageHeight() const {
    int width = 0, height = 0;
    GetImageSize(width, height);
    return height;
}

void ImageList::GetImageSize(int& width, int& height) const {
    ImageList_GetIconSize(list_, &width, &height);
}
