#pragma once

#include "playback/states/play_state.h"
#include "score/signatures/meter.h"

#include <optional>
#include <vector>

class SwingPattern;

// Where playing stands on the system stave: what all staves share.
class MeterPlayState : public PlayState {
public:
    static constexpr double kFirstTempo = 100; // quarter notes a minute

    using PlayState::PlayState;

    void Reset() override;

    const Meter& GetMeter() const { return meter_; }
    void SetMeter(const Meter& meter) { meter_ = meter; }

    // At a position of the bar at hand. Null: notes are played where they are written.
    const SwingPattern* GetSwing(int position) const;
    void SetSwing(const SwingPattern* swing, int position) { swings_.push_back({position, swing}); }

    // What "a tempo" goes back to.
    double GetMarkedTempo() const { return markedTempo_; }
    void SetMarkedTempo(double tempo) { markedTempo_ = tempo; }
    // What "Tempo I" goes back to. One text can have several marks, as "Allegro, q = 132".
    double GetFirstMarkedTempo() const { return firstMarkedTempo_; }
    void NoteTempoMark(const PlayTime& time, double tempo);
    // The next tempo mark is the song's first one. It swings as the whole score does.
    void BeginSong();

    // Lets changes of tempo go on, from where they were left to the position.
    void BeginBar(int position);
    void ApplyTempoSlopes(MIDIRenderer& renderer, int position);
    void EndTempoSlopes() { GetActiveEffects().Clear(); }
    void EndTempoSlopesBefore(const PlayTime& time) {
        GetActiveEffects().RemoveIf(
            [&](const auto& effect) { return !(effect->GetTime() == time); });
    }

private:
    bool Perform(PlayEffect& effect, MIDIRenderer& renderer, bool sounds) override {
        return effect.PerformOnMeter(*this, renderer, sounds);
    }

    Meter meter_;
    struct SwingChange {
        int position = 0;
        const SwingPattern* swing = nullptr;
    };
    std::vector<SwingChange> swings_{{}}; // of the bar; the first is the one that it begins with
    double markedTempo_ = kFirstTempo;
    double firstMarkedTempo_ = kFirstTempo;
    std::optional<PlayTime> firstMark_;
    int applied_ = 0;
};
