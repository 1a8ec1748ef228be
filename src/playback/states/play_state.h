#pragma once

#include "playback/effects/play_set.h"

#include <cstdint>

class Bar;
class Music;

// What playing carries along a stave from item to item and from bar to bar: the place that it has
// reached, and the effects that last. Copies stand on their own.
class PlayState {
public:
    explicit PlayState(const Music& music) : music_(music) {}
    virtual ~PlayState() = default;

    const Music& GetMusic() const { return music_; }

    void SetBar(const Bar* bar) { bar_ = bar; }
    const Bar& GetBar() const; // throws when there is none
    int GetBarNumber() const;  // 0 without a bar
    int32_t GetBarTime() const;
    int GetBarLength() const;
    // As items have it: kBarStart and kBarEnd too.
    void SetPosition(int16_t position) { position_ = position; }
    int16_t GetPosition() const { return position_; }
    PlayTime GetTime() const;

    virtual void Reset();

    PlaySet& GetActiveEffects() { return active_; }
    // Performs the effects of one place. Those that last stay here.
    void ProcessEffects(PlaySet effects, MIDIRenderer& renderer, bool sounds);
    void ExpireEffects(MIDIRenderer& renderer, bool sounds);
    void FinishEffects(MIDIRenderer& renderer); // whatever time they have left
    void FinishEffects(MIDIRenderer& renderer, bool (*areMeant)(const PlayEffect&));

protected:
    PlayState(const PlayState&) = default;

    virtual bool Perform(PlayEffect& effect, MIDIRenderer& renderer, bool sounds) = 0;
    virtual void Finish(PlayEffect&, MIDIRenderer&, bool /*sounds*/) {}

private:
    const Music& music_;
    const Bar* bar_ = nullptr;
    int16_t position_ = 0;
    PlaySet active_;
};
