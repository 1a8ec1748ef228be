/*
 * Works out which accidentals stand where a key changes, and draws them. LayOutKeyChange compares
 * the old count of sharps with the new one and has AddRun append up to two runs, naturals first,
 * to a single KeyChange whose width grows with each sign. PlacesOf supplies the heights for the
 * clef. DrawKeyChange paints that layout and hands its width on.
 */
#include "score/signatures/key_change.h"

#include "score/housestyle/clef_style.h"
#include "score/housestyle/music_symbol.h"
#include "score/housestyle/stave_type.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave_context.h"
#include "score/staves/stave_units.h"

#include <cstdlib>

namespace {

constexpr int kSteps = 7;

// Where a clef puts the accidentals of a key.
struct KeyPlaces {
    int first;
    int step; // to the next accidental
    int highest;
};

KeyPlaces PlacesOf(const ClefStyle* clef, bool sharps) {
    static const ClefStyle treble = [] {
        ClefStyle style;
        style.Diat = 41;
        return style;
    }();
    if (!clef) clef = &treble;
    const int middleLine = clef->Diat % kSteps;
    // Steps count from C as 0. In treble the middle line is 41 % 7 = 6, a B, so the F of the first
    // sharp is at 3 - 6 + 7 = 4, the top line.
    const int f = 3 - middleLine + (middleLine == kSteps - 1 ? kSteps : 0);
    if (sharps) return {f, 4, clef->MaxSharpPos};
    return {f + 3, 3, clef->MaxFlatPos};
}

// The accidentals of a key from one to another, the first having the number 1.
void AddRun(KeyChange& change, int symbol, int from, int to, int advance, const KeyPlaces& places) {
    int position = places.first;
    // Walks from the first accidental even when from is larger, so that naturals stand just where
    // the old key had its signs.
    for (int i = 1; i <= to; ++i) {
        // An octave down: starting at 4 with a highest of 5, sharps fall on 4, 1, 5, 2, -1, 3 and
        // 0.
        if (position > places.highest) position -= kSteps;
        if (i >= from) {
            change.signs.push_back({symbol, position, change.width});
            change.width += advance;
        }
        position += places.step;
    }
}

} // namespace

KeyChange LayOutKeyChange(const StaveContext& state, int oldSharps, int newSharps) {
    KeyChange change;
    const MusicOptions* const rules = state.GetEngravingRules();
    if (!rules || (state.GetStaveType() && state.GetStaveType()->IsTab())) return change;

    // Accidentals of the old key that the new one has not.
    const bool sameKind = (oldSharps > 0) == (newSharps > 0);
    // From 4 sharps to 2 this keeps 2, and the third and fourth get naturals. From 3 sharps to 2
    // flats it keeps none.
    const int kept = newSharps != 0 && sameKind ? std::abs(newSharps) : 0;
    const int old = std::abs(oldSharps);
    // A new key of 0 gets its naturals whatever the option says, as it has no other accidentals to
    // show the change.
    if (old > kept && (newSharps == 0 || rules->GetCautionaryNaturals())) {
        AddRun(change, MusicSymbol::PlainNatural, kept + 1, old, rules->GetKeySigNaturalW(),
               PlacesOf(state.GetClefStyle(), oldSharps > 0));
    }

    const bool sharps = newSharps > 0;
    AddRun(change, sharps ? MusicSymbol::Sharp : MusicSymbol::Flat, 1, std::abs(newSharps),
           sharps ? rules->GetKeySigSharpW() : rules->GetKeySigFlatW(),
           PlacesOf(state.GetClefStyle(), sharps));
    return change;
}

int DrawKeyChange(int x, MusicPainter& painter, const StaveContext& state, int oldSharps,
                  int newSharps, const DrawRequest& request) {
    const KeyChange change = LayOutKeyChange(state, oldSharps, newSharps);
    for (const KeyChange::Sign& sign : change.signs)
        painter.DrawSymbolByIndex(request, sign.symbol, {x + sign.x, sign.position * kHalfSpace});
    if (change.signs.empty() && request.item) {
        const DrawRequest mark{.item = request.item,
                               .flags = DrawRequest::Selectable | DrawRequest::Hidden,
                               .priority = 128};
        painter.DrawStyledLine(mark, nullptr, {x, 96}, {x + 64, -96});
    }
    return change.width;
}
