#pragma once

#include "score/playback/midi_patch.h"

// A sound that a note has instead of its stave's, and a channel that can play it.
struct OtherSound {
    static constexpr int kNone = -1;

    MIDIPatch patch;
    int channel = kNone; // none: the note sounds as its stave does

    bool IsUsed() const { return channel != kNone; }
};
