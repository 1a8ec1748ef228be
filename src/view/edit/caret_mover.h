#pragma once

#include "view/caret_owner.h"

class EditContext;
class Item;
class Music;
class NoteRest;
class ScoreView;
class ScoreViewOwner;
class Stave;

// Moves the caret, where typed notes go. The main window keeps it.
class CaretMover {
public:
    explicit CaretMover(ScoreView& view);

    enum class Where {
        AtSelection,
        AfterSelection, // at it on a tablature, whose other strings may get their notes
        PastSelection,  // after it there, too
    };
    // Without a selection, to the start of the score.
    void PlaceAt(Where where, const EditContext& edit);
    // To the first bar that the window shows, else there too.
    void PlaceInSight(const EditContext& edit);
    // On a tablature: to the next string that the chord leaves free.
    void GoToFreeString(const NoteRest& chord, const EditContext& edit);
    bool IsOnShownStave() const;

    enum class Step { NextString, PreviousString, Left, Right };
    // By notes, and by the caret's step where notes are longer. What it comes to is selected when
    // that is wanted; on an empty place the note tool gets ready.
    void Move(Step step, bool selects, const EditContext& edit);

private:
    struct Place {
        int bar;
        int position;
    };
    int GetStep(const Stave& stave, const Place& place) const;
    Place FindLeft(const Stave& stave, Place from) const;
    Place FindRight(const Stave& stave, Place from, const EditContext& edit) const;
    void PrepareNoteTool(const Item* like, const EditContext& edit);
    int CountStrings(const Stave& stave, Place place) const;
    bool IsShown(int stave) const;
    void Set(Caret caret, int stave, Place place, const EditContext& edit);

    ScoreView& view_;
    ScoreViewOwner& owner_;
    Music& music_;
};

// Note input begins at the selection, and takes its settings from what is selected.
void StartNoteInput(ScoreView& view, const EditContext& edit);
void StopNoteInput(ScoreView& view);
// The note or rest that begins there, if one does.
void SelectAtCaret(ScoreView& view);
