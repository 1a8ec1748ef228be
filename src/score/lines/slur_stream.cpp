// The stored form of slurs.
#include "score/lines/slur.h"
#include "score/stream/part_map_stream.h"

#include <algorithm>

namespace {

constexpr uint8_t kMagneticFlags = 3; // 0 not, 1 magnetic, 2 magnetic and flipped
constexpr uint8_t kBendFlag = 1 << 2;
constexpr uint8_t kSlideFlag = 1 << 3;
constexpr uint8_t kSlideFlippedFlag = 1 << 4;

} // namespace

// For lists of points in older files, which parts could have for themselves.
static void ReadValue(ScoreInStream& stream, SlurMidPoint& point) {
    stream.BeginObject(point.TypeId());
    point.Read(stream);
    stream.EndObject();
}

// Read takes the values in this same order, so a change here needs its counterpart there, bound to
// a format version.
void Slur::Serialize(ScoreOutStream& stream) const {
    Line::Serialize(stream);
    stream.Records(u"MidPoints", midPoints_);
    // Zero keeps Read from resetting the mid points to the standard height.
    stream.UInt8(u"VMFFlags", 0);
    stream.SizedSection([&] {
        if (stream.GetFormatVersion() < kCurrentSaveKind) {
            // The flags have room for one flip only, the default one; those of single parts go
            // into MagneticSlurFlipped. A magnetic, flipped bend is 2 + 4 = 6.
            const int magnetic = !isMagnetic_ ? 0 : userFlip_.Default() ? 2 : 1;
            stream.UInt8(u"Flags", magnetic | isBend_ * kBendFlag | isSlide_ * kSlideFlag |
                                       isSlideFlipped_ * kSlideFlippedFlag);
        }
        stream.UInt8(u"StartNoteIndex", startNote_);
        stream.UInt8(u"EndNoteIndex", endNote_);
        stream.Bool(u"IsMagnetic", isMagnetic_);
        stream.PerPart(u"MagneticSlurFlipped", userFlip_);
        stream.Bool(u"IsBend", isBend_);
        stream.Bool(u"IsSlide", isSlide_);
        stream.Bool(u"IsSlideFlipped", isSlideFlipped_);
    });
}

void Slur::Read(ScoreInStream& stream) {
    Line::Read(stream);
    // This form has its own set of values and replaces all the reading below.
    if (stream.IsIntermediateForm() && stream.HasKey(u"CalcMidPoints"))
        return ReadCalculatedForm(stream);

    ReadMidPoints(stream);
    uint8_t oldFlags = 0;
    if (stream.IsFrom(1, 0)) stream.UInt8(u"VMFFlags", oldFlags);
    // Before 1.6 any value other than zero counts, later only the lowest bit: a 2 resets the mid
    // points in a 1.5 file but not in a 1.6 one.
    if (!stream.IsFrom(1, 6)) oldFlags = oldFlags != 0;
    // The points keep their default position and lose their own height.
    if (oldFlags & 1)
        for (auto& point : midPoints_)
            *point = SlurMidPoint(static_cast<uint8_t>(point->GetPosition(PartSelection())),
                                  SlurMidPoint::kStandardHeight);

    stream.SizedSection([&] {
        // With a tree the key itself tells whether the flags are there; otherwise the version has
        // to, from 1.1 up to but not including 25.0. Reading a byte that was not written would
        // shift all values after it.
        const bool hasFlags = stream.IsTreeNodeMode()
                                  ? stream.HasKey(u"Flags")
                                  : stream.IsFrom(1, 1) && !stream.IsFrom(25, 0);
        if (hasFlags) ReadFlags(stream);
        if (stream.IsFrom(1, 5)) {
            stream.UInt8(u"StartNoteIndex", startNote_);
            stream.UInt8(u"EndNoteIndex", endNote_);
        }
        // Older files end here, and what ReadFlags set stands. From 25.0 on, the separate values
        // below have the last word.
        if (!stream.IsFrom(25, 0)) return;
        stream.Bool(u"IsMagnetic", isMagnetic_);
        stream.PerPart(u"MagneticSlurFlipped", userFlip_);
        stream.Bool(u"IsBend", isBend_);
        stream.Bool(u"IsSlide", isSlide_);
        stream.Bool(u"IsSlideFlipped", isSlideFlipped_);
    });
}

void Slur::ReadMidPoints(ScoreInStream& stream) {
    midPoints_.clear();
    // From 12.0 until 24.0 the points were stored as a list for each part. Trees are read that way
    // in any version.
    const bool isPerPart = stream.IsFrom(12, 0) && !stream.IsFrom(24, 0);
    if (!isPerPart && !stream.IsTreeNodeMode()) return stream.Records(u"MidPoints", midPoints_);
    PartMap<std::vector<SlurMidPoint>> lists;
    stream.PerPart(u"MidPoints", lists);
    // Only the default list is kept; lists of single parts are dropped, as a slur has one list for
    // all parts.
    for (const SlurMidPoint& point : lists.Default())
        AppendMidPoint(point);
}

void Slur::ReadFlags(ScoreInStream& stream) {
    uint8_t flags = 0;
    stream.UInt8(u"Flags", flags);
    // Any of the two low bits makes the slur magnetic, but only the value 2 flips it. Thus 6 is a
    // magnetic, flipped bend.
    isMagnetic_ = flags & kMagneticFlags;
    // A new map, so flips of single parts are gone too.
    userFlip_ = PartMap<bool>((flags & kMagneticFlags) == 2);
    isBend_ = flags & kBendFlag;
    isSlide_ = flags & kSlideFlag;
    isSlideFlipped_ = flags & kSlideFlippedFlag;
}

// The exchange format describes the curve by how far its middle is off, in percent of its width.
void Slur::ReadCalculatedForm(ScoreInStream& stream) {
    float leftInset = 0;
    float rightInset = 0;
    int16_t height = 0;
    stream.Float(u"LeftInset", leftInset);
    stream.Float(u"RightInset", rightInset);
    stream.Int16(u"Height", height);
    bool snapsStart = false;
    bool snapsEnd = false;
    stream.Bool(u"SnapStartAfterLoad", snapsStart);
    stream.Bool(u"SnapEndAfterLoad", snapsEnd);

    midPoints_.clear();
    // One snapping end is enough to make the whole slur magnetic. Its offsets are then zeroed,
    // replacing what Line::Read took in before, and the height and insets just read are not used.
    if (snapsStart || snapsEnd) {
        isMagnetic_ = true;
        userFlip_ = PartMap<bool>();
        const BarEditContext building(EditContext(), stream.GetCurrentBar());
        SetDx(0, building);
        SetDy(0, building);
        SetRhDx(0, building);
        SetRhDy(0, building);
        AppendMidPoint({SlurMidPoint::kMiddle, SlurMidPoint::kStandardHeight});
    } else {
        const float inset = std::clamp(leftInset + rightInset, -200.0f, 200.0f);
        const int shift = std::max(0, static_cast<int>(inset) / 100 * 255);
        // Only the sign of the height counts: -7 and -700 both give the negative standard height,
        // and 0 gives a flat slur.
        const int standing = height == 0  ? 0
                             : height < 0 ? -SlurMidPoint::kStandardHeight
                                          : SlurMidPoint::kStandardHeight;
        // The position has to fit into a byte, hence the limit of 255.
        AppendMidPoint({static_cast<uint8_t>(std::min(shift + SlurMidPoint::kMiddle, 255)),
                        static_cast<int16_t>(standing)});
    }
    stream.UInt8(u"StartNoteIndex", startNote_);
    stream.UInt8(u"EndNoteIndex", endNote_);
}
