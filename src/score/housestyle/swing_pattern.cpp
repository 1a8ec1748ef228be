/*
 * Holds the built-in swing feels and works out when a note is played under one. A pattern is a
 * group of equal written beats, each with a played offset from the start of the group and a
 * stress; Apply finds the beat that a note falls in and moves its start. Presets are known by
 * identifier, by index and, in old scores, by a delay, and the functions here turn one into
 * another. Read also brings patterns from older files up to date.
 */
#include "score/housestyle/swing_pattern.h"

#include "core/maths.h"
#include "core/resources/res_id.h"
#include "score/bars/bar_position.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

#include <algorithm>

namespace {

constexpr int kMostBeats = 4;
constexpr int kFirstNameText = 14200;

// Offsets count from the start of the group in 1/1024 of a whole note and rise from beat to beat;
// stresses are percentages. The arrays hold at most kMostBeats values, of which the first beats
// count.
struct Preset {
    int beats;
    int unit;
    bool asShorthand;
    int16_t offsets[kMostBeats];
    int16_t stresses[kMostBeats];
};

// In the order of StyleIds::SwingPatterns().
constexpr Preset kPresets[SwingPattern::kPresetCount] = {
    {0, 0, true, {}, {}},
    {2, 8, true, {0, 145}, {105, 95}},
    {2, 8, true, {0, 154}, {105, 95}},
    {2, 8, true, {0, 165}, {105, 95}},
    {2, 8, true, {0, 170}, {105, 92}},
    {2, 16, true, {0, 76}, {105, 95}},
    {2, 16, true, {0, 85}, {105, 95}},
    {2, 8, true, {0, 192}, {105, 95}},
    {2, 8, true, {0, 170}, {100, 100}},
    {3, 4, false, {0, 230, 514}, {110, 90, 100}},
    {3, 4, false, {0, 199, 514}, {110, 80, 90}},
    {4, 16, false, {0, 68, 130, 200}, {120, 80, 80, 120}},
    {4, 8, true, {0, 128, 256, 384}, {110, 95, 105, 95}},
    {4, 8, true, {0, 128, 256, 384}, {116, 92, 108, 92}},
    {4, 16, true, {0, 62, 121, 182}, {88, 88, 112, 112}},
    {4, 8, false, {0, 124, 248, 384}, {110, 95, 105, 95}},
};

int InRange(int preset) {
    return std::clamp(preset, 0, SwingPattern::kPresetCount - 1);
}

} // namespace

StyleId GetSwingPresetId(int preset) {
    return StyleIds::SwingPatterns()[InRange(preset)];
}

int GetSwingPresetIndex(const StyleId& id) {
    // Cut to the presets, so that the result can always be used as an index into kPresets.
    const auto ids = StyleIds::SwingPatterns().first(SwingPattern::kPresetCount);
    const auto place = std::find(ids.begin(), ids.end(), id);
    return place == ids.end() ? 0 : static_cast<int>(place - ids.begin());
}

int SwingPresetFromLegacyAmount(int amount) {
    constexpr struct {
        int amount;
        // The amount is the delay past the even quaver at 128: 17 gives 145, the second offset of
        // preset 1. Both 4 and 8 have 170, but 42 means 8, which stresses its beats evenly.
        // Amounts that aren't listed give 0, no swing.
        int preset;
    } amounts[] = {{17, 1}, {26, 2}, {37, 3}, {42, 8}, {64, 7}};
    for (const auto& known : amounts)
        if (known.amount == amount) return known.preset;
    return 0;
}

SwingPattern::SwingPattern(int preset)
    : StyleWithId(GetSwingPresetId(preset), String(ResId(kFirstNameText + InRange(preset)))) {
    const Preset& data = kPresets[InRange(preset)];
    SetCompulsory(true);
    SwingAsShorthand_ = data.asShorthand;
    BeatUnit_ = data.unit;
    // The first preset has unit 0, which must not be divided by.
    BeatDuration_ = static_cast<int16_t>(data.unit ? kWholeNote / data.unit : 0);
    NumBeats_ = data.beats;
    Offsets_.assign(data.offsets, data.offsets + data.beats);
    Stresses_.assign(data.stresses, data.stresses + data.beats);
    // A beat lasts until the next one is played, the last until the end of the group: offsets 0,
    // 230 and 514 in a length of 768 give 230, 284 and 254. GetPatternLength needs BeatDuration_
    // and NumBeats_ to be set by now.
    for (int beat = 0; beat < data.beats; ++beat) {
        const int next = beat + 1 < data.beats ? Offsets_[beat + 1] : GetPatternLength();
        Durations_.push_back(static_cast<int16_t>(next - Offsets_[beat]));
    }
}

bool SwingPattern::IsComplete() const {
    // Apply divides by the beat duration and indexes both arrays by beat, so it relies on this
    // check. Durations_ is left out, as Apply takes the distances from the offsets.
    const size_t beats = static_cast<size_t>(NumBeats_);
    return NumBeats_ > 0 && BeatDuration_ > 0 && Offsets_.size() >= beats &&
           Stresses_.size() >= beats;
}

SwingPattern::Result SwingPattern::Apply(int16_t position, int16_t duration,
                                         bool asShorthand) const {
    const Result asWritten = {position, duration, 100};
    if (GetId() == StyleIds::SwingNone || !IsComplete()) return asWritten;

    const int length = GetPatternLength();
    // With preset 1 the length is 256. A quaver at 384 has place 128 in the group that starts at
    // 256, so it is beat 1 and is played at 256 + 145 = 401, for 111 instead of 128.
    const int place = Modulo(position, length);
    const int start = position - place;
    const int beat = place / BeatDuration_;
    const int inside = place % BeatDuration_;

    int played = start + Offsets_[beat];
    // The caller's choice counts here, not SwingAsShorthand_. Without shorthand the note keeps its
    // share of the stretched beat, rounded: in preset 1, 64 lies halfway through a beat of 145 and
    // becomes 73.
    if (inside > 0) {
        if (asShorthand) return asWritten;
        const int next = beat + 1 < NumBeats_ ? Offsets_[beat + 1] : length;
        played += ((next - Offsets_[beat]) * inside + BeatDuration_ / 2) / BeatDuration_;
    }
    // The note keeps its end.
    return {static_cast<int16_t>(played), static_cast<int16_t>(position + duration - played),
            Stresses_[beat]};
}

bool SwingPattern::FitsTimeSignature(int numerator, int denominator) const {
    // Longer beats than the pattern's fit whatever their number, shorter ones don't. With equal
    // units the bar must hold whole groups: two quavers fit 6/8 but not 3/8.
    if (denominator != BeatUnit_) return denominator < BeatUnit_;
    return NumBeats_ > 0 && numerator % NumBeats_ == 0;
}

// One list for both directions keeps reading and writing in the same order; Self is const when
// writing.
template <typename Stream, typename Self>
void SwingPattern::Fields(Stream& stream, Self& self) {
    stream.Bool(u"SwingAsShorthand", self.SwingAsShorthand_);
    stream.Int32(u"BeatUnit", self.BeatUnit_);
    stream.Int16(u"BeatDuration", self.BeatDuration_);
    stream.Int32(u"NumBeats", self.NumBeats_);
    stream.Int16Array(u"Offsets", self.Offsets_);
    stream.Int16Array(u"Durations", self.Durations_);
    stream.Int16Array(u"Stresses", self.Stresses_);
    stream.SizedSection([] {});
}

void SwingPattern::Serialize(ScoreOutStream& stream) const {
    StyleWithId::Serialize(stream);
    if (!stream.HasStyleIds()) stream.Int32(u"PresetType", GetSwingPresetIndex(GetId()));
    Fields(stream, *this);
}

void SwingPattern::Read(ScoreInStream& stream) {
    StyleWithId::Read(stream);
    if (!stream.IsFrom(16, 0)) {
        int32_t preset = 0;
        stream.Int32(u"PresetType", preset);
        SetId(GetSwingPresetId(preset));
    }
    Fields(stream, *this);

    if (GetId() == StyleIds::SwingFunk) SwingAsShorthand_ = false;
    // Has to come before the name is filled in, which is looked up by the identifier.
    if (!stream.IsFrom(21, 4) && GetId() == StyleIds::Swing16thsDotted)
        SetId(StyleIds::Swing8thsDotted);
    // Early scores were made before the presets had names.
    const int preset = GetSwingPresetIndex(GetId());
    if (GetName().IsEmpty() && preset >= 0) SetName(ResId(kFirstNameText + preset));
}
