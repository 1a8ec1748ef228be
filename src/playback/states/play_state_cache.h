#pragma once

#include "playback/render/midi_renderer.h"

#include <memory>
#include <vector>

// What the music of a stave leaves behind at any of its places: the sound in force, the volumes,
// the lines that run on. Working that out means following the stave from its start, so states on
// the way are kept.
class StavePlayStateCache {
public:
    explicit StavePlayStateCache(const Stave& stave) : stave_(stave) {}

    // Holds until the next call. Past the last bar, the last one answers.
    const StavePlayState& GetPlayState(int bar, int16_t position, MIDIRenderer& follower);
    void InvalidateFrom(int bar);

private:
    static constexpr int kInterval = 30; // bars from one kept state to the next

    std::unique_ptr<const StavePlayState> MakeState(int bar, MIDIRenderer& follower);

    const Stave& stave_;
    std::vector<std::unique_ptr<const StavePlayState>>
        kept_; // n: at the start of bar n * kInterval
    std::unique_ptr<const StavePlayState> barState_;
    std::unique_ptr<const StavePlayState> positionState_;
    int bar_ = -1; // of these two
    int16_t position_ = kBeforeBarStart;
};

// Those of all staves of a score.
class ScorePlayStateCache {
public:
    ScorePlayStateCache(const Music& music, std::unique_ptr<const StaveOutputs> outputs);

    const StavePlayState& GetPlayState(int stave, int bar, int16_t position);
    void OnScoreChanged(const EditContext& edit);

private:
    void Restart();

    const Music& music_;
    std::unique_ptr<const StaveOutputs> outputs_;
    std::unique_ptr<MIDIRenderer> follower_;
    std::vector<StavePlayStateCache> staves_;
};
