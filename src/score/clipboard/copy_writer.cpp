/*
 * Writes copied entries into a score, turning their times into bars and positions and fitting them
 * to the stave they come to. FindPlace and ReachBar settle where something goes, with new bars at
 * the end if needed, and the other methods write bar rests, notes, tuplets and further items.
 * Strings, pitches and offsets of notes are set on the source before it is inserted. Notes and
 * copied items are reported to finisher_, and lastGraceNote_ is carried from call to call, so
 * grace notes have to come in order.
 */
#include "score/clipboard/copy_writer.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/append_bars.h"
#include "score/edits/item_placer.h"
#include "score/edits/item_state.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/fret_chooser.h"
#include "score/signatures/time_of_stave.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/text_item.h"

#include <utility>

BarPlace CopyWriter::FindPlace(const PasteSelection& entry, int32_t start) const {
    BarPlace place = music_.PositionToBar(start);
    const int16_t edge = entry.item->Position();
    // Signs for the next bar go before its music, wherever that comes to stand.
    if (entry.IsForNextBar()) return place.position == 0 ? BarPlace{place.bar - 1, kBarEnd} : place;
    // The time alone can't tell a sign at the edge of a bar from one beside the notes, so the edge
    // is put back.
    if (edge == kBarStart || edge == kBarEnd) place.position = edge;
    return place;
}

Bar* CopyWriter::ReachBar(int stave, int bar) {
    // With 12 bars, bar 14 needs 2 more. Null means that they could not be added, which callers
    // have to expect.
    const int missing = bar - music_.GetNumBars();
    if (missing > 0 && !AppendBars(music_, missing, music_.GetLengthOfNewBars(), edit_))
        return nullptr;
    return music_.GetStave(stave).GetBarAt(bar);
}

Item* CopyWriter::PutBarRest(Stave& stave, const BarPlace& place) {
    constexpr uint8_t voice = 1;
    // A bar rest needs a whole bar: null comes back inside one, beyond the last one, or where the
    // voice has notes already.
    if (place.position > 0 || place.bar > music_.GetNumBars()) return nullptr;
    Bar& bar = *stave.GetBarAt(place.bar);
    BarEditor editor(bar, music_.GetMeter(place.bar), edit_);
    if (editor.HasNotes(voice)) return nullptr;
    editor.EmptyVoice(voice);
    return bar.FindItem(TypeCode::BarRest, 0, 0);
}

void CopyWriter::KeepPause(const PasteSelection& barRest, const BarPlace& place) {
    const int kind = barRest.GetPause();
    if (kind > 0 && place.position == 0 && place.bar <= music_.GetNumBars())
        music_.GetScoreBar(place.bar).SetPauseType(kind, edit_);
}

// Slashes stay on the line where they were drawn, whatever pitch that is here.
void CopyWriter::KeepOnLines(const PasteSelection& entry, NoteRest& chord, const Stave& stave,
                             const BarPlace& place) const {
    if (!HasNotesWithoutPitch(chord, music_)) return;
    const StaveState& state = stave.GetPartStateAtBar(PartSelection(), place.bar, place.position);
    // If the middle line was step 34 and is 22 here, way is -12, and a slash at 36 goes to 24, two
    // steps above the middle as before. Notes of a transposable style in the same chord keep their
    // pitch.
    const int way = state.GetMiddleStep() - entry.middleStep;
    if (way == 0 || entry.isOnTab || state.IsOnTablature()) return;
    const HouseStyle& house = music_.GetHouseStyle();
    for (Note& note : chord.BuildNotes()) {
        if (house.GetNoteStyle(note.NoteStyle()).Transposable) continue;
        const int step = note.Diat() + way;
        note.SetPitch(step, state.KeyPitchOf(step));
    }
}

// Strings are the player's choice, and stay as long as the same notes are on them. Answers whether
// there are new ones.
static bool FitStrings(const PasteSelection& entry, const StaveType* type,
                       const FretPreferences& frets, bool keepsFingering, NoteList& notes) {
    const StaveType::Tuning* const tuning = type ? type->GetTuning() : nullptr;
    if (!tuning) {
        if (keepsFingering) return false;
        for (Note& note : notes)
            note.SetStringNum(kNoString);
        return false;
    }
    const FretChooser chooser(*tuning, frets);
    // From tablature the strings stay if the tuning is the same; from other staves, if the notes
    // can be played with them.
    const bool isKept = entry.isOnTab ? entry.tuning == *tuning : chooser.IsPlayable(notes);
    if (!isKept) chooser.ChooseStrings(notes);
    return !isKept;
}

// Grace notes of one place stand in the order in which they come.
void CopyWriter::PutBehindLastGraceNote(NoteRest& noteRest, const Bar* bar, int16_t position) {
    const BarEditContext context(EditContext(), 0);
    // With the last one at -10, another at -10 goes to -9, and one at -12 after that to -8.
    const bool isNext = lastGraceNote_.bar == bar && lastGraceNote_.position == position;
    if (isNext && noteRest.GetDx(context) <= lastGraceNote_.dx)
        noteRest.SetDx(static_cast<int16_t>(lastGraceNote_.dx + 1), context);
    lastGraceNote_ = {bar, position, noteRest.GetDx(context)};
}

NoteEntry::CreatedList CopyWriter::AddNotes(const PasteSelection& entry, NoteRest& source,
                                            Stave& stave, int32_t start) {
    const BarPlace place = music_.PositionToBar(start);
    const StaveType* const type = stave.GetStaveTypeAt(place.bar, place.position, PartSelection());
    const bool hasNewStrings =
        FitStrings(entry, type, music_.GetExtras().frets, keepsFingering_, source.BuildNotes());
    KeepOnLines(entry, source, stave, place);
    if (source.IsGraceNote())
        PutBehindLastGraceNote(source, stave.GetBarAt(place.bar), place.position);
    // Played pitches find their places on tablature; elsewhere spelling is kept.
    const NoteEntry::Spelling spelling =
        entry.isOnTab ? NoteEntry::Spelling::ByKey : NoteEntry::Spelling::AsGiven;
    NoteEntry::CreatedList created =
        NoteEntry(music_, stave, edit_, spelling).InsertNoteRest(source, start);
    // The finisher hears of notes only if some were inserted.
    if (!created.empty()) finisher_.AddNotes(entry, source, created, hasNewStrings);
    return created;
}

Item* CopyWriter::AddTuplet(const PasteSelection& entry, Bar& bar, int16_t position) {
    // The entry keeps its own tuplet, and the copy is what gets the new position.
    auto copy = std::make_shared<Tuplet>(static_cast<const Tuplet&>(*entry.item));
    copy->StorePosition(position);
    return BarEditor(bar, music_.GetMeter(bar.GetIndex()), edit_).PlaceTuplet(std::move(copy));
}

void CopyWriter::SetPlace(Item& copy, Bar& bar, int16_t position) {
    copy.StorePosition(position);
    // Bar 0 lies before the first bar of music. There a copy takes the place of an item of its
    // type at kBarEnd; in other bars nothing is removed here.
    if (bar.GetIndex() > 0) return;
    if (Item* const old = bar.FindItem(copy.TypeId(), kBarEnd, kBarEnd))
        bar.RemoveItem(*old, edit_);
}

Item* CopyWriter::AddCopy(const PasteSelection& entry, Bar& bar, std::shared_ptr<Item> copy,
                          bool comesAlone) {
    const auto* const text = As<Text>(copy);
    const bool isTime = text && text->IsTimeOfStave();
    // The bars of two can have become one.
    Text* const oldTime = isTime ? FindTimeOfStave(bar) : nullptr;
    // The old one is looked up and removed before the copy is added, as a later search could find
    // the copy itself.
    if (oldTime) ItemPlacer(music_, edit_).Remove(*oldTime);
    Item* const added = bar.AddItemUndoable(std::move(copy), edit_);
    if (isTime && comesAlone) finisher_.AddTimeOfStave(*added);
    finisher_.AddItem(entry, *added);
    // Comes after adding, because the state and the context are read from the place where the
    // symbol stands.
    if (entry.names) TransposeChord(*added, *entry.names);
    return added;
}

// The chord sounds the same, as the notes do, and is named as the players of the stave read it.
void CopyWriter::TransposeChord(Item& symbol, const PasteSelection::Transposition& from) {
    const PartSelection inScore;
    const StaveState state = GetStateAt(symbol, inScore);
    // With 4 quarter tones there and 0 here, the name moves by 4, a whole tone. Whole octaves
    // leave the name of a chord as it is.
    const int quarterTones = from.quarterTones - state.GetChromaticTransposition();
    if (quarterTones % kQuarterTonesInOctave == 0) return;
    symbol.MoveVertically(static_cast<int16_t>(from.steps - state.GetDiatonicShift()),
                          static_cast<int16_t>(quarterTones),
                          symbol.GetBar()->Context(EditContext(inScore, edit_)));
}
