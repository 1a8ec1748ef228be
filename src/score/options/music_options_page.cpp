// Page size, margins, stave size and note sizes of the engraving rules.
#include "score/options/music_options.h"
#include "score/options/option_setters.h"

#include <algorithm>
#include <cmath>
#include <set>

using namespace OptionNotice;
using enum StoreKind;

namespace {

constexpr int kStaveHeight = 128; // of five lines, in 1/32 spaces
// The ends of int16_t, the type in which page lengths in units are held.
constexpr int32_t kShortest = -32768;
constexpr int32_t kLongest = 32767;

int32_t Nearest(float value) {
    // Halves go away from zero. Lengths out of reach stay at the limit.
    constexpr float limit = 2e9f;
    // The limit keeps the cast inside int32_t, which ends at 2147483647. NaN passes through the
    // clamp unchanged, so callers have to rule it out first.
    return static_cast<int32_t>(std::round(std::clamp(value, -limit, limit)));
}

} // namespace

int32_t MmToUnits(float mm, float staveHeight) {
    // On a stave of 7 mm, a page 210 mm wide comes to 210 * 128 / 7 = 3840 units.
    const float units = mm * kStaveHeight / staveHeight;
    // A stave height of zero gives infinity or NaN here; both become 0 and never reach the cast.
    return std::isfinite(units) ? Nearest(units) : 0;
}

bool PageGeometry::Fits(float staveHeight) const {
    // 640 units, which is 35 mm for a stave of 7 mm.
    constexpr int32_t leastInside = 5 * kStaveHeight;
    // Written as a negation so that NaN fails too.
    if (!(staveHeight > 0)) return false;
    if (std::min({left, right, rightPageLeft, rightPageRight, top, bottom}) < 0) return false;
    // The sides have to fit the 16 bits that hold them. PageUnits would otherwise cut them off at
    // the limit, and units and millimetres would no longer agree.
    for (float side : {width, height}) {
        const int32_t units = MmToUnits(side, staveHeight);
        if (units < kShortest || units > kLongest) return false;
    }
    // Width is tested twice because right-hand pages have margins of their own. A NaN length
    // converts to 0 units and so fails here.
    for (float inside : {width - (left + right), width - (rightPageLeft + rightPageRight),
                         height - (top + bottom)})
        if (MmToUnits(inside, staveHeight) < leastInside) return false;
    return true;
}

int32_t MusicOptions::MmToUnitsForPart(PartNumber part, float mm) const {
    return MmToUnits(mm, GetStaveHeightmm(part));
}

float MusicOptions::UnitsToMmForPart(PartNumber part, int32_t units) const {
    return units * GetStaveHeightmm(part) / kStaveHeight;
}

PageGeometry MusicOptions::GetPageGeometry(PartNumber part) const {
    return {GetPageWmm(part),
            GetPageHmm(part),
            GetPageLMarginmm(part),
            GetPageRMarginmm(part),
            GetRightPageLMarginmm(part),
            GetRightPageRMarginmm(part),
            GetPageTMarginmm(part),
            GetPageBMarginmm(part)};
}

void MusicOptions::SetPageGeometry(const PageGeometry& page, uint8_t marginType,
                                   const EditContext& edit) {
    SetPageWmm(page.width, edit);
    SetPageHmm(page.height, edit);
    SetPageLMarginmm(page.left, edit);
    SetPageRMarginmm(page.right, edit);
    SetRightPageLMarginmm(page.rightPageLeft, edit);
    SetRightPageRMarginmm(page.rightPageRight, edit);
    SetPageTMarginmm(page.top, edit);
    SetPageBMarginmm(page.bottom, edit);
    SetMarginType(marginType, edit);
}

// The length in units follows in any case: it depends on the part's stave size too.
void MusicOptions::SetPageLength(PartMap<float> MusicOptions::*mm,
                                 PartMap<int16_t> MusicOptions::*units, float length, int32_t id,
                                 const EditContext& edit) {
    const bool isPageSize = mm == &MusicOptions::PageWmm_ || mm == &MusicOptions::PageHmm_;
    SetPartOption(*this, this->*mm, length, id, Relayout, isPageSize ? InPlace : Set, edit);

    // A page size converts one value, that of the edited part. A margin converts the whole map
    // again, because a new margin of the full score also reaches the parts that follow it.
    if (isPageSize)
        (this->*units).EditInForce(edit.part) = PageUnits(edit, length);
    else
        ConvertMargin(this->*mm, this->*units);
}

int16_t MusicOptions::PageUnits(PartNumber part, float mm) const {
    // Clamped before the cast, which would otherwise wrap. With a stave of 7 mm the upper limit is
    // reached at about 1792 mm.
    return static_cast<int16_t>(std::clamp(MmToUnitsForPart(part, mm), kShortest, kLongest));
}

// Parts that follow the margin of the full score have it in the units of their own staves.
void MusicOptions::ConvertMargin(const PartMap<float>& mm, PartMap<int16_t>& units) const {
    // Starting from a fresh map drops the old overrides, so a part that now follows the full score
    // keeps no outdated length.
    units = PartMap<int16_t>(PageUnits(kFullScore, mm.Default()));
    // The map passed in only says which parts to look at; the length itself is taken from mm in
    // both passes.
    const auto convert = [&](const PartMap<float>& differing) {
        for (const auto& own : differing.Overrides()) {
            const int16_t length = PageUnits(own.part, mm.Get(own.part));
            // Only a differing result is stored. With a margin of 11 mm, a score stave of 7 mm
            // gives 201 units and a part stave of 6 mm gives 235, so that part gets an override. A
            // part found in both passes gets the same length twice, and the second pass adds
            // nothing.
            if (length != units.Get(own.part)) units.Override(own.part) = length;
        }
    };
    convert(mm);
    convert(StaveHeightmm_);
}

void MusicOptions::SetPageWmm(float mm, const EditContext& edit) {
    SetPageLength(&MusicOptions::PageWmm_, &MusicOptions::PageW_, mm, 62128, edit);
}
void MusicOptions::SetPageHmm(float mm, const EditContext& edit) {
    SetPageLength(&MusicOptions::PageHmm_, &MusicOptions::PageH_, mm, 62129, edit);
}
void MusicOptions::SetPageLMarginmm(float mm, const EditContext& edit) {
    SetPageLength(&MusicOptions::PageLMarginmm_, &MusicOptions::PageLMargin_, mm, 62130, edit);
}
void MusicOptions::SetPageRMarginmm(float mm, const EditContext& edit) {
    SetPageLength(&MusicOptions::PageRMarginmm_, &MusicOptions::PageRMargin_, mm, 62131, edit);
}
void MusicOptions::SetPageTMarginmm(float mm, const EditContext& edit) {
    SetPageLength(&MusicOptions::PageTMarginmm_, &MusicOptions::PageTMargin_, mm, 62132, edit);
}
void MusicOptions::SetPageBMarginmm(float mm, const EditContext& edit) {
    SetPageLength(&MusicOptions::PageBMarginmm_, &MusicOptions::PageBMargin_, mm, 62133, edit);
}
void MusicOptions::SetRightPageLMarginmm(float mm, const EditContext& edit) {
    SetPageLength(&MusicOptions::RightPageLMarginmm_, &MusicOptions::RightPageLMargin_, mm, 62140,
                  edit);
}
void MusicOptions::SetRightPageRMarginmm(float mm, const EditContext& edit) {
    SetPageLength(&MusicOptions::RightPageRMarginmm_, &MusicOptions::RightPageRMargin_, mm, 62141,
                  edit);
}

void MusicOptions::SetStaveHeightmm(float mm, const EditContext& edit) {
    // Lengths are divided by the stave height, so zero, negative, infinite and NaN heights are
    // ignored and the old one stays.
    if (!(mm > 0) || !std::isfinite(mm)) return;
    if (!SetPartOption(*this, StaveHeightmm_, mm, 62134, Names | Relayout, InPlace, edit)) return;
    edit.Changes().SetStaveSizeChanged(true);
    edit.Changes().SetTextStylesChanged(true);
    edit.Changes().SetSpacingChanged(true); // texts of a fixed size fill more of smaller staves

    // The page keeps its millimetres. Undoing the stave size comes through here again, so nothing
    // more is recorded.
    const EditContext unrecorded(edit.part);
    // This has to follow the storing of the new height, which the conversion reads back. Going
    // from 7 mm to 6 mm, a page of 210 mm changes from 3840 to 4480 units.
    SetPageGeometry(GetPageGeometry(edit), GetMarginType(edit), unrecorded);
}

void MusicOptions::SetScale(PartMap<uint8_t> MusicOptions::*scale, uint8_t percent, int32_t id,
                            const EditContext& edit) {
    if (!SetPartOption(*this, this->*scale, percent, id, Relayout | Spacing, Set, edit)) return;
    RebuildAllScaleTables(); // parts have some scales of their own and share the others
}

void MusicOptions::SetSmallStaveScale(uint8_t percent, const EditContext& edit) {
    SetScale(&MusicOptions::SmallStaveScale_, percent, 62135, edit);
}
void MusicOptions::SetGraceNoteScale(uint8_t percent, const EditContext& edit) {
    SetScale(&MusicOptions::GraceNoteScale_, percent, 62136, edit);
}
void MusicOptions::SetCueNoteScale(uint8_t percent, const EditContext& edit) {
    SetScale(&MusicOptions::CueNoteScale_, percent, 62137, edit);
}

// One counter serves all MusicOptions objects, so a rebuild in one of them makes lengths cached
// for the others look outdated too.
uint32_t MusicOptions::scaleVersion_ = 0;

void MusicOptions::RebuildScaleTable(const PartSelection& part) {
    constexpr double fullSize = 8192;
    // The order matches the bits of the size index: small stave, cue, grace.
    const double scales[] = {GetSmallStaveScale(part) / 100.0, GetCueNoteScale(part) / 100.0,
                             GetGraceNoteScale(part) / 100.0};
    ScaleTable table;
    for (unsigned index = 0; index < table.size(); ++index) {
        double factor = fullSize;
        // Sizes multiply. With a small stave of 75 and cue notes of 60 percent, index 3 gives 8192
        // * 0.75 * 0.6 = 3686.4, stored as 3686. Rounding waits until the product is complete, so
        // errors don't add up.
        for (int bit = 0; bit < 3; ++bit)
            if (index >> bit & 1) factor *= scales[bit];
        table[index] = static_cast<int32_t>(std::lround(factor));
    }
    scales_.Set(part, table);
    ++scaleVersion_;
}

void MusicOptions::RebuildAllScaleTables() {
    // A part needs its own table as soon as one of the three scales differs there. The set keeps a
    // part with several such scales from being rebuilt repeatedly.
    std::set<int32_t> parts{kFullScore};
    for (const auto* scale : {&SmallStaveScale_, &CueNoteScale_, &GraceNoteScale_})
        for (const auto& entry : scale->Overrides())
            parts.insert(entry.part);
    // Parts that no longer have a scale of their own must lose their table, or they would go on
    // using the old factors.
    scales_.RemoveOverrides();
    for (int32_t part : parts)
        RebuildScaleTable(PartSelection(part));
}
