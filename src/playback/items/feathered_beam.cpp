/*
 * Finds the beam that a short note belongs to and bends time within it, so that its notes speed up
 * or slow down while its start and end stay in place.
 */
#include "playback/items/feathered_beam.h"

#include "score/bars/bar.h"
#include "score/notes/note_rest.h"

#include <cmath>

namespace {

struct Beam {
    int start = 0;
    int end = 0;
    FeatheredBeam feathering = FeatheredBeam::None;
};

Beam FindBeamOf(const NoteRest& chord) {
    const Bar& bar = *chord.GetBar();
    Beam beam;
    bool isFound = false;
    for (const Item* const item : bar.Items()) {
        if (item->TypeId() != TypeCode::NoteRest || !(item->Voices() & chord.Voices())) continue;
        const auto& other = static_cast<const NoteRest&>(*item);
        if (other.IsGraceNote()) continue;
        const bool goesOn =
            other.Beam() == BeamSetting::Continue || other.Beam() == BeamSetting::Subgroup;
        // A chord that doesn't go on opens a new beam. Once the wanted chord has been seen it ends
        // the search instead, so the beam returned is the one around that chord.
        if (!goesOn) {
            if (isFound) break;
            beam = {other.Position(), 0, FeatheredBeam::None};
        }
        isFound = isFound || &other == &chord;
        beam.end = bar.GetNoteRestEnd(other);
        // Whichever chord of the beam carries the feathering, it holds for all; the last one found
        // counts.
        if (other.Feathered() != FeatheredBeam::None) beam.feathering = other.Feathered();
    }
    return beam;
}

} // namespace

std::optional<FeatheredTime> FindFeatheredTime(const NoteRest& chord) {
    constexpr double bend = 0.6; // the slowest notes take four times as long as the fastest
    if (chord.IsGraceNote() || chord.GetDuration() >= kQuarterNote) return std::nullopt;
    const Beam beam = FindBeamOf(chord);
    if (beam.feathering == FeatheredBeam::None || beam.end <= beam.start) return std::nullopt;
    const double sign = beam.feathering == FeatheredBeam::Faster ? 1 : -1;
    const int length = beam.end - beam.start;
    const auto move = [&](int position) {
        const double share = static_cast<double>(position - beam.start) / length;
        // The added term is 0 at both ends. In a beam from 0 to 256 that gets faster, position 128
        // is half way, moves to 0.65 and lands on 166.
        const double moved = share + sign * bend * share * (1 - share);
        return beam.start + static_cast<int>(std::lround(moved * length));
    };
    const int start = move(chord.Position());
    // Both ends go through the same mapping, so a note stops exactly where the next begins,
    // without gaps from rounding.
    return FeatheredTime{start, move(chord.GetBar()->GetNoteRestEnd(chord)) - start};
}
