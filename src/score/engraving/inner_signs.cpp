/*
 * Finds the clefs, key signatures and transpositions that stand inside a bar, and measures the box
 * that each takes up. FindInnerSigns filters the items of the bar, takes the height from
 * MeasureHeight and the width from the item itself, both for the stave's state just before that
 * item.
 */
#include "score/engraving/inner_signs.h"

#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/signatures/key_change.h"
#include "score/signatures/part_enableable.h"
#include "score/signatures/shown_key_change.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"

#include <algorithm>

static bool CanBeWithin(const Item& item, const Bar& bar) {
    const int type = item.TypeId();
    // Both ends are excluded: a sign at position 0 or at the bar's full length is not within it.
    return item.Position() > 0 && item.Position() < bar.GetLength() &&
           (type == TypeCode::Clef || type == TypeCode::KeySignature ||
            type == TypeCode::Transposition);
}

static InnerSign MeasureHeight(const Item& item, const StaveState& state) {
    constexpr int clef = 96;
    constexpr int accidental = 48;
    if (item.TypeId() == TypeCode::Clef) return {.top = clef, .bottom = -clef};
    const ShownKeyChange keys = FindShownKeyChange(item, state).value_or(ShownKeyChange());
    // Top and bottom start at 0, so the box includes the middle line even where all accidentals
    // lie above it.
    InnerSign height;
    for (const KeyChange::Sign& sign :
         LayOutKeyChange(state, keys.oldSharps, keys.newSharps).signs) {
        height.top = std::max(height.top, sign.position * kHalfSpace + accidental);
        height.bottom = std::min(height.bottom, sign.position * kHalfSpace - accidental);
    }
    return height;
}

std::vector<InnerSign> FindInnerSigns(const Bar& bar, const PartSelection& part) {
    std::vector<InnerSign> signs;
    if (bar.GetStave().IsSystemStave()) return signs; // the staves have its keys
    const auto& stave = static_cast<const Stave&>(bar.GetStave());
    for (const Item* const item : bar.Items()) {
        if (!CanBeWithin(*item, bar) || !IsShownIn(*item, part)) continue;
        // The state before the item still has the old key, which a key change needs to find its
        // signs.
        StaveState state = stave.GetPartStateBefore(part, bar.GetIndex(), *item);
        const InnerSign height = MeasureHeight(*item, state);
        int16_t left = 0;
        int16_t right = 0;
        // Without any width nothing is shown, so no column is needed.
        if (!item->GetExtent(part, state, left, right) || left == right) continue;
        const int dx = item->GetDx(part);
        InnerSign& sign = signs.emplace_back(height);
        sign.position = item->Position();
        sign.left = left + dx;
        sign.right = right + dx;
    }
    return signs;
}
