/*
 * Decides whether a small chord merely shows what another player has. A chord that the parts alone
 * show is a cue at once. Otherwise the same bar of each other instrument's staves is searched, and
 * one of them has to have the notes of every small chord in the cue's voice, at the same positions
 * and in normal size.
 */
#include "playback/items/cue_notes.h"

#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

// In whatever octave: cues are written where their reader reads them best.
bool HasNotesOf(const NoteRest& chord, const NoteRest& cue) {
    constexpr int octave = 24; // quarter tones
    // The other chord may have more notes than the cue, but each note of the cue has to be among
    // them.
    return std::ranges::all_of(cue.Notes(), [&](const Note& note) {
        return std::ranges::any_of(chord.Notes(), [&](const Note& other) {
            // The sign of the difference doesn't matter: 96 and 144 both match 120.
            return (note.Chrom2() - other.Chrom2()) % octave == 0;
        });
    });
}

bool Plays(const Bar& bar, const NoteRest& cue) {
    return std::ranges::any_of(bar.Items(), [&](const Item* item) {
        if (item->TypeId() != TypeCode::NoteRest || item->Position() != cue.Position())
            return false;
        const auto& chord = static_cast<const NoteRest&>(*item);
        // Small notes can't vouch for others, or two cues of the same passage would confirm each
        // other.
        return !chord.CueNoteSize().Get(kFullScore) && HasNotesOf(chord, cue);
    });
}

// All small notes of the voice: a small passage that only meets others now and then has no gaps.
bool PlaysAllLike(const Bar& bar, const NoteRest& cue) {
    return std::ranges::all_of(cue.GetBar()->Items(), [&](const Item* item) {
        // Other voices, notes of normal size and rests have no say.
        if (item->TypeId() != TypeCode::NoteRest || item->Voices() != cue.Voices()) return true;
        const auto& chord = static_cast<const NoteRest&>(*item);
        return !chord.CueNoteSize().Get(kFullScore) || chord.IsRest() || Plays(bar, chord);
    });
}

} // namespace

bool IsCue(const NoteRest& chord, const MIDIRenderer& renderer) {
    if (!chord.CueNoteSize().Get(kFullScore) || chord.IsRest()) return false;
    if (chord.GetVisibility(kFullScore) == ItemVisibility::PartsOnly) return true;
    const Bar& bar = *chord.GetBar();
    const Instrument* const own = static_cast<const Stave&>(bar.GetStave()).GetInstrument();
    return std::ranges::any_of(renderer.GetMusic().Staves(), [&](const auto& stave) {
        const Bar* const other = stave->GetBarAt(bar.GetIndex());
        // Staves of the same instrument are passed over, so hands that double each other make no
        // cue.
        return stave->GetInstrument() != own && other && PlaysAllLike(*other, chord);
    });
}
