#pragma once

#include "playback/libraries/vellomar_sounds_playback_processor.h"

class NoteRest;
struct GPOPlaybackSettings;

// Short notes sound as their bow is moved.
class GPOUpDownBowPreprocessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;
};
class GPOUpDownBowPostprocessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;
};

// Tremolos too fast to be counted, and rolls, have a sound of their own.
class GPOTremoloProcessor : public VellomarSoundsPlaybackProcessor {
public:
    explicit GPOTremoloProcessor(const GPOPlaybackSettings& settings) : settings_(settings) {}
    void ProcessItem(const Item& item, StaveSoundState& state) override;

private:
    const GPOPlaybackSettings& settings_;
};

// Harmonics of the harp.
class GPOHarmonicsProcessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;
};

// The velocity of sustained sounds is how they are attacked; dynamics are not in it. All others are
// played as loud as ever.
class GPONoteVelocitiesProcessor : public VellomarSoundsPlaybackProcessor {
public:
    explicit GPONoteVelocitiesProcessor(const GPOPlaybackSettings& settings)
        : settings_(settings) {}
    void ProcessItem(const Item& item, StaveSoundState& state) override;

private:
    int GetAttack(const NoteRest& chord, const StaveSoundState& state) const;
    void SendLiveVolume(int velocity, const NoteRest& chord, StaveSoundState& state) const;

    const GPOPlaybackSettings& settings_;
};
