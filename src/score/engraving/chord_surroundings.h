#pragma once

#include "score/engraving/chord_layout.h"
#include "score/parts/part_selection.h"

#include <vector>

class Bar;
class Stave;

// From the start of a note to its end, in its bar.
struct SoundingSpan {
    int start;
    int end;
};

// What the chords of a stave meet there: its other voices, and notes that visit it from the staves
// beside. It says which way that leaves for their stems.
class SurroundingsFinder {
public:
    explicit SurroundingsFinder(const PartSelection& part) : part_(part) {}

    // The bar is that of the chord's own stave; previews stand in none.
    ChordSurroundings Find(const NoteRest& noteRest, const Bar& bar);

private:
    // What sounds beside the first voice in the current bar.
    struct Company {
        const Bar* bar = nullptr;
        std::vector<SoundingSpan> voices; // notes, rests and bar rests of the same stave
        std::vector<SoundingSpan> fromAbove;
        std::vector<SoundingSpan> fromBelow;
    };
    const Company& FindCompany(const Bar& bar);
    ChordSurroundings FindAtHome(const NoteRest& noteRest, const Bar& bar);
    ChordSurroundings FindOfVisitor(const NoteRest& noteRest, const Stave& host) const;

    PartSelection part_;
    Company company_;
};

// Whether the notes that visit a bar from one side take the place of a lower voice in that half of
// it: those from the stave below do, unless the hands cross.
bool AreVisitorsLower(const Bar& home, const Bar& host, int position, const PartSelection& part);
