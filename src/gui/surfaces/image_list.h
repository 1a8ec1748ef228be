#pragma once

#include "graphics/surface.h"

class GuiBitmap;

// Small pictures of one size, drawn by their number.
class ImageList {
public:
    ImageList(int width, int height);
    ~ImageList();
    ImageList(const ImageList&) = delete;
    ImageList& operator=(const ImageList&) = delete;

    // Adds the pictures that stand side by side in a bitmap; the colour is see-through. Answers how
    // many bitmaps were added so far.
    int AddMasked(const GuiBitmap& bitmap, GuiColor transparent);
    bool Draw(const Surface& surface, int index, int x, int y) const;
    void DrawBlended(const Surface& surface, int index, int x, int y) const; // a quarter faded
    void SetBackgroundColour(GuiColor colour);

    int GetImageWidth() const;
    int GetImageHeight() const;
    void GetImageSize(int& width, int& height) const;

private:
    HIMAGELIST list_;
    int count_ = 0;
};

// One picture of a list.
struct ImageReference {
    const ImageList* list = nullptr;
    int index = 0;

    void Draw(const Surface& surface) const {
        if (list) list->Draw(surface, index, 0, 0);
    }
};
