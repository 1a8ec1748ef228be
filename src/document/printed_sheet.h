#pragma once

#include <cstdint>

class MusicOptions;
class PrintSettings;
class PrintSetup;

// Millimetres, as it is turned.
struct SheetSize {
    float width = 0;
    float length = 0;
};

struct PrintedPageSize {
    float width;
    float height;
    float markRoom = 0; // what crop marks take on each side
};
PrintedPageSize GetPrintedPageSize(const MusicOptions& rules, int32_t part);

// What a print job puts on one side of a sheet: a page, or two side by side, with their crop marks.
class SheetContent {
public:
    SheetContent(const PrintSettings& settings, const PrintedPageSize& page);

    // The paper that it is meant for.
    SheetSize GetPaper() const;
    // What it takes up.
    SheetSize GetSize() const { return {size_.width * scale_, size_.length * scale_}; }
    // What to ask a printer for: that paper, or any with room where the printer lacks it. No size:
    // the usual one will do.
    SheetSize ChoosePaper(const PrintSetup& printer) const;

    // The greatest scale at which nothing is cut off there.
    float GetMostScale(const SheetSize& paper) const;
    bool HasRoomOn(const SheetSize& paper) const;
    // The same for two pages on the paper of one.
    float GetMostSharedScale() const { return GetMostScale(GetSharedPaper()); }

private:
    SheetSize GetSharedPaper() const;

    SheetSize page_;
    SheetSize size_; // at 100 %
    float scale_;    // 0: as large as the paper allows
    bool hasTwoPages_;
};
