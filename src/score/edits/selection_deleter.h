#pragma once

#include "score/edit_context.h"

class Bar;
class Music;
class MusicSelectionList;
class NoteRest;
class Selection;
class SelectionRange;
class StaveBase;

// Deletes what is selected. Notes of voice 1 leave rests, so that its bars stay full.
class SelectionDeleter {
public:
    SelectionDeleter(Music& music, const EditContext& edit);

    // Single objects. Chords that lost notes stay selected.
    void DeleteObjects();
    // The content of a passage; WithBars: whole bars of all staves go too.
    enum class What { Content, WithBars };
    void DeletePassage(What what);
    // Staves go with their instruments.
    void DeleteStavesOfPassage();

private:
    void Delete(Selection& entry);
    void DeleteNotes(Selection& entry, NoteRest& noteRest);
    void ClearPart(const SelectionRange& range, int bar, int16_t from, int16_t to) const;

    Music& music_;
    MusicSelectionList& selection_;
    EditContext edit_;
};
