#pragma once

#include "score/bit_mask192.h"
#include "score/edit_context.h"
#include "score/notes/note_list.h"

#include <vector>

class NoteRest;
class StaveState;

// A note of a chord, and what became of it.
struct MovedNote {
    Note before;
    Note after;
};

// Edits of the selected parts of one chord or rest. NoteRestPart numbers the parts; when notes move
// within the chord, the selection moves with them.
class ChordEditor {
public:
    // The state of the stave at the chord.
    ChordEditor(NoteRest& chord, const BitMask192& selected, const StaveState& state,
                const BarEditContext& context);

    const BitMask192& GetSelected() const { return selected_; }
    const StaveState& GetState() const { return state_; }
    NoteRest& GetChord() const { return chord_; }
    // Notes that the last edit took to other pitches, or spelt anew; the lowest first.
    const std::vector<MovedNote>& GetMoved() const { return moved_; }

    // A chord without notes stays as a rest.
    void DeleteParts();
    // The stem, else the ties, else the articulations. False when there was nothing to flip.
    bool FlipParts();
    // Directions and colour as they come by themselves.
    void ResetDesign();
    // Offsets, of the context's part.
    void ResetPositions(bool horizontal, bool vertical);

    // Notes with unpitched heads stay. Within the key, altered notes stay altered.
    enum class Spelling { Chromatic, WithinKey, OfKey };
    void Transpose(int steps, int quarterTones, Spelling spelling, bool doubleAccidentals);
    void Respell(); // the next enharmonic spelling
    // Steps up or down from the highest or lowest selected note; the new note is selected alone.
    bool AddNoteAtInterval(int steps);
    void SelectNote(const Note& note); // alone
    // By an offset in 1/32 spaces, to the accidental in force on the new step.
    void DragNotesVertically(int offset);
    void MoveNotesBySteps(int steps); // lines, on tablature
    // The same on all staves at once: tablature follows the sound, and drums stay.
    void MoveWithOtherStaves(int steps);
    // The next notehead, or, on tablature, the next fret.
    void StepNotes(bool up);
    void DragParts(int dx, int dy);

    // In quarter tones. Asking for what is there takes it back: to the key, or out of sight.
    void SetAccidental(int accidental);
    void SetNoteStyle(int style);

private:
    bool IsSelected(int part, int note) const { return selected_.Test(part + note); }
    bool IsAnyTiePartSelected(int note) const;
    bool IsAnyNoteSelected() const;
    // Changes a copy of the notes, then stores it once.
    template <typename Change>
    void ChangeNotes(Change change);
    template <typename Change>
    void ChangeSelectedNotes(Change change);
    template <typename Change>
    void MoveSelectedNotes(Change change); // also to other steps
    void StoreMoved(const NoteList& staying, std::vector<MovedNote> moved);

    NoteRest& chord_;
    BitMask192 selected_;
    const StaveState& state_;
    BarEditContext context_;
    std::vector<MovedNote> moved_;
};
