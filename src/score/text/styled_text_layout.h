#pragma once

#include "graphics/font_spec.h"
#include "score/parts/part_selection.h"
#include "score/text/text_extents.h"

#include <vector>

class StyledString;

// A styled text set in lines: where every run of one look stands. At full size, in 1/32 spaces from
// the start of the first baseline, y upwards.
//
// A tilde hides the rest of its line from readers: it is for playback alone. Such runs follow the
// others, and count for no width.
class StyledTextLayout {
public:
    struct Run {
        String text;
        FontSpec font;
        int x = 0;
        int width = 0;
        int top = 0; // of its ink, from the baseline
        int bottom = 0;
        bool isHidden = false;
    };
    struct Line {
        std::vector<Run> runs;
        int y = 0;
        int width = 0;
    };

    StyledTextLayout() = default;
    StyledTextLayout(const StyledString& text, const PartSelection& part);

    const std::vector<Line>& Lines() const { return lines_; }
    const TextExtents& GetExtents() const { return extents_; }
    // By which the first line hangs below a place: as its letters need it, whatever room above them
    // its font asks for.
    int GetHang() const { return hang_; }

private:
    class Builder;

    std::vector<Line> lines_;
    TextExtents extents_;
    int hang_ = 0;
};
