#pragma once

#include "playback/libraries/vellomar_sounds_playback_processor.h"

struct GPOPlaybackSettings;

class Hairpin;
class Text;

// Hairpins and "cresc." lead to the next dynamic, or to a volume of their own; sustained notes
// swell with them.
class GPOHairpinProcessor : public VellomarSoundsPlaybackProcessor {
public:
    explicit GPOHairpinProcessor(const GPOPlaybackSettings& settings) : settings_(settings) {}
    void ProcessItem(const Item& item, StaveSoundState& state) override;

private:
    void FollowHairpin(const Hairpin& hairpin, StaveSoundState& state) const;
    void FollowWord(const Text& text, StaveSoundState& state) const;

    const GPOPlaybackSettings& settings_;
};
