#pragma once

#include <vector>

class Note;
class NoteRest;
class StaveState;

// The accidentals that hold for a chord as the page is read: from left to right, on the stave that
// shows it, with all voices and nothing that is hidden. Notes that are typed go by the StaveState.
class ReadAccidentals {
public:
    // The state is that of the stave where the chord stands, at its place.
    ReadAccidentals(const NoteRest& chord, const StaveState& state);

    struct Sign {
        int accidental = 0;  // in quarter tones
        bool isClear = true; // false behind two signs at one place
    };
    // What holds for a note of the chord: that of its step, or its own where a tie leads to it.
    Sign FindInForce(const Note& note) const;
    // Another note at the same place has another pitch on that step.
    bool IsContradicted(const Note& note) const { return IsContradicted(chord_, note, beside_); }

private:
    using Chords = std::vector<const NoteRest*>;

    Sign FindLast(int step) const;
    int StepOf(const NoteRest& chord, const Note& note) const;
    bool IsContradicted(const NoteRest& chord, const Note& note, const Chords& around) const;
    bool HasSign(const NoteRest& chord, const Note& note) const;

    const NoteRest& chord_;
    const StaveState& state_;
    Chords before_; // in the bar, under the same key, from left to right
    Chords beside_; // itself among them
};
