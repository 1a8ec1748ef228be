#pragma once

#include "score/edit_context.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"

class Bar;
class NoteRest;
class StaveState;

// Reads and sets the numbered properties of one chord or rest; many are those of one of its notes.
class NoteProperties {
public:
    // Without a state of the stave, accidentals are told and set as if the key had none.
    NoteProperties(NoteRest& noteRest, int note, const StaveState* state,
                   const BarEditContext& context);

    static ItemTypeSet GetIds(const NoteRest& noteRest);
    // Of a single note, not of the chord.
    static bool IsOfNote(int id);
    // Empty when the property means nothing here.
    ItemCreateSpec Get(int id) const;
    // Longer durations take the place of what follows in the bar, and shorter ones leave rests.
    void Set(const ItemCreateSpec& value);

private:
    ItemCreateSpec GetOfNote(int id) const;
    ItemCreateSpec GetAccidental() const;
    bool SetOfNote(int id, int value);
    bool SetOfTie(int id, int value);
    void SetOfChord(int id, int value);
    void SetAccidental(int value);
    void SetVoice(int voices);
    void SetDuration(int code, int dots);
    void SetBeam(int value);
    void SetTremolo(int strokes);
    void SetGraceSettings(int bits);
    void MoveOntoGraceNote(Bar& bar, int bits);
    void MakeRest();
    void MakeBarRest();
    void MakeNote();
    template <typename Change>
    void ChangeNote(Change change);

    NoteRest& noteRest_;
    int note_;
    const StaveState* state_;
    BarEditContext context_;
};
