/*
 * Works out how thick a pen's lines are drawn at reduced sizes, and stores its fields. Both widths
 * mask the size with ScaledSizes, and one field list serves writing and reading.
 */
#include "score/housestyle/pen_style.h"

#include "score/options/music_options.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

// Whatever files say.
constexpr uint8_t kAlways1PixSizes = 8;

} // namespace

int PenStyle::DrawnWidth(const PartSelection& part, int sizeIndex,
                         const MusicOptions& rules) const {
    // The mask drops the reductions that this pen ignores: with ScaledSizes 1, size 3 (small stave
    // and cue) becomes 1.
    return std::max(1, rules.ScaleForSize(part, Width, sizeIndex & ScaledSizes));
}

float PenStyle::DrawnWidthExact(const PartSelection& part, int sizeIndex,
                                const MusicOptions& rules) const {
    // Scaling 256 times the width keeps fractions that whole numbers would lose. Unlike
    // DrawnWidth, the result can be below 1.
    constexpr int fraction = 256;
    return static_cast<float>(rules.ScaleForSize(part, Width * fraction, sizeIndex & ScaledSizes)) /
           fraction;
}

template <typename Stream, typename Self>
void PenStyle::Fields(Stream& stream, Self& self) {
    stream.Int16(u"Width", self.Width);
    stream.UInt8(u"Sizes", self.Sizes);
    stream.Bool(u"Alias", self.Alias);
    stream.Bool(u"LineStylePen", self.LineStylePen);
    stream.UInt8(u"ScaledSizes", self.ScaledSizes);
    stream.SizedSection([] {});
}

void PenStyle::Serialize(ScoreOutStream& stream) const {
    StyleWithId::Serialize(stream);
    Fields(stream, *this);
}

void PenStyle::Read(ScoreInStream& stream) {
    StyleWithId::Read(stream);
    Fields(stream, *this);
    if (GetId() == StyleIds::PenAlways1pix) Sizes = kAlways1PixSizes;
}
