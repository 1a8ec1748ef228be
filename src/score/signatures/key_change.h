#pragma once

#include <vector>

class MusicPainter;
class StaveContext;
struct DrawRequest;

// The accidentals that show a new key: naturals for those of the old key, then the sharps or flats
// of the new one.
struct KeyChange {
    struct Sign {
        int symbol;   // position in the score's symbols
        int position; // in half spaces up from the middle line
        int x;
    };

    std::vector<Sign> signs;
    int width = 0;
};

// Both keys as the stave shows them. Empty on tablature.
KeyChange LayOutKeyChange(const StaveContext& state, int oldSharps, int newSharps);
// A change that shows nothing gets a mark that is seen only with hidden objects. Answers the width.
int DrawKeyChange(int x, MusicPainter& painter, const StaveContext& state, int oldSharps,
                  int newSharps, const DrawRequest& request);
