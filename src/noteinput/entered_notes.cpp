/*
 * Turns what was entered at one go into notes as a stave writes them. A typed letter becomes one
 * note near the pitch before. Played keys become pitches first, which are then put in the places
 * of drums or spelt as a chord. Drums that are new to the stave need AddDrums before Write, so
 * that Write finds their places.
 */
#include "noteinput/entered_notes.h"

#include "score/housestyle/stave_type.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/notes/fret_chooser.h"
#include "score/notes/pitch_spelling.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "sounds/midi_connections.h"

#include <algorithm>

EnteredNotes EnteredNotes::Letter(int letter) {
    EnteredNotes notes;
    notes.letter_ = letter;
    return notes;
}

EnteredNotes EnteredNotes::Played(std::vector<Key> keys, DrumPlaces::Keys drumKeys) {
    EnteredNotes notes;
    // Keys of the same pitch stay in the order in which they were pressed.
    std::ranges::stable_sort(keys, {}, &Key::pitch);
    notes.keys_ = std::move(keys);
    notes.drumKeys_ = drumKeys;
    return notes;
}

std::unique_ptr<DrumPlaces> EnteredNotes::FindDrums(const Stave& stave,
                                                    const StaveState& state) const {
    // The stave's channel decides which output plays it, and with it the device type by which
    // drums are looked up. Without an output the type is null.
    const MIDIEquipment* const output = FindEquipment(stave.GetMusic(), stave.GetChannel());
    return DrumPlaces::Of(stave, state.GetStaveType(), output ? output->type : nullptr, drumKeys_);
}

void EnteredNotes::AddDrums(const Stave& stave, const StaveState& state,
                            const EditContext& edit) const {
    if (const auto drums = FindDrums(stave, state))
        for (const Key& key : keys_)
            drums->Learn(key.pitch, edit);
}

// The pitch map of the stave type makes the difference; a stave without a type isn't for drums.
bool IsForDrums(const StaveState& state) {
    return state.GetStaveType() && state.GetStaveType()->GetPitchMap();
}

// A rest gives an empty list, so a caller that takes the first note must deal with rests
// beforehand.
NoteList EnteredNotes::Write(const Stave& stave, const StaveState& state, int previousPitch) const {
    if (!letter_) return WritePlayed(stave, state);
    NoteList notes;
    const bool hasOnePlace = IsForDrums(state) && state.GetStaveLines() == 1;
    const int middle = state.GetMiddleStep();
    notes.Insert(hasOnePlace ? Note(middle, state.PitchInForce(middle))
                             : PlaceTypedNote(state, *letter_, previousPitch));
    return notes;
}

NoteList EnteredNotes::WritePlayed(const Stave& stave, const StaveState& state) const {
    NoteList notes;
    // Strings count only if all keys have one. A single key without leaves the whole chord
    // without.
    const bool hasStrings =
        std::ranges::none_of(keys_, [](const Key& key) { return key.string == kNoString; });
    for (const Key& key : keys_) {
        Note note = Note::FromPitch(key.pitch);
        if (hasStrings) note.SetStringNum(key.string);
        notes.Insert(std::move(note));
    }

    if (const auto drums = FindDrums(stave, state)) {
        for (Note& note : notes)
            drums->Write(note, state);
    } else if (!state.IsOnTablature()) {
        // Tablature shows frets, so there the spelling makes no difference.
        SpellChord(state, notes);
    }
    // Placing and spelling may have changed where the notes stand, so they are put in order once
    // more.
    notes.Sort();
    return notes;
}
