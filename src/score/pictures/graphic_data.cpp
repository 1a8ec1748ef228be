/*
 * Holds pixels with the top row first, but writes and sums them with the bottom row first, so
 * Serialize, Read and the checksum all depend on the same row flip. The checksum is computed when
 * a picture is made from pixels and taken from the stream when it is read. KeepGraphic compares it
 * to find a picture that the list already has, and GetUsedGraphics picks pictures by their use
 * count.
 */
#include "score/pictures/graphic_data.h"

#include "graphics/gui_bitmap.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

constexpr const WChar* kChecksumKeys[] = {u"Checksum0", u"Checksum1", u"Checksum2", u"Checksum3"};

// Files hold them from the bottom up.
void TurnRows(std::vector<int32_t>& pixels, uint32_t width) {
    // Width 0 must not reach the division. Of three rows, 3 / 2 gives one swap, of the outer two,
    // and the middle row stays.
    const size_t height = width == 0 ? 0 : pixels.size() / width;
    for (size_t row = 0; row < height / 2; ++row) {
        const auto upper = pixels.begin() + static_cast<ptrdiff_t>(row * width);
        const auto lower = pixels.begin() + static_cast<ptrdiff_t>((height - 1 - row) * width);
        std::swap_ranges(upper, upper + width, lower);
    }
}

} // namespace

// Both are defined here because destroying the unique_ptr needs the full type of GuiBitmap, which
// the header only declares.
GraphicData::GraphicData() = default;
GraphicData::~GraphicData() = default;

GraphicData::GraphicData(const TVArray<GuiColor>& pixels, uint32_t width, float xDensity,
                         float yDensity)
    : bits_(pixels), width_(width), xPixelsPerMM_(xDensity), yPixelsPerMM_(yDensity) {
    ComputeChecksum();
}

uint32_t GraphicData::GetHeight() const {
    return width_ == 0 ? 0 : static_cast<uint32_t>(bits_.Count()) / width_;
}

const GuiBitmap& GraphicData::GetBitmap() const {
    if (!bitmap_) bitmap_ = std::make_unique<GuiBitmap>(bits_, static_cast<int>(width_));
    return *bitmap_;
}

bool GraphicData::SameAs(const GraphicData& other) const {
    return checksum_ == other.checksum_ && xPixelsPerMM_ == other.xPixelsPerMM_ &&
           yPixelsPerMM_ == other.yPixelsPerMM_;
}

std::vector<int32_t> GraphicData::GetStoredPixels() const {
    std::vector<int32_t> pixels(static_cast<size_t>(bits_.Count()));
    for (int i = 0; i < bits_.Count(); ++i)
        pixels[i] = static_cast<int32_t>(bits_[i]);
    TurnRows(pixels, width_);
    return pixels;
}

// Files hold the sum, so its form is fixed.
void GraphicData::ComputeChecksum() {
    // The sum counts on unsigned wrap-around. A draw gives 15 bits, the first being 15256, and a
    // pixel uses eight draws, two for each word. The masks move on from pixel to pixel, so the
    // order of the pixels and of the draws is part of the result.
    uint32_t state = 4660;
    const auto draw = [&] {
        state = state * 214013 + 2531011;
        return state >> 16 & 0x7FFF;
    };
    checksum_ = {};
    for (const int32_t pixel : GetStoredPixels())
        for (uint32_t& word : checksum_) {
            const uint32_t high = draw();
            const uint32_t low = draw();
            word += static_cast<uint32_t>(pixel) ^ (high << 16 | low);
        }
}

void GraphicData::GetNaturalScale(float& x, float& y) const {
    constexpr float unitsPerMm = 18.285715f;
    constexpr float unitsPerPixel = 4;
    // One missing density makes both scales 1. At 10 pixels per millimetre the scale is 18.285715
    // / 40, about 0.457.
    const bool hasSize = xPixelsPerMM_ > 0 && yPixelsPerMM_ > 0;
    x = hasSize ? unitsPerMm / (unitsPerPixel * xPixelsPerMM_) : 1;
    y = hasSize ? unitsPerMm / (unitsPerPixel * yPixelsPerMM_) : 1;
}

void GraphicData::Serialize(ScoreOutStream& stream) const {
    stream.Int32Array(u"Bits", GetStoredPixels());
    stream.UInt32(u"Width", width_);
    for (size_t i = 0; i < checksum_.size(); ++i)
        stream.UInt32(kChecksumKeys[i], checksum_[i]);
    if (!stream.IsFrom(8, 0)) return;
    stream.Float(u"XPixelsPerMM", xPixelsPerMM_);
    stream.Float(u"YPixelsPerMM", yPixelsPerMM_);
}

void GraphicData::Read(ScoreInStream& stream) {
    std::vector<int32_t> pixels;
    stream.Int32Array(u"Bits", pixels);
    stream.UInt32(u"Width", width_);
    // Past this check width_ is 0 only when there are no pixels, and otherwise there is at least
    // one full row.
    if (width_ > pixels.size() || (width_ == 0 && !pixels.empty())) stream.ThrowCorrupted();
    TurnRows(pixels, width_);
    // GetBitmap would go on answering the bitmap of the old pixels.
    bitmap_.reset();
    bits_ = TVArray<GuiColor>(static_cast<int>(pixels.size()));
    for (int i = 0; i < bits_.Count(); ++i)
        bits_[i] = static_cast<GuiColor>(pixels[i]);
    for (size_t i = 0; i < checksum_.size(); ++i)
        stream.UInt32(kChecksumKeys[i], checksum_[i]);
    // Older files have no densities; the members keep their values, kNoDensity in a new object.
    if (!stream.IsFrom(8, 0)) return;
    stream.Float(u"XPixelsPerMM", xPixelsPerMM_);
    stream.Float(u"YPixelsPerMM", yPixelsPerMM_);
}

// The answer stays valid while the list grows, since the list holds pointers. A new copy starts
// with no uses, so GetUsedGraphics passes over it until AddUse is called.
GraphicData& KeepGraphic(GraphicDataList& graphics, const GraphicData& picture) {
    const auto same = std::find_if(graphics.begin(), graphics.end(),
                                   [&](const auto& each) { return each->SameAs(picture); });
    if (same != graphics.end()) return **same;
    return *graphics.emplace_back(std::make_unique<GraphicData>(
        picture.GetBits(), picture.GetWidth(), picture.GetXDensity(), picture.GetYDensity()));
}

std::vector<const GraphicData*> GetUsedGraphics(const GraphicDataList& graphics) {
    std::vector<const GraphicData*> used;
    for (const auto& graphic : graphics)
        if (graphic->IsInUse()) used.push_back(graphic.get());
    return used;
}
