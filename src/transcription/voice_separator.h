#pragma once

#include "transcription/part_divider.h"
#include "transcription/played_note.h"

class DrumPlaces;

// Puts the notes of a stave into voices, bar after bar. One is enough as long as its chords follow
// each other; where notes go on over others there are two, with their stems up and down.
class VoiceSeparator : private PartDivider {
public:
    // For music that was written: its lines keep their voices, also over rests and barlines.
    void KeepLines() { keepsLines_ = true; }

    // The notes of one bar, by start, in time. What goes on over the barline keeps its voice.
    void Separate(std::span<PlayedNote> notes, int32_t barEnd);
    // Those of a percussion stave: hands above, feet below.
    static void SeparateDrums(std::span<PlayedNote> notes, const DrumPlaces& drums);

private:
    float Judge(const Places& before, const Moment& moment, size_t split) const override;

    bool keepsLines_ = false;
    Places places_; // at the end of the bar before
};
