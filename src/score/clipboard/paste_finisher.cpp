/*
 * Collects shared pointers to items while they are pasted, then does the work that depends on
 * their neighbours in one go at the end. The Add methods sort an item into lists by what it still
 * needs, and one item can be in several of them. Finish or FinishPutBack goes through the lists,
 * so it has to come after the last Add call. Notes and signs that arrive later can push earlier
 * ones out of the score, which is why each step first asks whether its item is still there.
 * Nothing empties the lists, so one object serves one paste.
 */
#include "score/clipboard/paste_finisher.h"

#include "score/bars/bar.h"
#include "score/bit_mask192.h"
#include "score/clipboard/paste_selection.h"
#include "score/edits/item_state.h"
#include "score/edits/line_span.h"
#include "score/edits/new_line.h"
#include "score/edits/respacer.h"
#include "score/edits/whole_bars.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/joined_strings.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/symbols/symbol_item.h"

// The list of created notes must not be empty, because its first one is read for the beam.
void PasteFinisher::AddNotes(const PasteSelection& entry, const NoteRest& source,
                             const NoteEntry::CreatedList& created, bool hasNewStrings) {
    const auto share = [](const NoteEntry::Created& each) {
        return Pasted{each.bar, each.bar->Items().Share(each.noteRest)};
    };
    for (const NoteEntry::Created& each : created) {
        if (hasNewStrings) fingered_.push_back(share(each));
        if (source.DoubleTremolos() > 0) tremolos_.push_back(share(each));
    }
    // The beams of the user, where the bar is the same.
    const NoteEntry::Created& made = created.front();
    // The beam is kept only for a chord in one piece, at its old position, in a bar of equal
    // length and meter. One that a barline cut in two, or that moved from position 0 to 240, would
    // bring a setting made for other neighbours.
    const bool isSameBar = created.size() == 1 && made.bar->GetLength() == entry.barLength &&
                           made.noteRest->Position() == source.Position() &&
                           music_.GetMeter(made.bar->GetIndex()) == entry.meter;
    if (isSameBar) beams_.push_back({share(made), source.Beam()});
}

void PasteFinisher::AddItem(const PasteSelection& entry, Item& item) {
    const ItemList& items = item.GetBar()->Items();
    const auto* const symbol = As<SymbolItem>(item);
    if (item.TypeId() == TypeCode::ArpeggioLine || (symbol && symbol->HangsAtHead())) {
        // Heights on the stave follow from the state in force at the new place. Only a change
        // between tablature and notes, or another middle step, makes a new placement necessary.
        const StaveState state = GetStateAt(item, PartSelection());
        const bool isMoved =
            entry.isOnTab != state.IsOnTablature() || entry.middleStep != state.GetMiddleStep();
        if (isMoved) besideNotes_.push_back(items.Share(&item));
    }
    if (entry.isTrillOfKey) trillsOfKey_.push_back(items.Share(&item));
}

void PasteFinisher::AddClefBefore(Item& clef) {
    clefs_.push_back(clef.GetBar()->Items().Share(&clef));
}

void PasteFinisher::AddTimeOfStave(const Item& time) {
    timesOfStaves_.push_back(time.GetBar()->Items().Share(&time));
}

void PasteFinisher::AddBarlineInBar(const Item& barline) {
    barlinesInBars_.push_back(barline.GetBar()->Items().Share(&barline));
}

void PasteFinisher::Finish() {
    RestoreBeams();
    EndPartedTremolos();
    MakeRoomFor(timesOfStaves_);
    JoinStrings();
    FitTrills();
    PlaceBesideNotes();
    RemoveRepeatedClefs();
}

void PasteFinisher::FinishPutBack() {
    RestoreBeams();
    EndPartedTremolos();
    MakeRoomFor(barlinesInBars_);
}

NoteRest* PasteFinisher::Pasted::Get() const {
    // Comparing addresses is enough, because the shared pointer keeps a removed note alive and no
    // new item can get its address meanwhile. The bar is a plain pointer and has to outlive the
    // paste.
    return bar->Items().Contains(noteRest.get()) ? static_cast<NoteRest*>(noteRest.get()) : nullptr;
}

// Each note that was entered changed the beams around it.
void PasteFinisher::RestoreBeams() {
    for (const BeamOfUser& one : beams_)
        if (NoteRest* const noteRest = one.pasted.Get())
            noteRest->SetBeam(one.beam, one.pasted.bar->Context(edit_));
}

// They join two chords of one length, which a barline can part by now.
void PasteFinisher::EndPartedTremolos() {
    for (const Pasted& one : tremolos_) {
        NoteRest* const chord = one.Get();
        if (!chord) continue;
        // The search stays in the chord's own bar. A chord from 480 to 960 in a bar of 960 finds
        // no partner at 960, so its tremolo is set to 0, as it is before a chord of another
        // duration.
        const auto end = static_cast<int16_t>(one.bar->GetNoteRestEnd(*chord));
        const NoteRest* const next = one.bar->FindNoteRestItem(end, chord->Voices());
        if (!next || next->GetDuration() != chord->GetDuration())
            chord->SetDoubleTremolos(0, one.bar->Context(edit_));
    }
}

// The lines between the notes are there now.
void PasteFinisher::JoinStrings() {
    // All chords are gathered before Choose and PartVoices run, since both work on the whole
    // collection.
    JoinedStrings joined(music_.GetExtras().frets);
    for (const Pasted& one : fingered_)
        if (const NoteRest* const chord = one.Get()) joined.Add(*chord);
    joined.Choose(edit_);
    joined.PartVoices(edit_);
}

// The key may be another one here, which only the notes below them tell.
void PasteFinisher::FitTrills() {
    for (const std::shared_ptr<Item>& trill : trillsOfKey_)
        if (const Bar* const bar = trill->GetBar())
            FitTrillToKey(static_cast<Line&>(*trill), static_cast<const Stave&>(bar->GetStave()),
                          bar->GetIndex(), edit_);
}

void PasteFinisher::PlaceBesideNotes() {
    for (const std::shared_ptr<Item>& sign : besideNotes_) {
        if (!sign->GetBar()) continue;
        if (sign->IsLine())
            AimNewLine(*sign, edit_);
        else
            sign->ResetPosition(BitMask192::All(), GetStateAt(*sign, PartSelection()),
                                sign->GetBar()->Context(edit_), false, true);
    }
}

void PasteFinisher::RemoveRepeatedClefs() {
    for (const std::shared_ptr<Item>& clef : clefs_)
        if (clef->GetBar()) RemoveIfRepeated(music_, *clef, edit_);
}

// Two that came to one place leave one of them there.
void PasteFinisher::MakeRoomFor(const std::vector<std::shared_ptr<Item>>& signs) {
    // Each sign is asked for its bar just before its turn, not ahead of the loop, because placing
    // one can remove another that is still to come.
    for (const std::shared_ptr<Item>& sign : signs)
        if (sign->GetBar()) Respacer(music_, edit_).PlaceItem(*sign);
}
