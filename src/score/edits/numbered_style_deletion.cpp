/*
 * Deletes symbols and note styles from lists in which they are known by their index, and keeps the
 * numbers that refer to them right. Entries in use are refused, so nothing still names the number
 * that goes. TakeOut removes an entry, renumbers and leaves an action that holds it; undoing that
 * puts the entry back and leaves an action that calls TakeOut again. What differs between the two
 * lists is in Numbered, so the undo and redo code is shared.
 */
#include "score/edits/numbered_style_deletion.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"
#include "score/undo/action.h"

#include <algorithm>

namespace {

// --- Who names noteheads by their number ---

template <typename Call>
void ForEachChord(const Music& music, Call call) {
    for (const auto& stave : music.Staves())
        for (const auto& bar : stave->Bars())
            for (const auto& item : bar->Items())
                if (auto* chord = As<NoteRest>(item)) call(*chord);
}

// A stave type without a pitch map has no drum sounds, and so no use of the notehead.
bool HasDrumWithNotehead(const StaveType& type, int number) {
    const PitchMap* const places = type.GetPitchMap();
    if (!places) return false;
    for (int place = 0; place < places->Count(); ++place)
        for (const DrumKitSound& sound : places->At(place))
            if (sound.NoteHead == number) return true;
    return false;
}

// Changes a copy of the map and sets it as a whole. From 6 with a step of -1, a notehead 7 becomes
// 6 and a 5 stays.
void RenumberDrums(StaveType& type, int from, int step) {
    if (!type.GetPitchMap()) return;
    PitchMap places = *type.GetPitchMap();
    for (int place = 0; place < places.Count(); ++place)
        for (DrumKitSound& sound : places.At(place))
            if (sound.NoteHead >= from)
                sound.NoteHead = static_cast<uint16_t>(sound.NoteHead + step);
    type.SetPitchMap(places);
}

// --- The two lists ---

template <typename Entry>
struct Numbered;

template <>
struct Numbered<Symbol> {
    static std::unique_ptr<Symbol> Remove(Music& music, int position) {
        return music.GetHouseStyle().Symbols().Remove(position);
    }
    static void Insert(Music& music, int position, std::unique_ptr<Symbol> symbol) {
        music.GetHouseStyle().Symbols().Insert(position, std::move(symbol));
    }
    // Symbols name one another through their parts. Only entries in the list are reached, so one
    // that is taken out keeps the numbers it had, which fit again when undo returns it.
    static void Renumber(Music& music, int from, int step) {
        for (const auto& symbol : music.GetHouseStyle().Symbols())
            for (SubSymbol& part : symbol->SubSymbols())
                if (part.position >= from)
                    part.position = static_cast<uint16_t>(part.position + step);
    }
};

template <>
struct Numbered<NoteStyle> {
    static std::unique_ptr<NoteStyle> Remove(Music& music, int number) {
        HouseStyle::NoteStyleList& styles = music.GetHouseStyle().NoteStyles();
        // Moved out first, as erasing the slot would otherwise destroy the style with it.
        std::unique_ptr<NoteStyle> removed = std::move(styles[static_cast<size_t>(number)]);
        styles.erase(styles.begin() + number);
        return removed;
    }
    static void Insert(Music& music, int number, std::unique_ptr<NoteStyle> style) {
        HouseStyle::NoteStyleList& styles = music.GetHouseStyle().NoteStyles();
        styles.insert(styles.begin() + number, std::move(style));
    }
    // Reaches notes and drum sounds, the same two places that IsNoteStyleUsed searches. The single
    // changes aren't recorded for undo: the opposite step reverses them.
    static void Renumber(Music& music, int from, int step) {
        ForEachChord(music, [&](NoteRest& chord) {
            for (Note& note : chord.BuildNotes())
                if (note.NoteStyle() >= from) note.SetNoteStyle(note.NoteStyle() + step);
        });
        for (const auto& type : music.GetHouseStyle().StaveTypes())
            RenumberDrums(*type, from, step);
    }
};

// --- Their edits ---

void NoteChange(Music& music, const EditContext& edit) {
    // Called once the list and the numbers agree again, both after a removal and after a return,
    // because the symbols are bound anew here.
    edit.Changes().SetHouseStyleChanged(true);
    edit.Changes().SetStaveTypesChanged(true);
    edit.Changes().RedrawAllStaves();
    music.GetHouseStyle().Symbols().BindSymbols();
    TextStyle::Invalidate(); // symbols are measured again
}

// Declared ahead because the two actions and this function need one another.
template <typename Entry>
void TakeOut(Music& music, int position, const EditContext& edit);

// Stands for redo. It needs only the position, as the entry itself is back in the list.
template <typename Entry>
class EntryReturnedAction : public Action {
public:
    EntryReturnedAction(Music& music, int position)
        : Action(Kind::Added), music_(music), position_(position) {}
    void Undo(const EditContext& edit) override { TakeOut<Entry>(music_, position_, edit); }

private:
    Music& music_;
    int position_;
};

// Keeps the entry, which uses no symbols meanwhile.
template <typename Entry>
class EntryTakenOutAction : public Action {
public:
    EntryTakenOutAction(Music& music, int position, std::unique_ptr<Entry> entry)
        : Action(Kind::Removed), music_(music), position_(position), entry_(std::move(entry)) {
        // Uses the member, since the parameter was already moved from.
        entry_->CountSymbolUses(false);
    }
    void Undo(const EditContext& edit) override {
        entry_->CountSymbolUses(true);
        // Makes room before the entry returns. With position 5, references to 5 and above go up by
        // one, and then the entry takes 5 again. In the other order nothing in the list would be
        // out of step, but a returned symbol's own parts would be raised too.
        Numbered<Entry>::Renumber(music_, position_, 1);
        // Gives the entry away, so this action can be undone once; the new action below takes
        // over.
        Numbered<Entry>::Insert(music_, position_, std::move(entry_));
        NoteChange(music_, edit);
        edit.AddAction(std::make_unique<EntryReturnedAction<Entry>>(music_, position_));
    }

private:
    Music& music_;
    int position_;
    std::unique_ptr<Entry> entry_;
};

template <typename Entry>
void TakeOut(Music& music, int position, const EditContext& edit) {
    std::unique_ptr<Entry> removed = Numbered<Entry>::Remove(music, position);
    // The entry is out of the list by now. After a deletion at 5, references to 6 become 5 and
    // those to 7 become 6.
    Numbered<Entry>::Renumber(music, position + 1, -1);
    NoteChange(music, edit);
    edit.AddAction(
        std::make_unique<EntryTakenOutAction<Entry>>(music, position, std::move(removed)));
}

} // namespace

bool DeleteSymbol(Music& music, int position, const EditContext& edit) {
    const SymbolList& symbols = music.GetHouseStyle().Symbols();
    // The program's own symbols fill the numbers below the limit, so their numbers don't shift
    // when a later one goes.
    if (position < kBuiltInSymbolCount || position >= symbols.Count()) return false;
    if (symbols.At(position).IsInUse()) return false;
    TakeOut<Symbol>(music, position, edit);
    return true;
}

bool IsNoteStyleUsed(const Music& music, int number) {
    for (const auto& type : music.GetHouseStyle().StaveTypes())
        if (HasDrumWithNotehead(*type, number)) return true;
    bool isUsed = false;
    ForEachChord(music, [&](const NoteRest& chord) {
        // The walk over the chords can't be stopped, but once a use is found the notes of the
        // remaining ones aren't searched.
        isUsed = isUsed || std::ranges::any_of(chord.Notes(), [&](const Note& note) {
                     return note.NoteStyle() == number;
                 });
    });
    return isUsed;
}

bool DeleteNoteStyle(Music& music, int number, const EditContext& edit) {
    const int count = static_cast<int>(music.GetHouseStyle().NoteStyles().size());
    // Number 0 is the ordinary notehead. The range is tested first, so the search through the
    // score runs only for a style that exists.
    if (number < 1 || number >= count || IsNoteStyleUsed(music, number)) return false;
    TakeOut<NoteStyle>(music, number, edit);
    return true;
}
