#pragma once

#include "score/staves/stave_state.h"

#include <map>

class Stave;

// Reads the notes of a stave: they say where they stand, and not how that sounds. Accidentals last
// to the end of their bar, as for players.
class ScanPitches {
public:
    explicit ScanPitches(const Stave& stave);
    void StartBar(int bar);
    void PassClef(const Item& clef);
    Note Read(int noteByte);

private:
    const Stave& stave_;
    StaveState state_; // since the last clef or barline
    std::map<int, int> accidentals_; // written in this bar, in quarter tones, by step
};
