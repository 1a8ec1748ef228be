#pragma once

#include "score/lines/slur_anchor.h"

#include <cstdint>
#include <vector>

class DrawnStaveState;
class MusicPainter;
class NoteRest;
struct SystemColumns;

// The ties that have started and not yet ended while a stave is drawn from left to right. They lead
// to the chord that holds their note on, wherever that is.
class TiesInProgress {
public:
    struct Place {
        int32_t end = 0; // of its note, in the score
        int startX = 0;
        int endGap = 0; // from the next chord's edge
        int y = 0;
        bool above = false;
        int headEnd = 0; // x behind the note's head, and its y
        int headY = 0;
        bool entersEnding = false; // from before a repeat's endings: its start is not seen here
        bool isElsewhere = false;  // its note stands on the stave beside, where these are the signs
        StaveSigns* signsThere = nullptr;
    };
    // startedBefore: it comes from an earlier system.
    void Add(const NoteRest& noteRest, int noteIndex, const Place& place,
             bool startedBefore = false);
    // Slurs stay outside the ties of their notes.
    void MarkChords(std::vector<SlurAnchor>& chords, const SystemColumns& system) const;
    // All that reach the system, at its end. Those that run on wait for the next one.
    void Draw(const std::vector<SlurAnchor>& chords, const SystemColumns& system,
              MusicPainter& painter, DrawnStaveState& state);
    bool IsEmpty() const { return ties_.empty(); }

private:
    struct Tie {
        const NoteRest* noteRest;
        int noteIndex;
        Place place;
        bool startedBefore = false;
    };
    class Drawer;

    std::vector<Tie> ties_;
};
