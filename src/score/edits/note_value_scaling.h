#pragma once

class EditContext;
class Music;

// Writes the bars from the first to the last one in half of their note values, or in twice as long
// ones. Their time signatures go along, and so do metronome marks in them: the music sounds as fast
// as before. False, with nothing changed, when a note or a bar would be shorter or longer than any
// can be.
enum class NoteValueScale { Halve, Double };
bool ScaleNoteValues(Music& music, int firstBar, int lastBar, NoteValueScale scale,
                     const EditContext& edit);
