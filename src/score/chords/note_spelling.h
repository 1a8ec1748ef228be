#pragma once

// The 17 ways to spell a note that chord names know, numbered from C to B: their names are those of
// ChordTypeTable::GetNoteNames. C flat, F flat, E sharp and B sharp go by the names of their
// neighbours.
namespace NoteSpelling {

int GetPitchClass(int spelling); // in quarter tones above C; 0 for none

int Transpose(int spelling, int steps, int quarterTones);
// By steps of a key, which tells the accidentals. The note keeps what it has beyond the key.
int MoveWithinKey(int spelling, int steps, int sharps);
// Any accidentals are taken, in quarter tones: C double sharp is D.
int FromNote(int step, int accidental);

} // namespace NoteSpelling
