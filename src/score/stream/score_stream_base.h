#pragma once

#include "core/text/chars.h"

#include <cstddef>
#include <cstdint>

// A version of the score file as one number, so that versions compare: FileVersion(27, 3).
constexpr uint32_t FileVersion(uint32_t major, uint32_t minor) {
    return major << 16 | minor;
}

// The editor writes the current form of the file and three older ones.
constexpr int kCurrentSaveKind = 4;
uint32_t SaveFormatVersion(int saveKind);

// What every score file says about its body, in its header.
enum StreamFlags : uint32_t {
    ObjectsCarryLengths = 0x01,
    Scrambled = 0x02,
    SeedPerRead = 0x04,
    Compressed = 0x08,
    WideStrings = 0x10,
    WrittenByEditor = 0x20,
};

// The byte sequence that a score file's body is combined with. Both directions are the same.
class ScoreScrambler {
public:
    static constexpr uint32_t kSeed = 0x9E3779B9; // fixed, so that equal scores give equal files
    static constexpr int kPreambleSize = 16;      // the seed between zeros
    static constexpr int kSeedOffset = 6;

    void Start(uint32_t seed) { state_ = seed; }
    void Apply(uint8_t* bytes, size_t count);

private:
    uint32_t state_ = kSeed;
};

// The shared objects of a score that others refer to by their position in the score's lists.
enum class ScoreList : uint8_t {
    Staves,
    Symbols,
    GraphicData,
    // Only in files from before styles had identifiers.
    TextStyles,
    LineStyles,
    ClefStyles,
    StaveTypes,
    Count
};

// What the two directions of the score file have in common.
//
// Objects store themselves as a sequence of named values. The file holds only the values: its order
// is the format, so a value is never left out, whatever it holds. The text form holds the names
// too.
//
// The operations for named values have the same names in both directions. A class can therefore
// tell its stored form once, for writing and for reading:
//
//     template <typename Stream, typename Self>
//     static void Fields(Stream& stream, Self& self) {
//         stream.Int16(u"Position", self.position_);
//         stream.PerPart(u"Dx", self.dx_); // with score/stream/part_map_stream.h
//         stream.SizedSection([&] { stream.Bool(u"Small", self.small_); });
//     }
//     void Serialize(ScoreOutStream& stream) const override { Fields(stream, *this); }
//     void Read(ScoreInStream& stream) { Fields(stream, *this); }
class ScoreStreamBase {
public:
    ScoreStreamBase(const ScoreStreamBase&) = delete;
    ScoreStreamBase& operator=(const ScoreStreamBase&) = delete;

    // The version of the file that is read or written.
    uint32_t GetFileVersion() const { return version_; }
    bool IsFrom(uint32_t major, uint32_t minor) const {
        return version_ >= FileVersion(major, minor);
    }
    // Before, scores referred to styles by their places in the file's lists.
    bool HasStyleIds() const { return IsFrom(16, 0); }
    bool HasStaveTypeIds() const { return IsFrom(21, 0); }
    bool HasIdsOf(ScoreList list) const {
        return list == ScoreList::StaveTypes ? HasStaveTypeIds() : HasStyleIds();
    }

    // The index in the score's bar list of the bar that is being read or written.
    uint16_t GetCurrentBar() const { return currentBar_; }
    void SetCurrentBar(int bar) { currentBar_ = static_cast<uint16_t>(bar); }

protected:
    ScoreStreamBase() = default;
    ~ScoreStreamBase() = default;

    uint32_t flags_ = 0;
    uint32_t version_ = 1;
    uint16_t currentBar_ = 0;
    ScoreScrambler scrambler_;
};
