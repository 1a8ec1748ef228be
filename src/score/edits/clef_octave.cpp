/*
 * Keeps the transposition of a stave in step with the octave figure of its clefs, so that an
 * octave is told either by the clef or by the transposition. AddOctaveOf puts a transposition at a
 * changed clef and ends it at the next one; FindOctaveOf recognises such a one by working out the
 * same result again; KeepOctaveBehind carries it on from the next clef when it is about to go. All
 * three compare transpositions by address to see whether the same one is still in force.
 */
#include "score/edits/clef_octave.h"

#include "score/bars/bar.h"
#include "score/edits/item_placer.h"
#include "score/instruments/default_instrument_list.h"
#include "score/instruments/taken_instrument.h"
#include "score/music.h"
#include "score/notes/note.h"
#include "score/signatures/clef.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

namespace {

// The interval in the transposed view and the one at concert pitch, each in steps and quarter
// tones.
struct Intervals {
    TransposingInterval transposed;
    TransposingInterval concert;
};

Intervals GetIntervals(const Transposition& change, const PartSelection& part) {
    const auto get = [&](bool transposed) {
        return TransposingInterval{static_cast<int16_t>(change.GetDiatonic(part, transposed)),
                                   static_cast<int16_t>(change.GetChromatic2(part, transposed))};
    };
    return {get(true), get(false)};
}

// What the figure 8 or 15 at a clef says.
TransposingInterval GetOctave(const ClefStyle* clef) {
    constexpr int plainClefs[] = {31, 35, 39}; // the steps F, C and G that they are centred on
    // A centre of 32 is 7 steps below 39 and gives one octave down, -7 steps and -24 quarter
    // tones; 39 itself gives none. The three plain centres leave different remainders by 7, so no
    // more than one can match.
    const int centre = clef ? clef->Diat + clef->CentrePos : 0;
    for (const int plain : plainClefs) {
        const int steps = centre - plain;
        // The clef has to be checked here too: the centre 0 of a missing clef is a whole number of
        // octaves from 35.
        if (clef && steps % kStepsInOctave == 0)
            return {static_cast<int16_t>(steps),
                    static_cast<int16_t>(steps / kStepsInOctave * kQuarterTonesInOctave)};
    }
    return {};
}

// An instrument that was taken up at this transposition goes before the stave's own player. Null
// if neither leads to a known one.
const DefaultInstrument* FindInstrument(const Stave& stave, const Transposition& now) {
    if (const DefaultInstrument* const taken = FindTakenInstrument(&now)) return taken;
    const Instrument* const player = stave.GetInstrument();
    return player ? GetDefaultInstruments().FindByName(player->GetDefaultInstrumentName())
                  : nullptr;
}

// What the instrument has with the new clef.
Intervals FitToClef(const Stave& stave, const Transposition& now, const PartSelection& part,
                    TransposingInterval before, TransposingInterval after) {
    constexpr TransposingInterval none;
    const Intervals old = GetIntervals(now, part);
    // With the same octave as before, the old intervals go back unchanged, and the caller then
    // adds nothing.
    if (before == after) return old;
    Intervals plain = old; // with a clef that tells no octave
    // No transposition can mean that the old clef told the octave. That holds if the instrument's
    // usual interval is just what this clef said; if not, the clef has no say and nothing changes.
    if (old.transposed == none) {
        const DefaultInstrument* const usual = FindInstrument(stave, now);
        if (!usual || !(before == TransposingInterval{usual->partDiat, usual->partChrom2}))
            return old;
        plain = {before, {usual->scoreDiat, usual->scoreChrom2}};
    }
    // If an instrument sounds an octave down and its clef loses the 8, the transposition takes
    // over the -7 steps. If the clef gains the 8, both agree and the transposition becomes none,
    // as does the concert one if it is the same.
    if (!(plain.transposed == after)) return plain;
    return {none, plain.concert == after ? none : plain.concert};
}

// The sign has to stand on an ordinary stave, as the cast does not check it. Callers compare the
// address they get, not the intervals.
const Transposition* GetTranspositionAt(const Item& sign, const PartSelection& part) {
    const Bar& bar = *sign.GetBar();
    return static_cast<const Stave&>(bar.GetStave())
        .GetPartStateAtBar(part, bar.GetIndex(), sign.Position())
        .GetTransposition();
}

const Item* FindNextClef(const Clef& clef) {
    const StaveBase& stave = clef.GetBar()->GetStave();
    // The search starts one position behind the clef, so it does not find itself; from the next
    // bar on, whole bars are searched.
    int from = clef.Position() + 1;
    for (int i = clef.GetBar()->GetIndex(); i < stave.GetNumBarEntries(); ++i, from = kBarStart)
        if (const Item* const next =
                stave.GetBarAt(i)->FindItem(TypeCode::Clef, static_cast<int16_t>(from), kBarEnd))
            return next;
    return nullptr;
}

void AddAt(const Item& sign, std::shared_ptr<Transposition> change, const EditContext& edit) {
    Bar& bar = *sign.GetBar();
    change->StorePosition(sign.Position());
    ItemPlacer(bar.GetStave().GetMusic(), edit).Add(bar.GetStave(), bar.GetIndex(), change);
}

} // namespace

void AddOctaveOf(const Clef& clef, const ClefStyle* before, const PartSelection& part,
                 const EditContext& edit) {
    const auto& stave = static_cast<const Stave&>(clef.GetBar()->GetStave());
    const Transposition* const now = GetTranspositionAt(clef, part);
    if (!now) return;
    const Intervals old = GetIntervals(*now, part);
    const Intervals fitting =
        FitToClef(stave, *now, part, GetOctave(before), GetOctave(clef.GetClefStyle(part)));
    // The transposed interval alone decides; a difference at concert pitch adds no transposition.
    if (fitting.transposed == old.transposed) return;
    const auto make = [&, name = now->GetInstrumentName()](const Intervals& intervals) {
        auto change = std::make_shared<Transposition>(intervals.transposed, intervals.concert,
                                                      clef.Position(), part);
        change->SetInstrumentName(name);
        return change;
    };
    const Item* const next = FindNextClef(clef);
    // The next clef has to come first: once the new transposition stands at this clef, it would be
    // the one in force there, and the old intervals would not be restored. If another
    // transposition comes in between, that one already ends the new one.
    if (next && GetTranspositionAt(*next, part) == now) AddAt(*next, make(old), edit);
    AddAt(clef, make(fitting), edit);
}

Transposition* FindOctaveOf(const Clef& clef) {
    const Bar& bar = *clef.GetBar();
    if (bar.GetStave().IsSystemStave()) return nullptr;
    // Looks at the very position of the clef, where AddOctaveOf puts its transposition.
    auto* const change = static_cast<Transposition*>(
        bar.FindItem(TypeCode::Transposition, clef.Position(), clef.Position()));
    if (!change) return nullptr;
    const auto& stave = static_cast<const Stave&>(bar.GetStave());
    const PartSelection score;
    const TransposingInterval before =
        GetOctave(stave.GetPartStateBefore(score, bar.GetIndex(), clef).GetClefStyle());
    const Transposition* const old =
        stave.GetPartStateBefore(score, bar.GetIndex(), *change).GetTransposition();
    // Another name means that the instrument changes here, so the transposition is not the clef's.
    if (!old || old->GetInstrumentName() != change->GetInstrumentName()) return nullptr;
    const Intervals fitting =
        FitToClef(stave, *old, score, before, GetOctave(clef.GetClefStyle(score)));
    const TransposingInterval now = GetIntervals(*change, score).transposed;
    // It belongs to the clef if it says what FitToClef gives for this change of clef and differs
    // from what was in force before. One that repeats the old interval is left alone.
    const bool isOwn = fitting.transposed == now && !(GetIntervals(*old, score).transposed == now);
    return isOwn ? change : nullptr;
}

// Has to be called while `going` is still in its bar, as it is looked up by address in the state
// at the next clef. The clone gets its new position in AddAt.
void KeepOctaveBehind(const Clef& clef, const Transposition& going, const EditContext& edit) {
    const Item* const next = FindNextClef(clef);
    if (next && GetTranspositionAt(*next, PartSelection()) == &going)
        AddAt(*next, std::static_pointer_cast<Transposition>(going.Clone()), edit);
}
