#pragma once

#include "playback/libraries/vellomar_sounds_playback_processor.h"

class NoteRest;
class TrillLine;

// Slurred music is played legato.
class GPOSlurProcessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;
};

// Trills that the library has a sound for are played with it, all others legato.
class GPOTrillProcessor : public VellomarSoundsPlaybackProcessor {
public:
    void ProcessItem(const Item& item, StaveSoundState& state) override;

private:
    static bool PlayLineWithSound(const TrillLine& trill, StaveSoundState& state);
    static void PlaySymbolWithSound(const Item& symbol, StaveSoundState& state);
};

// Instruments with sounds for trills and rolls.
bool HasTrillSounds(const StaveSoundState& state);
