#pragma once

#include "core/text/utf16_string.h"

#include <cstdint>

class TreeNode;

// What users choose once for the playback of all scores.
struct PlaybackPreferences {
    void Load(const TreeNode& section); // what is missing keeps its value
    void Store(TreeNode& section) const;

    // The click
    bool clickInRecord = true;
    bool clickOffbeats = true;
    bool clickUsesGroups = true;
    String clickHighPitchName = u"Hi Wood Block"; // a name of the drum notes
    String clickLowPitchName = u"Low Wood Block";

    // Sounds and the mixer
    int32_t listSoundsMode = 0;
    bool programNumbersFrom0 = true;
    bool linkedFaders = true;
    bool immediateProgramChanges = false;
    bool mixerUsesShortNames = false;
    bool useStaveDrumMap = true;
    int32_t exportResolution = 256; // of MIDI files, ticks to a crotchet

    // Devices and libraries
    bool usesSamplePlayer = true;    // from the next start on
    bool usesLibraryPlayback = true; // sample libraries play with their own articulations
    bool warnsOfFailure = true;      // of devices that can't be opened

    // What shows while the score plays
    bool followScore = true;
    bool showKeypad = false;
    bool ownZoom = true;
    int32_t zoomType = 1;
    float zoomFactor = 1;
    static constexpr int32_t kMostBeatsLookAhead = 1000;
    int32_t beatsLookAhead = 0;
};

PlaybackPreferences& GetPlaybackPreferences();
