#pragma once

#include "playback/libraries/vellomar_sounds_playback_manager.h"
#include "sounds/midi_device_type.h"

struct GPOPlaybackSettings;

// Plays scores with the GPO library: keys below an instrument's range choose its articulation, the
// modulation wheel makes sustained sounds louder, and velocity is their attack.
class GPOPlaybackManager : public VellomarSoundsPlaybackManager {
public:
    explicit GPOPlaybackManager(const GPOPlaybackSettings& settings); // they have to outlive it
    SoundLibrary GetLibraryKind() const override { return SoundLibrary::GPO; }
};
