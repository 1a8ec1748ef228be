#pragma once

#include "score/clipboard/paste_finisher.h"
#include "score/clipboard/paste_selection.h"
#include "score/edit_context.h"
#include "score/edits/note_entry.h"

#include <memory>

class Bar;
class Stave;
struct BarPlace;

// Writes single copied items into the bars of a score: what all ways to paste have in common.
class CopyWriter {
protected:
    // Unless notes keep their fingering, they forget their strings where no tablature shows them.
    CopyWriter(Music& music, const EditContext& edit, bool keepsFingering)
        : music_(music), edit_(edit), finisher_(music, edit), keepsFingering_(keepsFingering) {}

    // Of an item that comes to a time of the score.
    BarPlace FindPlace(const PasteSelection& entry, int32_t start) const;
    // Adds the bars that are missing up to it. Null when the score gets none.
    Bar* ReachBar(int stave, int bar);

    // At the start of a bar in which the first voice has no notes; else null.
    Item* PutBarRest(Stave& stave, const BarPlace& place);
    void KeepPause(const PasteSelection& barRest, const BarPlace& place);
    void KeepOnLines(const PasteSelection& entry, NoteRest& chord, const Stave& stave,
                     const BarPlace& place) const;
    NoteEntry::CreatedList AddNotes(const PasteSelection& entry, NoteRest& source, Stave& stave,
                                    int32_t start);
    Item* AddTuplet(const PasteSelection& entry, Bar& bar, int16_t position);
    // A piece begins with one sign of a kind.
    void SetPlace(Item& copy, Bar& bar, int16_t position);
    // Alone: without the signs that stood beside it.
    Item* AddCopy(const PasteSelection& entry, Bar& bar, std::shared_ptr<Item> copy,
                  bool comesAlone);

    Music& music_;
    EditContext edit_;
    PasteFinisher finisher_;

private:
    void PutBehindLastGraceNote(NoteRest& noteRest, const Bar* bar, int16_t position);
    void TransposeChord(Item& symbol, const PasteSelection::Transposition& from);

    bool keepsFingering_;
    struct {
        const Bar* bar = nullptr;
        int16_t position = 0;
        int dx = 0;
    } lastGraceNote_;
};
