#pragma once

#include "score/edit_context.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"

#include <vector>

class Bar;
class BitMask192;
class NoteRest;
class StaveState;
class Tie;

// Reads and sets the numbered properties of one chord or rest; many are those of one of its notes.
class NoteProperties {
public:
    // `part`: a note, or a part of one (NoteRestPart); flipping means its tie when it is one of a
    // tie. Without a state of the stave, accidentals are told and set as if the key had none.
    NoteProperties(NoteRest& noteRest, int part, const StaveState* state,
                   const BarEditContext& context);

    static ItemTypeSet GetIds(const NoteRest& noteRest);
    // Of a single note, not of the chord.
    static bool IsOfNote(int id);
    // The parts that stand for what is selected of a chord: notes whose head or accidental is, and
    // ties that are selected without theirs.
    static std::vector<int> GetNoteParts(const NoteRest& noteRest, const BitMask192& selected);
    static bool IsOnlyTies(const BitMask192& selected);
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
    // The beam settings of those that touch the chord; null where none does.
    struct Neighbours {
        NoteRest* before = nullptr;
        NoteRest* next = nullptr;
    };
    Neighbours FindNeighbours() const;
    ItemCreateSpec GetBeam() const;
    void SetBeam(int value);
    void SetTremolo(int strokes);
    bool UsesLiveValues() const;
    int GetLengthInBar() const;
    bool IsInPassage() const;
    void FixShoulder(Tie& tie) const;
    void SetGraceSettings(int bits);
    void MoveOntoGraceNote(Bar& bar, int bits);
    void MakeRest();
    void MakeBarRest();
    void MakeNote();
    template <typename Change>
    void ChangeNote(Change change);

    NoteRest& noteRest_;
    int note_;
    bool isTie_;
    const StaveState* state_;
    BarEditContext context_;
};
