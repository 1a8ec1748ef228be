#pragma once

#include "score/edit_context.h"
#include "score/edits/note_entry.h"

#include <memory>
#include <vector>

class Item;
class Music;
class PasteSelection;

// Remembers what pasted items can only get when the music around them is there: the beams of their
// user, strings, the ends of tremolos, trills, what stands beside heads, and their room.
class PasteFinisher {
public:
    PasteFinisher(Music& music, const EditContext& edit) : music_(music), edit_(edit) {}

    // What a copied chord or rest became: several ones where barlines cut it.
    void AddNotes(const PasteSelection& entry, const NoteRest& source,
                  const NoteEntry::CreatedList& created, bool hasNewStrings);
    // Any other item of a stave or the system.
    void AddItem(const PasteSelection& entry, Item& item);
    // The signs beside it make way.
    void AddTimeOfStave(const Item& time);
    // One that stands before a passage goes where the stave has that clef already.
    void AddClefBefore(Item& clef);
    void AddBarlineInBar(const Item& barline);

    void Finish();
    // Music that was put back into its own place is as it was but for the barlines.
    void FinishPutBack();

private:
    struct Pasted {
        Bar* bar;
        std::shared_ptr<Item> noteRest;

        // Null when notes that were pasted later took its place.
        NoteRest* Get() const;
    };
    struct BeamOfUser {
        Pasted pasted;
        BeamSetting beam;
    };

    void RestoreBeams();
    void EndPartedTremolos();
    void JoinStrings();
    void FitTrills();
    void PlaceBesideNotes();
    void RemoveRepeatedClefs();
    void MakeRoomFor(const std::vector<std::shared_ptr<Item>>& signs);

    Music& music_;
    EditContext edit_;

    std::vector<BeamOfUser> beams_;
    std::vector<Pasted> tremolos_; // go on to the next chord
    std::vector<Pasted> fingered_; // got new strings
    std::vector<std::shared_ptr<Item>> trillsOfKey_;
    std::vector<std::shared_ptr<Item>> besideNotes_; // which stand at other heights now
    std::vector<std::shared_ptr<Item>> clefs_;
    std::vector<std::shared_ptr<Item>> timesOfStaves_;
    std::vector<std::shared_ptr<Item>> barlinesInBars_;
};
