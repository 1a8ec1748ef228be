/*
 * Works out how large a text is and where it stands by default, for the score and for parts, and
 * reads and writes the style. A fixed size is kept as a height and the stave height that it was
 * set for, which score and parts share; GetScaledSize converts it with the stave height that
 * SetStaveHeightInForce has stored. GetDefaultY gives the height from which GetUsualHeights
 * derives its three, and IsDefaultY compares a text with those. Changes to size or content raise
 * one static version, so a change in one style makes the measured texts of all styles out of date.
 */
#include "score/housestyle/text_style.h"
#include "score/instruments/singers.h"

#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <cmath>

uint32_t TextStyle::stylesVersion_ = 0;

void TextStyle::SetScoreHeight(int16_t height, bool fixed, float staveHeight) {
    scoreHeight_ = height;
    // Has to be set before the call below, which looks at both flags. If the size isn't fixed,
    // staveHeight is ignored and the earlier reference stays.
    fixedInScore_ = fixed;
    if (fixed) SetReferenceStaveHeight(staveHeight, partHeight_);
    Invalidate();
}

void TextStyle::SetPartHeight(int16_t height, bool fixed, float staveHeight) {
    partHeight_ = height;
    fixedInParts_ = fixed;
    if (fixed) SetReferenceStaveHeight(staveHeight, scoreHeight_);
    Invalidate();
}

// Scores and parts have it in common: where the other size is fixed, too, it stays as large on
// paper.
void TextStyle::SetReferenceStaveHeight(float mm, int16_t& otherHeight) {
    const bool isOtherFixed = fixedInScore_ && fixedInParts_;
    // Height times reference stays constant: a height of 60 set for 7 mm becomes 70 for 6 mm, as
    // 60 * 7 = 70 * 6. Without an earlier reference there is nothing to convert from.
    if (isOtherFixed && referenceStaveHeight_ > 0 && mm > 0)
        otherHeight = static_cast<int16_t>(std::lround(otherHeight * referenceStaveHeight_ / mm));
    // Stored last, because the conversion needs the old value. With 0, GetScaledSize returns
    // heights unscaled.
    referenceStaveHeight_ = mm;
}

void TextStyle::SetStaveHeightInForce(const PartSelection& part, float mm) {
    if (staveHeight_.Get(part) == mm) return;
    staveHeight_.Set(part, mm);
    // Sizes that aren't fixed don't depend on the stave height, so measured texts stay valid for
    // them.
    if (HasFixedSize(part)) Invalidate();
}

int16_t TextStyle::GetScaledSize(const PartSelection& part) const {
    const bool isScore = part.part == kFullScore;
    const int16_t height = isScore ? scoreHeight_ : partHeight_;
    const bool isFixed = isScore ? fixedInScore_ : fixedInParts_;
    const float current = staveHeight_.Get(part);
    // Both stave heights must be positive, or the plain height is used; this also keeps the
    // division from a zero.
    if (!isFixed || !(referenceStaveHeight_ > 0) || !(current > 0)) return height;
    // A height of 64 set for 7 mm gives 80 on staves of 5.6 mm: a larger number of smaller spaces,
    // and the same size on paper.
    return static_cast<int16_t>(std::lround(height * referenceStaveHeight_ / current));
}

// Turns the stored distance into a signed height, positive upwards. With y = 32 and a stave height
// of 128, AboveStave gives 32, BelowStave -32, OverStaveHeight 160 and UnderStaveHeight -160.
int16_t TextStyle::GetDefaultY(const PartSelection& part, int staveHeight) const {
    const int16_t y = part.part == kFullScore ? position_.DefaultDy : position_.DefaultDyInParts;
    switch (snapType_) {
    case Snap::AboveStave:
    case Snap::PageBottom:
        return y;
    case Snap::BelowStave:
    case Snap::PageTop:
        return -y;
    case Snap::OverStaveHeight:
        return static_cast<int16_t>(staveHeight + y);
    case Snap::UnderStaveHeight:
        return static_cast<int16_t>(-(staveHeight + y));
    }
    // Reached for a value that Snap doesn't name, such as 0, which Read replaces only in files
    // from before 7.3.
    return 0;
}

std::array<int, 3> TextStyle::GetUsualHeights(const PartSelection& part, int staveHeight) const {
    const int usual = GetDefaultY(part, staveHeight);
    // A usual height of 40 and a size of 64 give 40, -40 and -104; the last one is lower by the
    // text's own height.
    return {usual, -usual, -usual - GetScaledSize(part)};
}

bool TextStyle::IsDefaultY(const PartSelection& part, int staveHeight, int y) const {
    if (y == kDynamicsOverSinger && GetId() == StyleIds::TextStaffExpression) return true;
    // Texts keep the score's height in parts that have none of their own.
    for (const PartSelection& view : {part, PartSelection()})
        for (const int usual : GetUsualHeights(view, staveHeight))
            if (y == usual) return true;
    // Heights listed in EarlierDy count as well, so a text at one of them passes as not moved.
    return std::ranges::find(position_.EarlierDy, y) != position_.EarlierDy.end();
}

bool TextStyle::IsCompatible(const TextStyle& other) const {
    // Bits outside this mask, such as Bold or Box, may differ.
    constexpr uint32_t kind = StaffText | AtNotes | Lyrics | LyricVerse | TimeSignatureText;
    return (flags_ & kind) == (other.flags_ & kind);
}

bool TextStyle::IsInterchangeable(const TextStyle& other) const {
    // Unlike IsCompatible, this compares MusicFont and ignores AtNotes and Lyrics, so neither test
    // implies the other.
    constexpr uint32_t kind = StaffText | MusicFont | LyricVerse | TimeSignatureText;
    return (flags_ & kind) == (other.flags_ & kind);
}

String TextStyle::IdPrefix() const {
    return IsStaffText() ? u"text.staff."_s : u"text.system."_s;
}

// Writes the style as the current score or part sees it. The order of the fields has to match
// Read.
void TextStyle::Serialize(ScoreOutStream& stream) const {
    StyleWithId::Serialize(stream);
    const PartSelection part(stream.GetCurrentPartId());
    const bool isScore = part.part == kFullScore;
    const int16_t height = isScore ? scoreHeight_ : partHeight_;
    // Formats before 4 get the size already scaled to the staves in force.
    stream.Int16(u"Height", stream.GetFormatVersion() >= 4 ? height : GetScaledSize(part));
    stream.Int32(u"Angle", angle_);
    stream.Text(u"FontName", fontName_);
    stream.UInt32(u"BBits", flags_);
    stream.UInt8(u"BoxTop", margins_.top);
    stream.UInt8(u"BoxBottom", margins_.bottom);
    stream.UInt8(u"BoxLeft", margins_.left);
    stream.UInt8(u"BoxRight", margins_.right);
    stream.Int32(u"Sizes", sizes_);
    stream.Int16(u"DefaultY", position_.DefaultDy);
    stream.Int16(u"DefaultX", position_.DefaultDx);
    stream.UInt8(u"Alignment", alignment_);
    stream.UInt8(u"SnapType", snapType_);
    stream.UInt8(u"RepeatType", repeatType_);
    stream.UInt8(u"Leading", leading_);
    stream.Text(u"MusicTerms", musicTerms_);
    stream.Bool(u"NotOn1stPage", notOnFirstPage_);
    stream.SizedSection([&] {
        stream.WriteKeyName(u"TypeOptions");
        position_.Write(stream);
        stream.EndLine();
        stream.Int16(u"PartHeight", partHeight_);
        stream.Float(u"OriginalStaveHeightInScore", referenceStaveHeight_);
        // Goes with Height above: when a part is written, its own height and flag take the score's
        // places.
        stream.Bool(u"FixedHeightInScore", isScore ? fixedInScore_ : fixedInParts_);
        stream.Bool(u"FixedHeightInParts", fixedInParts_);
    });
}

void TextStyle::Read(ScoreInStream& stream) {
    StyleWithId::Read(stream);
    stream.Int16(u"Height", scoreHeight_);
    stream.Int32(u"Angle", angle_);
    stream.Text(u"FontName", fontName_);
    stream.UInt32(u"BBits", flags_);
    stream.UInt8(u"BoxTop", margins_.top);
    stream.UInt8(u"BoxBottom", margins_.bottom);
    stream.UInt8(u"BoxLeft", margins_.left);
    stream.UInt8(u"BoxRight", margins_.right);
    stream.Int32(u"Sizes", sizes_);
    // Kept aside, because these two are used only for files from before 26.11; there they replace
    // what TypeOptions gave.
    int16_t x = 0;
    int16_t y = 0;
    stream.Int16(u"DefaultY", y);
    stream.Int16(u"DefaultX", x);
    stream.UInt8(u"Alignment", alignment_);
    stream.UInt8(u"SnapType", snapType_);
    stream.UInt8(u"RepeatType", repeatType_);
    stream.UInt8(u"Leading", leading_);
    stream.Text(u"MusicTerms", musicTerms_);
    stream.Bool(u"NotOn1stPage", notOnFirstPage_);
    stream.SizedSection([&] {
        if (stream.IsFrom(6, 4)) {
            stream.BeginKey(u"TypeOptions");
            position_.Read(stream);
            stream.EndKey();
        }
        // Files from before 15.4 have no height for parts, so parts start with the score's.
        partHeight_ = scoreHeight_;
        if (stream.IsFrom(15, 4)) stream.Int16(u"PartHeight", partHeight_);
        // Leaves only the section; the adjustments for older files below still run.
        if (!stream.IsFrom(16, 1)) return;
        stream.Float(u"OriginalStaveHeightInScore", referenceStaveHeight_);
        stream.Bool(u"FixedHeightInScore", fixedInScore_);
        stream.Bool(u"FixedHeightInParts", fixedInParts_);
    });

    if (!stream.IsFrom(7, 3) && static_cast<uint8_t>(snapType_) == 0) snapType_ = Snap::AboveStave;
    if (!stream.IsFrom(23, 1) && GetId() == StyleIds::TextStaff1stN2ndEndings) flags_ |= MusicFont;
    if (!stream.IsFrom(26, 11)) {
        position_.DefaultDx = position_.DefaultDxInParts = x;
        position_.DefaultDy = position_.DefaultDyInParts = y;
    }
    // The fields were filled directly and not through Change, so the version has to be raised
    // here.
    Invalidate();
}
