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
#include "score/staves/stave.h"

#include <algorithm>
#include <set>

namespace {

// In quarter tones, of all chords that the line stands before.
std::set<int> FindRolledPitches(const Item& line) {
    const Bar& bar = *line.GetBar();
    const auto& stave = static_cast<const Stave&>(bar.GetStave());
    std::set<int> pitches;
    const auto addChordsOf = [&](const Stave& other) {
        const Bar* const chords = other.GetBarAt(bar.GetIndex());
        if (!chords) return;
        for (const Item* const item : chords->Items()) {
            const auto* chord = As<NoteRest>(item);
            if (item->Position() != line.Position() || !chord) continue;
            for (int i = 0; !chord->IsGraceNote() && i < chord->NoteCount(); ++i)
                pitches.insert(chord->Notes()[i].Chrom2());
        }
    };
    addChordsOf(stave);
    const Instrument* const player = stave.GetInstrument();
    const int index = player ? player->IndexOfStave(stave) : -1;
    if (index > 0 && IsArpeggioOver(line, 1)) addChordsOf(*player->GetStaves()[index - 1]);
    if (index >= 0 && index + 1 < player->GetStaveCount() && IsArpeggioOver(line, -1))
        addChordsOf(*player->GetStaves()[index + 1]);
    return pitches;
}

} // namespace

bool IsArpeggioOver(const Item& item, int side) {
    if (item.TypeId() != TypeCode::ArpeggioLine) return false;
    const auto& line = static_cast<const Line&>(item);
    const PartSelection score;
    const Bar& bar = *line.GetBar();
    const HeadSpan own = FindHeadSpan(static_cast<const Stave&>(bar.GetStave()), bar.GetIndex(),
                                      line.Position(), score);
    const int end = std::max(side * line.GetDy(score), side * line.GetRhDy(score));
    return ReachesNextStave(end, side > 0 ? own.highest : -own.lowest);
}

void MakeArpeggioEffect(const Item& item, StavePlayState&, MIDIRenderer& renderer,
                        PlaySet& effects) {
    const LineStyle* const style = static_cast<const Line&>(item).GetLineStyle();
    effects.Add<ArpeggioEffect>(style && style->ArpeggioType == ArpeggioLineType::Down,
                                renderer.GetOptions().GetArpeggiateTime(), FindRolledPitches(item));
}
