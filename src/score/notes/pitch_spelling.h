#pragma once

class FretChooser;
class Note;
class NoteList;
class StaveState;

// Which step a pitch is written on, under the key, the transposition and the accidentals in force.
// Pitches are in quarter tones.
int SpellPitch(const StaveState& state, int pitch);
// A whole chord at once, with sharps or flats as its notes ask for together. The notes keep their
// order, which no longer has to be that of their steps.
void SpellChord(const StaveState& state, NoteList& notes);
// The nearest step on which the pitch needs no accidental beyond the limit.
int FindStepWithin(const StaveState& state, int pitch, int step, int limit);

// For the strings that are there, as the user likes to play.
FretChooser MakeFretChooser(const StaveState& state);
// A note that comes from elsewhere (a MIDI key, another stave) gets its step. On tablature it gets
// its string when the edit ends, and all that sounds with it is there.
void FitNote(const StaveState& state, Note& note);
void FitNotes(const StaveState& state, NoteList& notes);

// A note typed by its letter (0 is C), in the octave that is nearest to the previous pitch.
Note PlaceTypedNote(const StaveState& state, int letter, int previousPitch);
