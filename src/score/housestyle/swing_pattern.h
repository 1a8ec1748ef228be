#pragma once

#include "score/housestyle/style_with_id.h"

#include <vector>

// A rhythmic feel for playback: moves the beats of a repeating group away from their written places
// and stresses them. Time counts 1024 to a whole note.
class SwingPattern : public StyleWithId {
public:
    static constexpr int kPresetCount = 16;

    struct Result {
        int16_t position;
        int16_t duration;
        int32_t stress; // percent
    };

    SwingPattern() = default;
    // One of the built-in patterns; the nearest for numbers out of range.
    explicit SwingPattern(int preset);
    int TypeId() const override { return TypeCode::SwingPattern; }

    // When set, notes that start between the beats keep their place.
    bool GetSwingAsShorthand() const { return SwingAsShorthand_; }
    void SetSwingAsShorthand(bool on) { SwingAsShorthand_ = on; }
    int32_t GetPatternLength() const { return BeatDuration_ * NumBeats_; }

    // Scores choose themselves whether notes between the beats keep their place.
    Result Apply(int16_t position, int16_t duration, bool asShorthand) const;
    bool FitsTimeSignature(int numerator, int denominator) const;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
    // False for patterns from damaged files: notes are then played as written.
    bool IsComplete() const;

    bool SwingAsShorthand_ = false;
    int32_t BeatUnit_ = 4;
    int16_t BeatDuration_ = 256;
    int32_t NumBeats_ = 0;
    std::vector<int16_t> Offsets_;
    std::vector<int16_t> Durations_;
    std::vector<int16_t> Stresses_;
};

StyleId GetSwingPresetId(int preset);
int GetSwingPresetIndex(const StyleId& id); // 0 for an identifier that is no preset
// For scores older than 7.0, which kept how far the second quaver was delayed.
int SwingPresetFromLegacyAmount(int amount);
