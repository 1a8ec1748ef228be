#pragma once

#include "core/resources/res_id.h"
#include "gui/controls/owner_draw_control.h"

class GuiBitmap;
class Icon;

// Shows a picture, an icon, or a texture that covers it. Pictures and icons stay the caller's.
class ImageStaticControl : public OwnerDrawControl {
public:
    static constexpr int kTiled = -1;

    // A texture with ends `sliceWidth` wide keeps them, and repeats what is between.
    ImageStaticControl(EventWindow* parent, int x, int y, int width, int height, int id,
                       int sliceWidth);
    ImageStaticControl(EventWindow* dialog, int id) : OwnerDrawControl(dialog, id) {}

    void SetTexture(const ResId& texture);
    void SetBitmap(const GuiBitmap* bitmap);
    void SetIcon(const Icon* icon);

    void OnPaint(WindowPaintSurface& surface) override;

private:
    void DrawSlices(GraphicSurface& surface, const GuiBitmap& bitmap) const;

    int sliceWidth_ = 0;
    const GuiBitmap* bitmap_ = nullptr;
    const Icon* icon_ = nullptr;
    ResId texture_;
};
