#pragma once

#include "score/edit_context.h"
#include "score/notes/note_rest.h"

#include <cstdint>
#include <vector>

class Music;
class Stave;

// Enters notes at positions of the whole score: what step-time input, the note tools, paste and
// MIDI import have in common. Bars are added at the end when a note needs them, and notes that do
// not fit into their bar are tied over.
class NoteEntry {
public:
    struct Created {
        Bar* bar;
        NoteRest* noteRest;
    };
    using CreatedList = std::vector<Created>; // in the order of the music

    // Played notes are written as the key asks for; typed and clicked ones as they are given.
    enum class Spelling { ByKey, AsGiven };
    NoteEntry(Music& music, Stave& stave, const EditContext& edit,
              Spelling spelling = Spelling::ByKey)
        : music_(music), stave_(stave), edit_(edit), spelling_(spelling) {}

    // A chord with all settings of the model, over whatever it covers. Its notes are written as the
    // stave asks for.
    CreatedList InsertNoteRest(const NoteRest& model, int32_t position);
    // Adds a note to whatever the voice holds for that time.
    CreatedList AddNote(const Note& note, uint8_t voice, int32_t position, int32_t length);

    // Makes sure that a bar holds the position.
    struct Place {
        Bar* bar;
        int16_t position;
    };
    Place GetBarAtPosition(int32_t position);

private:
    bool Insert(const NoteRest& model, const Place& place, CreatedList& created);
    void InsertSpan(const NoteRest& model, const Place& place, int length, bool tieOn,
                    CreatedList& created);
    void Fit(NoteList& notes, const Place& place) const;

    Music& music_;
    Stave& stave_;
    EditContext edit_;
    Spelling spelling_;
};

// Where a note that is typed or clicked in a voice begins: between the notes of another voice's
// tuplet, only tiny rests would lead to it, so it goes to the start of the tuplet.
int16_t FindEntryPosition(const Bar& bar, int16_t position, uint8_t voice);

// Notes end with the tuplet that they are put into.
void FitIntoTuplet(const Bar& bar, int16_t position, NoteRest& noteRest);
// The same for one that is typed or clicked, whose song gets the bars that it reaches into. Answers
// where in the score it begins.
int32_t FitTypedNote(Music& music, const Bar& bar, int16_t position, NoteRest& noteRest,
                     const EditContext& edit);
