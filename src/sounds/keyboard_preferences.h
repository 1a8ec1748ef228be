#pragma once

#include "sounds/note_input_filter.h"
#include "sounds/string_channels.h"

#include <cstdint>

// How notes from a MIDI keyboard or guitar are understood, whether they are entered one by one or
// recorded.
struct KeyboardPreferences {
    bool playsWrittenPitch = false; // keys mean what stands in a transposing player's part
    bool usesStaveDrumMap = true;   // keys mean places of a drum stave, in place of sounds
    int32_t longestGap = 80;        // ms; later than that, a key begins another chord
    NoteInputFilter filter;
    StringChannels strings;
};
