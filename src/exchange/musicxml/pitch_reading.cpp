/*
 * Turns a note's letter, octave and semitones into whole steps and quarter tones, limiting each
 * number first so that odd input still gives a pitch.
 */
#include "exchange/musicxml/pitch_reading.h"

#include "core/text/text.h"
#include "score/notes/note.h"

#include <algorithm>
#include <cmath>

int ReadStep(const String& letter, int octave) {
    constexpr int kHighestOctave = 9;
    const int step = String(u"CDEFGAB").FindFirst(letter.At(0));
    return FoldStep(std::max(step, 0) +
                    kStepsInOctave * (std::clamp(octave, -1, kHighestOctave) + 1));
}

// NaN is caught first, as clamping lets it through. A value of 1.5 gives 3.
int ReadAlteration(float semitones) {
    constexpr float kMost = 3;
    return std::isnan(semitones)
               ? 0
               : static_cast<int>(std::lround(2 * std::clamp(semitones, -kMost, kMost)));
}
