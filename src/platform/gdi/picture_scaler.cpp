/*
 * Works out, one target row at a time, what a stretched picture shows. The constructor finds the
 * source range of each wanted column once, and ReadRow finds that of its row and joins the two,
 * taking a single pixel or, for smooth placements, an average weighted by the area covered. Target
 * rows and columns count from the corner of the target box, not from that of the device.
 */
#include "platform/gdi/picture_scaler.h"

#include "platform/gdi/pixel_surface.h"

#include <algorithm>

namespace platform {

PictureScaler::PictureScaler(const PixelSurface& picture, const PicturePlacement& placement,
                             int first, int last)
    : picture_(picture), placement_(placement) {
    const RECT &target = placement.target, &source = placement.source;
    // The range must not run backwards, since its length sizes the list; last itself is not
    // included.
    columns_.reserve(last - first);
    for (int x = first; x < last; ++x)
        columns_.push_back(SourceOf(x, target.right - target.left, source.left,
                                    source.right - source.left, placement.mirrorX, placement.smooth,
                                    picture.Width()));
    const bool isSameSize = target.right - target.left == source.right - source.left &&
                            target.bottom - target.top == source.bottom - source.top;
    // At equal size without mirrored columns, neighbouring target columns read neighbouring source
    // pixels, so checking the two outer ones covers the rest. Mirrored rows do no harm, as they
    // just select another row.
    isPlainCopy_ = isSameSize && !placement.mirrorX && !columns_.empty() &&
                   columns_.front().first >= 0 && columns_.back().first < picture.Width();
}

// The target size must not be 0, as it divides. With 10 source pixels on 4 target pixels, target 1
// runs from 10 to 20 in quarters of a source pixel: it covers pixels 2, 3 and 4 with shares 2, 4
// and 4.
PictureScaler::Range PictureScaler::SourceOf(int target, int targetSize, int sourceStart,
                                             int sourceSize, bool isMirrored, bool isSmooth,
                                             int limit) {
    if (isMirrored) target = targetSize - 1 - target;
    // Counted so finely, both edges of a target pixel are whole numbers.
    const int64_t fine = targetSize;
    const int64_t start = int64_t{target} * sourceSize, end = start + sourceSize;
    const int first = static_cast<int>(start / fine);
    // Without smoothing, the source pixel under the near edge stands for the whole range.
    if (!isSmooth || sourceSize <= 0) return {sourceStart + first, sourceStart + first + 1};
    const int last = static_cast<int>((end + fine - 1) / fine);
    const auto share = [&](int source) {
        return static_cast<uint64_t>(std::min((source + 1) * fine, end) -
                                     std::max(source * fine, start));
    };
    const Range range{sourceStart + first, sourceStart + last, share(first), share(last - 1),
                      static_cast<uint64_t>(fine)};
    if (range.last <= limit) return range;
    // Cut off at the picture's end, the range now ends on a pixel that is fully covered, so that
    // one gets the full share. At least one pixel remains even if the range starts past the end,
    // which ReadRow then detects by its first pixel.
    return {range.first, std::max(limit, range.first + 1), range.ofFirst, range.ofOthers,
            range.ofOthers};
}

const uint32_t* PictureScaler::ReadRow(int targetRow, uint32_t* buffer) const {
    const RECT &target = placement_.target, &source = placement_.source;
    const Range rows =
        SourceOf(targetRow, target.bottom - target.top, source.top, source.bottom - source.top,
                 placement_.mirrorY, placement_.smooth, picture_.Height());
    const bool isInside = rows.first >= 0 && rows.first < picture_.Height();
    // Here the result points into the picture itself and the buffer stays untouched, so callers
    // must read from the pointer returned. Otherwise the buffer needs room for one pixel per
    // column.
    if (isInside && isPlainCopy_) return picture_.Row(rows.first) + columns_.front().first;
    uint32_t* next = buffer;
    for (const Range& columns : columns_) {
        uint32_t pixel = 0; // outside the picture
        // Checking the first pixel is enough, because SourceOf has already cut the end to the
        // picture's size.
        if (isInside && columns.first >= 0 && columns.first < picture_.Width())
            pixel = placement_.smooth ? Average(rows, columns)
                                      : picture_.Row(rows.first)[columns.first];
        *next++ = pixel;
    }
    return buffer;
}

uint32_t PictureScaler::Average(const Range& rows, const Range& columns) const {
    uint64_t alpha = 0, red = 0, green = 0, blue = 0, whole = 0;
    for (int y = rows.first; y < rows.last; ++y) {
        const uint64_t ofRow = rows.ShareOf(y);
        for (int x = columns.first; x < columns.last; ++x) {
            const uint32_t pixel = picture_.Row(y)[x];
            const uint64_t share = ofRow * columns.ShareOf(x);
            // Dividing by the sum of the shares keeps the average right where a range was cut at
            // the edge. Values of 100 with share 1 and 200 with share 3 give 700 / 4 = 175.
            whole += share;
            alpha += (pixel >> 24) * share;
            red += (pixel >> 16 & 0xFF) * share;
            green += (pixel >> 8 & 0xFF) * share;
            blue += (pixel & 0xFF) * share;
        }
    }
    // An average cannot exceed 255, so each channel stays within its own byte when shifted.
    return static_cast<uint32_t>(alpha / whole << 24 | red / whole << 16 | green / whole << 8 |
                                 blue / whole);
}

} // namespace platform
