/*
 * Scales the film's natural size by the zoom; halving drops the odd pixel, 321 to 160.
 */
#include "gui/video/video_clip.h"

SIZE VideoClip::GetDisplaySize(Zoom zoom) const {
    const SIZE size = player_.GetNaturalSize();
    switch (zoom) {
    case kHalf:
        return {size.cx / 2, size.cy / 2};
    case kDouble:
        return {size.cx * 2, size.cy * 2};
    default:
        return size;
    }
}
