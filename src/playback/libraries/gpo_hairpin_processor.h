#pragma once

#include "playback/libraries/vellomar_sounds_playback_processor.h"

struct GPOPlaybackSettings;

// Hairpins lead to the next dynamic, or to a volume of their own; sustained notes swell with them.
class GPOHairpinProcessor : public VellomarSoundsPlaybackProcessor {
public:
    explicit GPOHairpinProcessor(const GPOPlaybackSettings& settings) : settings_(settings) {}
    void ProcessItem(const Item& item, StaveSoundState& state) override;

private:
    const GPOPlaybackSettings& settings_;
};
