/*
 * Works out how large a page or a pair of pages prints, and which paper to ask for. The
 * constructor fixes the size at 100 %, crop marks included; the other methods weigh that size and
 * the scale against a paper.
 */
#include "document/printed_sheet.h"

#include "document/print_settings.h"
#include "graphics/printing/print_setup.h"
#include "score/options/music_options.h"

#include <algorithm>

PrintedPageSize GetPrintedPageSize(const MusicOptions& rules, int32_t part) {
    constexpr float unitsForMarks = 96;
    const float width = rules.GetPageWmm(part);
    const float unitsPerMm = static_cast<float>(rules.GetPageW(part)) / width;
    return {width, rules.GetPageHmm(part), unitsForMarks / unitsPerMm};
}

SheetContent::SheetContent(const PrintSettings& settings, const PrintedPageSize& page)
    : page_{page.width, page.height},
      scale_(settings.FitsToPaper() ? 0 : static_cast<float>(settings.scale) / 100),
      hasTwoPages_(settings.format != PrintSettings::Format::Single) {
    const float around = settings.cropMarks ? 2 * page.markRoom : 0;
    size_ = {(hasTwoPages_ ? 2 : 1) * page.width + around, page.height + around};
}

float SheetContent::GetMostScale(const SheetSize& paper) const {
    return std::min(paper.width / size_.width, paper.length / size_.length);
}

bool SheetContent::HasRoomOn(const SheetSize& paper) const {
    constexpr float kSame = 0.98F; // nobody misses that much of a margin
    // At scale 1, a paper that allows just 0.98 still passes.
    return scale_ * kSame <= GetMostScale(paper);
}

SheetSize SheetContent::GetSharedPaper() const {
    const SheetSize turned{page_.length, page_.width};
    // Without crop marks, two upright pages of 210 x 297 fit that paper at 0.5, but turned, as 297
    // x 210, at 0.707.
    return GetMostScale(turned) > GetMostScale(page_) ? turned : page_;
}

// Smaller pages keep their paper. Two side by side share the paper of one when they are small
// enough.
SheetSize SheetContent::GetPaper() const {
    // Two pages at scale 0, fitted to the paper, end here too.
    if (hasTwoPages_ && scale_ <= GetMostSharedScale()) return GetSharedPaper();
    const float scale = std::max(scale_, 1.0F);
    return {size_.width * scale, size_.length * scale};
}

SheetSize SheetContent::ChoosePaper(const PrintSetup& printer) const {
    const SheetSize own = GetPaper();
    // At scale 0 GetSize gives 0 x 0, which asks for no particular paper.
    return printer.HasPaper(own.width, own.length) ? own : GetSize();
}
