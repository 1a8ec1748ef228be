#pragma once

#include "platform/gdi/drawing_target.h"

#include <vector>

namespace platform {

// Reads a picture row by row at the size it is drawn in.
class PictureScaler {
public:
    // Columns `first` to `last` - 1 of the target box are wanted.
    PictureScaler(const PixelSurface& picture, const PicturePlacement& placement, int first,
                  int last);

    // The wanted pixels of a row: the picture's own where they need no change, else in the buffer.
    const uint32_t* ReadRow(int targetRow, uint32_t* buffer) const;

private:
    // The source pixels from which one target pixel is made, and how much each counts.
    struct Range {
        int first;
        int last; // exclusive, at least first + 1
        uint64_t ofFirst = 1;
        uint64_t ofLast = 1;
        uint64_t ofOthers = 1;

        uint64_t ShareOf(int source) const {
            return source == first ? ofFirst : source == last - 1 ? ofLast : ofOthers;
        }
    };
    static Range SourceOf(int target, int targetSize, int sourceStart, int sourceSize,
                          bool isMirrored, bool isSmooth, int limit);
    uint32_t Average(const Range& rows, const Range& columns) const;

    const PixelSurface& picture_;
    PicturePlacement placement_;
    std::vector<Range> columns_;
    bool isPlainCopy_; // whole rows are taken as they are
};

} // namespace platform
