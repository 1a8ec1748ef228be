/*
 * Works out which stave shows a chord or rest, and which ones a bar shows. FindHost turns the
 * note's wish into a stave by way of FindHostBeside, which can refuse it. FindVisitors,
 * FindStandingIn and FindStandingAt go the other way: they gather candidates from the bar and its
 * neighbours and ask FindHost about them, so both directions agree. GetStateWhereShown builds on
 * both to give a visiting chord the state of its host.
 */
#include "score/staves/showing_stave.h"

#include "score/bars/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/instrument.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <utility>

namespace {

bool IsInView(const Stave& stave, const PartSelection& part) {
    const Music& music = stave.GetMusic();
    return music.GetParts().IsStaveInPart(part.part, stave) &&
           (!music.GetEngravingRules().GetFocusOnStaves(part) || stave.ShowInFocus().Get(part));
}

bool HasStaveBeside(const Stave& stave) {
    const Instrument* const player = stave.GetInstrument();
    // A stave without an instrument isn't ruled out here: FindNextStave compares instruments, and
    // two staves that both have none count as belonging together.
    return !player || player->GetStaveCount() > 1;
}

} // namespace

bool IsOssia(const Stave& stave, const PartSelection& part) {
    // Small may differ between parts, so the same stave can be an ossia in one part and not in
    // another.
    return stave.Small().Get(part) &&
           std::ranges::any_of(stave.GetStateBars(0, stave.GetNumBarEntries()),
                               [&](int bar) { return stave.GetBarAt(bar)->HasStaveTypeChanges(); });
}

const Stave* FindNextStave(const Stave& stave, StaveSide side, const PartSelection& part) {
    if (!HasStaveBeside(stave)) return nullptr;
    const Music& music = stave.GetMusic();
    const int own = music.GetStaveNumber(stave);
    // A negative number means that the stave isn't in the score's list, so it has no neighbours.
    if (own < 0) return nullptr;
    const int step = side == StaveSide::Above ? -1 : 1;
    for (int i = own + step; i >= 0 && i < music.GetNumStaves(); i += step) {
        const Stave& next = music.GetStaveAt(i);
        // Tested before the ossia check, so another player's ossia ends the search too. From stave
        // 2 upwards, an ossia at 1 is passed over and stave 0 is returned if it has the same
        // instrument.
        if (next.GetInstrument() != stave.GetInstrument()) return nullptr;
        if (!IsOssia(next, part)) return &next;
    }
    return nullptr;
}

bool IsAbove(const Stave& stave, const Stave& other) {
    const Music& music = stave.GetMusic();
    return music.GetStaveNumber(stave) < music.GetStaveNumber(other);
}

const Stave* FindHost(const NoteRest& noteRest, const PartSelection& part, StavesInForce staves) {
    constexpr uint32_t above = 3;
    // 0 stays at home, 3 goes above, and any other value goes below.
    const uint32_t wish = noteRest.CrossStaveType();
    if (wish == 0) return nullptr;
    return FindHostBeside(noteRest, wish == above ? StaveSide::Above : StaveSide::Below, part,
                          staves);
}

const Stave* FindHostBeside(const NoteRest& noteRest, StaveSide side, const PartSelection& part,
                            StavesInForce staves) {
    const Bar* const bar = noteRest.GetBar();
    // The system stave has to be ruled out before the cast to Stave.
    if (!bar || bar->GetStave().IsSystemStave()) return nullptr;
    const auto& own = static_cast<const Stave&>(bar->GetStave());
    // Notes on an ossia stay there, just as FindNextStave never offers an ossia as a host.
    const Stave* const next = IsOssia(own, part) ? nullptr : FindNextStave(own, side, part);
    if (!next || (staves == StavesInForce::Shown && !IsInView(*next, part))) return nullptr;
    const auto typeOf = [&](const Stave& stave) {
        // Read at the note's own position, so a change of type in mid-bar can let later notes of
        // the bar visit and keep earlier ones at home.
        return stave.GetStaveTypeAt(bar->GetIndex(), noteRest.Position(), part);
    };
    const StaveType* const there = typeOf(*next);
    const StaveType* const here = typeOf(own);
    // A stave whose type isn't chosen yet neither sends nor receives notes.
    return there && here && there->Category == here->Category ? next : nullptr;
}

const Stave& FindShowingStave(const NoteRest& noteRest, const PartSelection& part,
                              StavesInForce staves) {
    const Stave* const host = FindHost(noteRest, part, staves);
    // The note has to be in a bar of an ordinary stave: FindHost accepts a missing bar, but this
    // fallback reads it.
    return host ? *host : static_cast<const Stave&>(noteRest.GetBar()->GetStave());
}

StaveState GetStateWhereShown(const NoteRest& noteRest, const PartSelection& part,
                              StavesInForce staves) {
    const Bar& bar = *noteRest.GetBar();
    const Stave* const host = FindHost(noteRest, part, staves);
    if (!host)
        return static_cast<const Stave&>(bar.GetStave())
            .GetPartStateBefore(part, bar.GetIndex(), noteRest, staves);
    const int16_t position = noteRest.Position();
    // The chord isn't among the host's own items, so the state can't be asked for before it as at
    // home. It is taken at the position, and the grace notes that stand there ahead of the chord
    // are added below.
    StaveState state = host->GetPartStateAtBar(part, bar.GetIndex(), position, staves);
    state.ReachChord(noteRest);
    for (const NoteRest* const other :
         FindStandingAt(*host->GetBarAt(bar.GetIndex()), position, part)) {
        if (other == &noteRest) break;
        // A main chord comes after the grace notes of both staves. A grace chord comes only after
        // those of its own bar, so the host's grace notes at that position leave it unaffected.
        const bool isBefore = other->GetBar() == &bar || !noteRest.IsGraceNote();
        if (!other->IsGraceNote() || !isBefore) continue;
        for (const Note& note : other->Notes())
            state.SetInForce(note.Diat(), note.Chrom2() - state.NaturalPitchOf(note.Diat()));
    }
    return state;
}

namespace {

// The same bar of the staves from which notes can come.
std::vector<const Bar*> FindBarsBeside(const Bar& bar, const PartSelection& part) {
    std::vector<const Bar*> bars;
    if (bar.GetStave().IsSystemStave()) return bars;
    const auto& stave = static_cast<const Stave&>(bar.GetStave());
    if (!HasStaveBeside(stave) || IsOssia(stave, part)) return bars;
    for (const StaveSide side : {StaveSide::Above, StaveSide::Below}) {
        const Stave* const next = FindNextStave(stave, side, part);
        // GetBarAt gives null where the neighbour has fewer bars, as can happen while staves are
        // being filled.
        const Bar* const beside = next ? next->GetBarAt(bar.GetIndex()) : nullptr;
        if (beside) bars.push_back(beside);
    }
    return bars;
}

} // namespace

std::vector<const NoteRest*> FindVisitors(const Bar& bar, const PartSelection& part,
                                          StavesInForce staves) {
    std::vector<const NoteRest*> visitors;
    for (const Bar* const beside : FindBarsBeside(bar, part))
        for (const Item* const item : beside->Items()) {
            const auto* const noteRest = As<NoteRest>(item);
            // The wish alone isn't enough: a note on the stave above may want to go further up,
            // and then its host is another stave.
            if (noteRest && FindHost(*noteRest, part, staves) == &bar.GetStave())
                visitors.push_back(noteRest);
        }
    // At one position grace notes sort first, since false comes before true: a grace chord at 256
    // precedes a main chord at 256. Being stable, the sort keeps those from above ahead of those
    // from below, as they were gathered.
    std::ranges::stable_sort(visitors, {}, [](const NoteRest* one) {
        return std::pair(one->Position(), !one->IsGraceNote());
    });
    return visitors;
}

std::vector<const NoteRest*> FindStandingIn(const Bar& bar, const PartSelection& part) {
    std::vector<const NoteRest*> standing;
    for (const Item* const item : bar.Items()) {
        const auto* const noteRest = As<NoteRest>(item);
        if (noteRest && !FindHost(*noteRest, part)) standing.push_back(noteRest);
    }
    const std::vector<const NoteRest*> visitors = FindVisitors(bar, part);
    standing.insert(standing.end(), visitors.begin(), visitors.end());
    return standing;
}

std::vector<const NoteRest*> FindStandingAt(const Bar& bar, int16_t position,
                                            const PartSelection& part) {
    std::vector<const NoteRest*> standing;
    const auto addFrom = [&](const Bar& home) {
        const ItemList& items = home.Items();
        // Items lie in order of position, so the first one at another position ends the search.
        for (int i = items.FindFirstAtOrAfter(position); i < items.Count(); ++i) {
            if (items.At(i)->Position() != position) break;
            const auto* const noteRest = As<NoteRest>(items.At(i));
            // Compared with the stave of the bar asked about, not of home: this drops own chords
            // that went elsewhere and neighbours' chords that stayed.
            if (noteRest && &FindShowingStave(*noteRest, part) == &bar.GetStave())
                standing.push_back(noteRest);
        }
    };
    // The own bar comes first, then above, then below, without sorting. GetStateWhereShown stops
    // at its chord and so depends on this order.
    addFrom(bar);
    for (const Bar* const beside : FindBarsBeside(bar, part))
        addFrom(*beside);
    return standing;
}
