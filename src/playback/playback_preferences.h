#pragma once

#include "playback/libraries/gpo_playback_settings.h"
#include "playback/render/click_notes.h"

#include <cstdint>

// What users choose once for the playback of all scores.
struct PlaybackPreferences {
    ClickStyle click{};
    bool clickInRecord = true;

    // Sounds and the mixer
    int32_t listSoundsMode = 0;
    bool programNumbersFrom0 = true;
    bool linkedFaders = true;
    bool immediateProgramChanges = false;
    bool mixerUsesShortNames = false;
    // Ticks to a crotchet in MIDI files, which count up to 15 bits.
    static constexpr int32_t kCoarsestExport = 24;
    static constexpr int32_t kFinestExport = 32767;
    int32_t exportResolution = 256;

    // Devices and libraries
    bool usesSamplePlayer = true;    // from the next start on
    bool usesLibraryPlayback = true; // sample libraries play with their own articulations
    GPOPlaybackSettings gpo{};
    bool warnsOfFailure = true; // of devices that can't be opened

    // What shows while the score plays
    bool followScore = true;
    bool showKeypad = false;
    bool ownZoom = true;
    int32_t zoomType = 1;
    float zoomFactor = 1;
    static constexpr int32_t kMostBeatsLookAhead = 1000;
    int32_t beatsLookAhead = 0;
};
