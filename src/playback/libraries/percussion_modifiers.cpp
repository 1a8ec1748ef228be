/*
 * Changes the keys of percussion notes according to a list of modifiers. For an item, FindChord
 * decides whether a modifier concerns it and which chord is meant, and Apply enters new keys for
 * the fitting notes in the state's changes for the bar. The notes of the score stay as they are.
 */
#include "playback/libraries/percussion_modifiers.h"

#include "playback/libraries/stave_sound_state.h"
#include "playback/libraries/vellomar_sounds_text_processor.h"
#include "playback/words/played_text.h"
#include "score/bars/bar.h"
#include "score/notes/note_rest.h"
#include "score/text/text_item.h"

#include <algorithm>

namespace {

// The chord that the item changes. Null when it is none of the modifier's.
const NoteRest* FindChord(const PercussionModifier& modifier, const Item& item,
                          const StaveSoundState& state) {
    // A modifier with a text is decided by that text alone, compared as a whole and without regard
    // to case. The articulations and technique below count for chords.
    if (modifier.text) {
        const Text* const text = AsPlayedText(item);
        if (!text) return nullptr;
        const bool matches = GetPlainText(*text).ToLower() == String(modifier.text).ToLower();
        return matches ? state.FindChordAt(item.Position()) : nullptr;
    }
    const auto* chord = As<NoteRest>(item);
    if (!chord) return nullptr;
    // One of the articulations asked for is enough.
    if (modifier.articulations && !(chord->Artic() & modifier.articulations)) return nullptr;
    // A modifier can also ask for a technique to be off, such as snares that are not on.
    if (modifier.technique && state.HasTechnique(*modifier.technique) != modifier.isTechniqueOn)
        return nullptr;
    return chord;
}

bool Apply(const PercussionModifier& modifier, const NoteRest& chord, StaveSoundState& state) {
    PlayedBarChanges* const changes = state.GetChanges();
    if (!changes) return false;
    constexpr int highestKey = 127;
    bool hasChanged = false;
    for (int i = 0; i < chord.NoteCount(); ++i) {
        const Note& note = chord.Notes()[i];
        if (modifier.noteStyle && note.NoteStyle() != *modifier.noteStyle) continue;
        const int key = state.GetKey(note, chord.Position());
        if (modifier.change.only && key != *modifier.change.only) continue;
        // The first change of a note stands, so modifiers do not add up on it.
        if (changes->FindKey(chord, i) >= 0) continue;
        // Keeps the result a MIDI key: 120 with a difference of 10 becomes 127.
        const int changed = std::clamp(key + modifier.change.difference, 0, highestKey);
        // The entry refers to the chord by address, so the chord has to outlive it.
        changes->keys.push_back({&chord, static_cast<uint8_t>(i), static_cast<uint8_t>(changed)});
        hasChanged = true;
    }
    return hasChanged;
}

} // namespace

void VellomarSoundsPercussionProcessor::ProcessItem(const Item& item, StaveSoundState& state) {
    for (const PercussionModifier& modifier : modifiers_) {
        if (modifier.keySwitchType != state.GetKeySwitchType()) continue;
        const NoteRest* const chord = FindChord(modifier, item, state);
        // The order of the modifiers decides: the first that changes a note ends the search. One
        // that fits the item but changes nothing lets the next have its turn.
        if (chord && Apply(modifier, *chord, state)) return;
    }
}
