/*
 * Stores values that can differ between parts and reads them back, as a plain run of bytes or as a
 * tree of names. PerPart opens the key and hands the map to WritePartMap or ReadPartMap, which
 * pass single values on to the WriteValue and ReadValue overloads. Bytes carry no names, so both
 * directions must take the same items in the same order and widths. The text form puts a frame of
 * names around the value, and the reader looks for that frame before it looks for overrides.
 */
#pragma once

#include "core/text/text.h"
#include "score/parts/part_map.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

// How values that differ between parts are stored: the value of the part that is written (mostly
// the full score), then a list of part numbers and values.
//
// One value is written by WriteValue and read by ReadValue. Records of your own get theirs beside
// the record, with the same arguments.

inline void WriteValue(ScoreOutStream& stream, bool value) {
    stream.WriteBool(value);
}
inline void WriteValue(ScoreOutStream& stream, int8_t value) {
    stream.WriteInt8(value);
}
inline void WriteValue(ScoreOutStream& stream, uint8_t value) {
    stream.WriteUInt8(value);
}
inline void WriteValue(ScoreOutStream& stream, int16_t value) {
    stream.WriteInt16(value);
}
inline void WriteValue(ScoreOutStream& stream, uint16_t value) {
    stream.WriteUInt16(value);
}
inline void WriteValue(ScoreOutStream& stream, int32_t value) {
    stream.WriteInt32(value);
}
inline void WriteValue(ScoreOutStream& stream, uint32_t value) {
    stream.WriteUInt32(value);
}
inline void WriteValue(ScoreOutStream& stream, float value) {
    stream.WriteFloat(value);
}
inline void WriteValue(ScoreOutStream& stream, const String& value) {
    stream.WriteString(value);
}
// The old value goes in as the fallback, so a tree that lacks this value leaves it as it was.
inline void ReadValue(ScoreInStream& stream, bool& value) {
    value = stream.ReadBool(value);
}
inline void ReadValue(ScoreInStream& stream, int8_t& value) {
    value = stream.ReadInt8(value);
}
inline void ReadValue(ScoreInStream& stream, uint8_t& value) {
    value = stream.ReadUInt8(value);
}
inline void ReadValue(ScoreInStream& stream, int16_t& value) {
    value = stream.ReadInt16(value);
}
inline void ReadValue(ScoreInStream& stream, uint16_t& value) {
    value = stream.ReadUInt16(value);
}
inline void ReadValue(ScoreInStream& stream, int32_t& value) {
    value = stream.ReadInt32(value);
}
inline void ReadValue(ScoreInStream& stream, uint32_t& value) {
    value = stream.ReadUInt32(value);
}
inline void ReadValue(ScoreInStream& stream, float& value) {
    value = stream.ReadFloat(value);
}
// Takes no fallback: a text that a tree lacks becomes empty.
inline void ReadValue(ScoreInStream& stream, String& value) {
    value = stream.ReadString();
}

// A list is a value too: its count, then its elements.
template <typename T>
void WriteValue(ScoreOutStream& stream, const std::vector<T>& values) {
    stream.BeginUnnamedList(values.size());
    for (const T& value : values) {
        stream.WriteIndent();
        WriteValue(stream, value);
        stream.EndLine();
    }
    stream.EndList();
}
template <typename T>
void ReadValue(ScoreInStream& stream, std::vector<T>& values) {
    // Cleared before the count is known, so a list that a tree lacks ends up empty and not as it
    // was.
    values.clear();
    const int32_t count = stream.BeginUnnamedList();
    for (int32_t i = 0; i < count; ++i) {
        stream.BeginListItem(i);
        T value{};
        ReadValue(stream, value);
        values.push_back(std::move(value));
        stream.EndListItem();
    }
    stream.EndList();
}

template <typename T>
void WritePartMap(ScoreOutStream& stream, const PartMap<T>& map) {
    // Older forms of the file know no parts.
    const bool hasParts = stream.GetFormatVersion() > 3;
    const bool hasFrame = hasParts && stream.IsTextForm();
    if (hasFrame) {
        stream.BeginUnnamedList(2);
        stream.WriteKeyName(u"__PartMapDefault");
    }
    WriteValue(stream, map.Get(stream.GetCurrentPartId()));
    if (hasFrame) stream.EndLine();
    if (!hasParts) return;

    const auto isWritten = [&](int32_t part) {
        // While a part is the current one, no override is written; for the full score, those of
        // the parts in GetPartIds are left out.
        return stream.GetCurrentPartId() == kFullScore && !stream.GetPartIds().Contains(part);
    };
    size_t count = 0;
    // Counted first because the count stands before the items. The loop below has to pick them by
    // the same test.
    for (const auto& entry : map.Overrides())
        count += isWritten(entry.part);
    // A text can leave out an empty list, as its reader looks for the name. Other forms get the
    // list even with a count of 0, since their reader can't ask for names.
    if (count > 0 || !stream.IsTextForm()) {
        // Number and value are items of their own, so three overrides make 6 items.
        stream.BeginList(u"PartMapOverrides", 2 * count);
        for (const auto& entry : map.Overrides()) {
            if (!isWritten(entry.part)) continue;
            stream.Int32(u"PartID", entry.part);
            stream.WriteKeyName(u"PartValue");
            WriteValue(stream, entry.value);
            stream.EndLine();
        }
        stream.EndList();
    }
    if (hasFrame) stream.EndList();
}

// The current key of the stream is the map's.
template <typename T>
void ReadPartMap(ScoreInStream& stream, PartMap<T>& map) {
    const bool hasFrame = stream.HasKey(u"__PartMapDefault"); // older texts hold a plain value
    T value = map.Default();
    if (hasFrame) stream.BeginKey(u"__PartMapDefault");
    ReadValue(stream, value);
    if (hasFrame) stream.EndKey();
    map = PartMap<T>(std::move(value));

    // A file has no names to ask for, so there the version decides.
    const bool hasOverrides = stream.IsTreeNodeMode()
                                  ? hasFrame && stream.HasKey(u"PartMapOverrides")
                                  : stream.IsFrom(12, 0);
    if (!hasOverrides) return;
    const int32_t count = stream.BeginList(u"PartMapOverrides");
    // Items go in pairs: a count of 4 gives i = 0 and 2.
    for (int32_t i = 0; i + 1 < count; i += 2) {
        stream.BeginListItem(i);
        int32_t part = stream.ReadInt32(kFullScore);
        stream.EndListItem();
        stream.BeginListItem(i + 1);
        T own{};
        ReadValue(stream, own);
        stream.EndListItem();
        // The value is read even if its part is dropped, since in a file the next item starts
        // behind it.
        if (stream.TranslatePartId(part)) map.Set(PartSelection(part), std::move(own));
    }
    stream.EndList();
}

template <typename T>
void ScoreOutStream::PerPart(const WChar* key, const PartMap<T>& map) {
    WriteKeyName(key);
    WritePartMap(*this, map);
    EndLine();
}

// When a tree lacks the key, a map of numbers is built anew from its own default.
template <typename T>
void ScoreInStream::PerPart(const WChar* key, PartMap<T>& map) {
    BeginKey(key);
    ReadPartMap(*this, map);
    EndKey();
}
