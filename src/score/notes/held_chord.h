#pragma once

#include <cstdint>
#include <functional>
#include <vector>

class Bar;
class EditContext;
class Note;
class NoteRest;
struct PartSelection;

// Where the tie of a note ends: in the next chord of its voice, or in that of another voice which
// takes the note over. Without a chord where neither has its pitch: it rings on.
struct TieEnd {
    const NoteRest* chord = nullptr;
    int note = 0;
};
TieEnd FindEndOfTie(const NoteRest& chord, int note);
// The chord from which a tie is drawn to a note, which then shows no accidental; null for one that
// is struck, or spelled anew. A tie before a repeat leads back, not on.
const NoteRest* FindStartOfTie(const NoteRest& chord, const Note& note, const PartSelection& part);

// Whether a chord only holds what the one before it began: ties lead into all its notes.
bool IsHeldChord(const NoteRest& chord);
bool IsHeldFrom(const NoteRest& before, const NoteRest& chord);
// Those behind a chord that only hold it on.
std::vector<NoteRest*> FindHeldChords(const NoteRest& chord);
// The chords that a tied one is written as, in order: each holds on all notes of the one before. A
// chord without ties is its only piece.
std::vector<NoteRest*> FindPieces(NoteRest& chord);

// Tied notes are one note: what held this one on, and what it held on, gets its new pitch and
// spelling, too. Not those that `isKept` names, nor what lies beyond them.
using IsNoteKept = std::function<bool(const NoteRest& chord, int note)>;
void ChangeHeldNotes(const NoteRest& chord, const Note& before, const Note& after,
                     const EditContext& edit, const IsNoteKept& isKept = {});
// Gives all pieces of a chord a note, but for those that have it. The last one is tied on as the
// note is.
void AddToPieces(const std::vector<NoteRest*>& pieces, const Note& note, const EditContext& edit);

// Leaves a note that is written as several tied ones the marks that each of them shows: it is
// struck with the first, which has its accidental, and a fermata stands over the last.
void KeepMarksOfPiece(NoteRest& piece, bool isFirst, bool isLast);

// Ties into the chord at a position of a bar. Collected before the music there changes, or the bar
// goes, they end after it where they lead to another pitch, or nowhere.
class TiesInto {
public:
    TiesInto(Bar& bar, int position, uint8_t voice);
    void EndLoose(const EditContext& edit) const;
    // After they ended, with notes of the same pitch in the place of the old ones.
    void TieAgain(const EditContext& edit) const;

private:
    NoteRest* FindBefore() const;
    const NoteRest* FindChord() const;

    int16_t position_;
    uint8_t voice_;
    Bar* barBefore_;
    NoteRest* before_ = nullptr;
    std::vector<int> pitches_; // in quarter tones
    bool hasOthers_ = false;   // that led nowhere already, as those of strings that ring on
};

// The same for chords that get other pitches: ties into them, and out of them.
class TiesAround {
public:
    void Add(const NoteRest& chord);
    void EndLoose(const EditContext& edit) const;

private:
    std::vector<TiesInto> ties_;
};
