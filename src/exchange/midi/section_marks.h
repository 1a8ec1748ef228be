#pragma once

#include "score/music.h"

// The markers of a MIDI file that players call a place by: "A", "Verse 2", "Chorus". They become
// rehearsal marks; those of films ("The door slams") don't.
class SectionMarks {
public:
    explicit SectionMarks(Music& music) : music_(music) {}

    // In the order of the music. False for other names, which leave no mark.
    bool Add(const String& name, const BarPlace& place);

private:
    Music& music_;
    int lastLetter_ = -1;
};
