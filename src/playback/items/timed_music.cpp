/*
 * Turns a text that reads as a number of seconds into one effect over a stretch of its bar. The
 * stretch begins at the text and ends with the fermata chord that starts there, or at the barline
 * if there is none. A system object looks for such chords on all staves, any other text only on
 * its own.
 */
#include "playback/items/timed_music.h"

#include "playback/effects/play_set.h"
#include "playback/effects/tempo_effects.h"
#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/playing_options.h"
#include "score/playback/seconds_text.h"
#include "score/staves/stave.h"
#include "score/text/text_item.h"

#include <algorithm>

namespace {

bool HasFermata(const NoteRest& chord, const PlayingOptions& options) {
    const std::vector<ArticulationMark>& marks = options.Articulations();
    // Bit i of the chord's articulations belongs to entry i of the options' list, so the order of
    // that list matters.
    for (size_t i = 0; i < marks.size(); ++i)
        if (chord.Artic() >> i & 1 && marks[i].PauseLength > 0) return true;
    return false;
}

// Null where none begins at the position.
const NoteRest* FindHeldChord(const Bar& bar, int position, const PlayingOptions& options) {
    for (const Item* const item : bar.Items()) {
        const auto* chord = As<NoteRest>(item);
        if (!chord || item->Position() != position) continue;
        if (!chord->IsGraceNote() && HasFermata(*chord, options)) return chord;
    }
    return nullptr;
}

} // namespace

void MakeTimedMusicEffect(const Text& text, const MIDIRenderer& renderer, PlaySet& effects) {
    const double seconds = ReadSeconds(text.GetStyledString().GetPlainText(PartSelection()));
    if (seconds <= 0) return;
    const Bar& bar = *text.GetBar();
    const int start = std::clamp<int>(text.Position(), 0, bar.GetLength());
    int end = bar.GetLength();
    for (const auto& stave : renderer.GetMusic().Staves()) {
        const Bar* const other = stave->GetBarAt(bar.GetIndex());
        const bool isHeard = text.IsSystemObject() || other == &bar;
        const NoteRest* const held =
            isHeard && other ? FindHeldChord(*other, start, renderer.GetOptions()) : nullptr;
        // The shortest held chord wins: of two that end at 256 and 512, the effect ends at 256.
        if (held) end = std::min(end, other->GetNoteRestEnd(*held));
    }
    effects.Add<TimedMusicEffect>(seconds, start, end);
}
