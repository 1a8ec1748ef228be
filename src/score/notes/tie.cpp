/*
 * Changes, compares and stores how a tie looks, with most values held in maps that have a default
 * and overrides for single parts. The setters bring a value into its stored range and then write
 * it through SetForPart. Write and Read have to agree on the order of fields: from format 26.0 on
 * whole maps are read, while ReadOld turns the single values of earlier files into defaults. Both
 * ways of reading share ReadOldFlags, since the flag byte can occur in either.
 */
#include "score/notes/tie.h"

#include "score/items/type_codes.h"
#include "score/stream/part_map_stream.h"

#include <algorithm>
#include <limits>

namespace {

// Limits before the cast, which would otherwise wrap: 200 becomes 127, not -56.
int8_t LimitToInt8(int value) {
    return static_cast<int8_t>(std::clamp<int>(value, std::numeric_limits<int8_t>::min(),
                                               std::numeric_limits<int8_t>::max()));
}

template <typename T>
void SetForPart(PartMap<T>& map, T value, const PartSelection& part) {
    *PartValueRef<T>(map, part) = value;
}

} // namespace

void Tie::SetDy(int value, const PartSelection& part) {
    SetForPart(dy, LimitToInt8(value), part);
}

void Tie::SetMiddleDy(int value, const PartSelection& part) {
    // The division drops the remainder towards zero, so 7 is stored as 1 and GetMiddleDy gives
    // back 4. As the limit applies to the steps, the range is -512 to 508 units.
    SetForPart(middleDy, LimitToInt8(value / kMiddleStep), part);
}

// Resets offsets and shoulder only; the direction and the choice of a slide stay.
void Tie::ResetForPart(const PartSelection& part) {
    // The type is spelled out because a plain 0 is an int and would not match the map's type.
    SetForPart<int16_t>(lhDx, 0, part);
    SetForPart<int16_t>(rhDx, 0, part);
    SetForPart<int8_t>(dy, 0, part);
    SetForPart<int8_t>(middleDy, 0, part);
    SetForPart(shoulder, kDefaultShoulder, part);
}

bool Tie::HasPartValues(const PartSelection& part, const PartIdSet& removedParts) const {
    // In the full score, overrides of removed parts do not count. isSlide is left out, being one
    // value for the whole tie.
    const auto differs = [&](const auto& map) {
        return part.part == kFullScore ? map.HasOverrideOutside(removedParts)
                                       : map.HasOverride(part.part);
    };
    return differs(lhDx) || differs(rhDx) || differs(dy) || differs(middleDy) || differs(flipped) ||
           differs(shoulder);
}

void Tie::Write(ScoreOutStream& stream) const {
    stream.BeginObject(TypeCode::Tie);
    const bool current = stream.GetFormatVersion() >= kCurrentSaveKind;
    if (current) {
        stream.PerPart(u"LhDx", lhDx);
        stream.PerPart(u"RhDx", rhDx);
    } else {
        // The older form has one byte and no parts, so only the default is written, limited to
        // -128 to 127.
        stream.Int8(u"LhDx", LimitToInt8(lhDx.Default()));
        stream.Int8(u"RhDx", LimitToInt8(rhDx.Default()));
    }
    stream.PerPart(u"Dy", dy);
    stream.PerPart(u"MiddleDy", middleDy);
    stream.SizedSection([&] {
        // Bit 0 is the slide and bit 1 the direction, as ReadOldFlags takes them apart: a flipped
        // tie that is no slide gives 2.
        if (!current) stream.UInt8(u"TieFlags", isSlide | flipped.Default() << 1);
        stream.PerPart(u"Shoulder", shoulder);
        stream.Bool(u"IsSlide", isSlide);
        stream.PerPart(u"Flipped", flipped);
    });
    stream.EndObject();
}

void Tie::ReadOldFlags(ScoreInStream& stream) {
    uint8_t flags = 0;
    stream.UInt8(u"TieFlags", flags);
    isSlide = flags & 1;
    // A new map, so overrides that were there before are dropped.
    flipped = PartMap<bool>((flags & 2) != 0);
}

void Tie::Read(ScoreInStream& stream) {
    stream.BeginObject(TypeCode::Tie);
    if (stream.IsFrom(26, 0)) {
        stream.PerPart(u"LhDx", lhDx);
        stream.PerPart(u"RhDx", rhDx);
        stream.PerPart(u"Dy", dy);
        stream.PerPart(u"MiddleDy", middleDy);
        stream.SizedSection([&] {
            // Comes before the fields below, so that what they read replaces what the flags gave.
            if (stream.HasKey(u"TieFlags")) ReadOldFlags(stream);
            stream.PerPart(u"Shoulder", shoulder);
            stream.Bool(u"IsSlide", isSlide);
            stream.PerPart(u"Flipped", flipped);
        });
    } else {
        ReadOld(stream);
    }
    stream.EndObject();
}

// Files from before ties could differ between parts.
void Tie::ReadOld(ScoreInStream& stream) {
    int16_t left = 0, right = 0;
    int8_t wholeDy = 0, middle = 0;
    if (stream.IsFrom(15, 0)) {
        stream.Int16(u"LhDx", left);
        stream.Int16(u"RhDx", right);
    } else {
        // Before 15.0 these two offsets took one byte each, and the width read has to match.
        stream.Int8(u"LhDx", left);
        stream.Int8(u"RhDx", right);
    }
    stream.Int8(u"Dy", wholeDy);
    stream.Int8(u"MiddleDy", middle);
    lhDx = PartMap<int16_t>(left);
    rhDx = PartMap<int16_t>(right);
    dy = PartMap<int8_t>(wholeDy);
    middleDy = PartMap<int8_t>(middle);
    stream.SizedSection([&] {
        if (stream.IsFrom(2, 2)) ReadOldFlags(stream);
        // Stays as it is for files before 23.2, which have no shoulder.
        int32_t oldShoulder = kDefaultShoulder;
        if (stream.IsFrom(23, 2)) stream.Int32(u"Shoulder", oldShoulder);
        shoulder = PartMap<int32_t>(oldShoulder);
    });
}
