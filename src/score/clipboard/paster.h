#pragma once

#include "score/clipboard/paste_finisher.h"
#include "score/clipboard/paste_selection.h"
#include "score/edit_context.h"

#include <memory>
#include <span>
#include <unordered_set>
#include <vector>

class Bar;
class Line;
class NoteRest;
class PasteRoom;
class SignsInForce;
class Stave;
struct BarPlace;

// Puts copied music into a score: over what is there, or, when whole bars of all staves were
// copied, in bars of its own. Each does it once.
class Paster {
public:
    Paster(Music& music, const EditContext& edit)
        : music_(music), edit_(edit), finisher_(music, edit) {}

    struct Target {
        int stave = 0; // gets the first stave of the music
        int bar = 1;
        int16_t position = 0;
        bool snapsToNotes = true; // the music starts where a note starts that is there
        // The same was pasted on staves above: what all staves share is there already.
        bool isForFurtherStaves = false;
        // Signs that were picked take the place of others of their kind.
        bool replacesSigns = true;
        // Notes remember the strings that they are played on where no tablature shows them.
        bool keepsFingering = true;
    };
    struct Result {
        bool isPasted = false;
        int refusal = 0;   // the text that says why nothing was pasted
        int32_t start = 0; // in the score
        int lastStave = 0;
        Item* only = nullptr;                      // of a single item
        std::vector<std::shared_ptr<Item>> picked; // copies of what was picked, not of a passage
    };
    Result Paste(const CopiedMusic& copied, const Target& target,
                 ProgressCallback* progress = nullptr);
    // Of what was pasted last, in the order of the copied staves.
    const std::vector<int>& GetTargetStaves() const { return targetStaves_; }
    // A passage of the whole system, to where it was; the bars there are empty now, and may have
    // another length.
    void PutBack(const CopiedMusic& copied, bool keepsFingering);

private:
    void InsertBars(const CopiedMusic& copied, int bar);
    void PasteBars(const CopiedMusic& copied, const PasteRoom& room, const Target& to,
                   ProgressCallback* progress, Result& result);
    void JoinNeighbours(int firstBar, int lastBar);
    void KeepSignsBehind(const SignsInForce& signs, const BarPlace& place);
    std::shared_ptr<Item> CloneItem(const PasteSelection& entry) const;
    using Entries = std::span<const PasteSelection>;
    bool PasteWholeBar(Entries entries, int stave, int32_t start);
    void PasteBarRest(Stave& stave, const BarPlace& place, Result& result);
    bool PasteEntry(const PasteSelection& entry, int stave, int32_t start, Result& result);
    Item* AddCopy(const PasteSelection& entry, Bar& bar, std::shared_ptr<Item> copy);
    bool JoinOctaveLine(const Line& copy, const Bar& bar);
    void KeepPause(const PasteSelection& barRest, const BarPlace& place);
    void RemoveSignsLike(const Item& copy, Bar& bar);
    void KeepOnLines(const PasteSelection& entry, NoteRest& chord, const Stave& stave,
                     const BarPlace& place) const;
    void TransposeChord(Item& symbol, const PasteSelection::Transposition& from);
    bool PasteTuplet(const PasteSelection& entry, Bar& bar, int16_t position, Result& result);
    void PasteNotes(const PasteSelection& entry, Stave& stave, int32_t start, Result& result);
    void PutBehindLastGraceNote(NoteRest& noteRest, const Bar* bar, int16_t position);

    Music& music_;
    EditContext edit_;
    PasteFinisher finisher_;

    int32_t origin_ = 0;      // where the copied music starts in its own score
    int32_t pastedStart_ = 0; // and in this one
    std::vector<int> targetStaves_;
    bool isPassage_ = true;
    bool replacesSigns_ = false;
    bool keepsFingering_ = true;
    std::unordered_set<const Item*> signs_; // that were pasted
    const CopiedMusic* passage_ = nullptr;  // that is pasted
    int32_t passageEnd_ = 0;                // of its last note
    int32_t selectedEnd_ = 0;               // its own
    int headBar_ = 1;                       // the one that began the piece
    bool isBehindAll_ = false; // bars of all staves behind the last one: they stay as they were
    struct {
        const Bar* bar = nullptr;
        int16_t position = 0;
        int dx = 0;
    } lastGraceNote_;
};
