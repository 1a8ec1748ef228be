#include "platform/gdi/picture_scaler.h"

#include "platform/gdi/pixel_surface.h"

#include <algorithm>

namespace platform {

PictureScaler::PictureScaler(const PixelSurface& picture, const PicturePlacement& placement,
                             int first, int last)
    : picture_(picture), placement_(placement) {
    const RECT &target = placement.target, &source = placement.source;
    columns_.reserve(last - first);
    for (int x = first; x < last; ++x)
        columns_.push_back(SourceOf(x, target.right - target.left, source.left,
                                    source.right - source.left, placement.mirrorX, placement.smooth,
                                    picture.Width()));
    const bool isSameSize = target.right - target.left == source.right - source.left &&
                            target.bottom - target.top == source.bottom - source.top;
    isPlainCopy_ = isSameSize && !placement.mirrorX && !columns_.empty() &&
                   columns_.front().first >= 0 && columns_.back().first < picture.Width();
}

PictureScaler::Range PictureScaler::SourceOf(int target, int targetSize, int sourceStart,
                                             int sourceSize, bool isMirrored, bool isSmooth,
                                             int limit) {
    if (isMirrored) target = targetSize - 1 - target;
    const int first = sourceStart + static_cast<int>(int64_t{target} * sourceSize / targetSize);
    int last = first + 1;
    if (isSmooth)
        last = sourceStart + static_cast<int>((int64_t{target} + 1) * sourceSize / targetSize);
    return {first, std::min(std::max(last, first + 1), std::max(limit, first + 1))};
}

const uint32_t* PictureScaler::ReadRow(int targetRow, uint32_t* buffer) const {
    const RECT &target = placement_.target, &source = placement_.source;
    const Range rows =
        SourceOf(targetRow, target.bottom - target.top, source.top, source.bottom - source.top,
                 placement_.mirrorY, placement_.smooth, picture_.Height());
    const bool isInside = rows.first >= 0 && rows.first < picture_.Height();
    if (isInside && isPlainCopy_) return picture_.Row(rows.first) + columns_.front().first;
    uint32_t* next = buffer;
    for (const Range& columns : columns_) {
        uint32_t pixel = 0; // outside the picture
        if (isInside && columns.first >= 0 && columns.first < picture_.Width())
            pixel = placement_.smooth ? Average(rows, columns)
                                      : picture_.Row(rows.first)[columns.first];
        *next++ = pixel;
    }
    return buffer;
}

uint32_t PictureScaler::Average(const Range& rows, const Range& columns) const {
    uint64_t red = 0, green = 0, blue = 0;
    for (int y = rows.first; y < rows.last; ++y) {
        for (int x = columns.first; x < columns.last; ++x) {
            const uint32_t pixel = picture_.Row(y)[x];
            red += pixel >> 16 & 0xFF;
            green += pixel >> 8 & 0xFF;
            blue += pixel & 0xFF;
        }
    }
    const uint64_t count = uint64_t(rows.last - rows.first) * (columns.last - columns.first);
    return static_cast<uint32_t>(red / count << 16 | green / count << 8 | blue / count);
}

} // namespace platform
