#pragma once

#include "score/notes/duration.h"

#include <vector>

class BeamGroups;

// How a time is written down: in note values that follow the beats of a bar, or, inside a tuplet,
// in values that follow its start. Positions are notated ones.
class RhythmNotation {
public:
    explicit RhythmNotation(const BeamGroups& meter, int barLength)
        : meter_(&meter), length_(barLength) {}
    static RhythmNotation InTuplet(int notatedLength) { return RhythmNotation(notatedLength); }

    // The longest value that a note may have there. Within a beat it has to start on a multiple of
    // its half; across beats it has to start and end where beats do, or in the middle of simple
    // ones.
    NoteValue ChooseNote(int from, int to) const;

    struct Piece {
        int position;
        NoteValue value;
        int GetEnd() const { return position + value.Duration(); }
    };
    std::vector<Piece> SplitNote(int from, int to) const;
    // Two dotted beats can share a rest, as simple ones always do.
    enum class DottedBeats { Apart, Joined };
    std::vector<Piece> GetRests(int from, int to, DottedBeats beats = DottedBeats::Apart) const;

private:
    explicit RhythmNotation(int length) : length_(length) {}

    const BeamGroups* meter_ = nullptr; // null: inside a tuplet
    int length_;
};
