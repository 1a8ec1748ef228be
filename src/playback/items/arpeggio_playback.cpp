/*
 * Turns an arpeggio line into one effect that holds the pitches to be rolled. The two ends of the
 * line become a range of stave heights, and the notes that begin at its position are taken if they
 * lie within it. Where an end reaches over to a neighbouring stave of the same instrument, the
 * notes there are added whatever their height. The pitches gather in one std::set, so a unison
 * between voices or staves is rolled once.
 */
#include "playback/items/arpeggio_playback.h"

#include "playback/effects/length_effects.h"
#include "playback/effects/play_set.h"
#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/housestyle/line_style.h"
#include "score/instruments/instrument.h"
#include "score/lines/arpeggio_reach.h"
#include "score/lines/line.h"
#include "score/notes/note_rest.h"
#include "score/options/playing_options.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <climits>
#include <set>

namespace {

// Heights on a stave that a line stands before.
struct Reach {
    // The defaults shut nothing out, so a plain {} takes notes of whatever height.
    int lowest = INT_MIN;
    int highest = INT_MAX;
};

Reach FindReach(const Line& line) {
    constexpr int kPastHead = kBeyondArpeggio / 2; // less far than the next step
    const PartSelection score;
    const int start = line.GetDy(score);
    const int end = line.GetRhDy(score);
    Reach reach;
    // A side that goes on to the next stave stays open. Otherwise the range is drawn in from the
    // end of the line: ends at -10 and 50 give -10 + kPastHead to 50 - kPastHead.
    if (!IsArpeggioOver(line, -1)) reach.lowest = std::min(start, end) + kPastHead;
    if (!IsArpeggioOver(line, 1)) reach.highest = std::max(start, end) - kPastHead;
    return reach;
}

// In quarter tones, of all notes that begin there.
void AddPitches(const Line& line, const Stave& stave, const Reach& reach, std::set<int>& pitches) {
    const int index = line.GetBar()->GetIndex();
    const Bar* const bar = stave.GetBarAt(index);
    if (!bar) return;
    const auto hostOf = [](const NoteRest& chord) {
        return FindHost(chord, PartSelection(), StavesInForce::All);
    };
    // Null if the line's voices have no chord here; then notes are taken whichever stave hosts
    // them.
    const NoteRest* const own = line.GetBar()->FindNoteRestAt(line.Position(), line.Voices());
    for (const Item* const item : bar->Items()) {
        const auto* chord = As<NoteRest>(item);
        if (item->Position() != line.Position() || !chord || chord->IsGraceNote()) continue;
        // Of one hand on two staves, it means the notes on that of its own chord.
        if (own && bar == line.GetBar() && hostOf(*chord) != hostOf(*own)) continue;
        // Heights depend on the stave on which the chord is shown, which need not be the one that
        // holds it.
        const StaveState state = GetStateWhereShown(*chord, PartSelection(), StavesInForce::All);
        for (const Note& note : chord->Notes()) {
            const int height = state.GetNoteHeight(note);
            if (reach.lowest <= height && height <= reach.highest) pitches.insert(note.Chrom2());
        }
    }
}

std::set<int> FindRolledPitches(const Line& line) {
    const auto& stave = static_cast<const Stave&>(line.GetBar()->GetStave());
    std::set<int> pitches;
    AddPitches(line, stave, FindReach(line), pitches);
    if (pitches.empty()) AddPitches(line, stave, {}, pitches); // it was moved away from its chord
    const Instrument* const player = stave.GetInstrument();
    // With no instrument, -1 keeps both neighbour steps below from using the null player.
    const int index = player ? player->IndexOfStave(stave) : -1;
    if (index > 0 && IsArpeggioOver(line, 1))
        AddPitches(line, *player->GetStaves()[index - 1], {}, pitches);
    if (index >= 0 && index + 1 < player->GetStaveCount() && IsArpeggioOver(line, -1))
        AddPitches(line, *player->GetStaves()[index + 1], {}, pitches);
    return pitches;
}

} // namespace

bool IsArpeggioOver(const Item& item, int side) {
    if (item.TypeId() != TypeCode::ArpeggioLine) return false;
    const auto& line = static_cast<const Line&>(item);
    const PartSelection score;
    const Bar& bar = *line.GetBar();
    const NoteRest* const chord = bar.FindNoteRestAt(line.Position(), line.Voices());
    if (chord && FindHost(*chord, score, StavesInForce::All)) return false;
    const HeadSpan own = FindHeadSpan(static_cast<const Stave&>(bar.GetStave()), bar.GetIndex(),
                                      line.Position(), score);
    // Multiplying by the side mirrors the stave, so one comparison serves both directions. For
    // side -1, ends at -12 and 30 become 12 and -30, and 12 is held against the negated lowest
    // head.
    const int end = std::max(side * line.GetDy(score), side * line.GetRhDy(score));
    return ReachesNextStave(end, side > 0 ? own.highest : -own.lowest);
}

void MakeArpeggioEffect(const Item& item, StavePlayState&, MIDIRenderer& renderer,
                        PlaySet& effects) {
    const auto& line = static_cast<const Line&>(item);
    const LineStyle* const style = line.GetLineStyle();
    // A line without a style is rolled upwards.
    effects.Add<ArpeggioEffect>(style && style->ArpeggioType == ArpeggioLineType::Down,
                                renderer.GetOptions().GetArpeggiateTime(), FindRolledPitches(line));
}
