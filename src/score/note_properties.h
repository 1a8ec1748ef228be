#pragma once

#include "score/edit_context.h"
#include "score/item_create_spec.h"

class Bar;
class NoteRest;
class StaveState;

// The numbered properties of chords and rests, for the keypad, the note tools and the properties
// window.
namespace NoteProperty {
enum : int {
    Voice = 0, // a mask
    Pitch = 4,
    Duration, // the code of a note value: 8 is a quarter
    Rest,
    IsNote,
    Accidental, // in quarter tones; 5 and -5 a shown sharp and flat, 6 that of the key
    BracketedAccidental,
    Tied,
    Articulations,
    FurtherMarks, // articulation bits 12 to 15
    Dots,
    Beam,
    Flip,
    TremoloStrokes,
    ZStem,
    TwoNoteTremolo,
    CueSize,
    GraceSettings, // bits: grace note, grace size, slash through the stem, pre-bend
    Hidden = 22,   // every item has it; beams and accidentals have their own
    Notehead = 31,
    TieLeftDx,
    TieRightDx,
    TieDy,
    TieMiddleDy,
    TieFlipped,
    TieShoulder,
    AutomaticTieShoulder,
    AccidentalOffset,
    WideOption,
    Slide,
    FlipFractionalBeam,
    UseLiveVelocity,
    UseLiveStart,
    UseLiveDuration,
    LiveVelocity,
    LiveStart,
    LiveDuration,
    PlayTremolo = 74,
};
}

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
