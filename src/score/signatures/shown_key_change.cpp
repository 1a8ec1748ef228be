/*
 * Decides which change of key a sign shows when key signatures and transpositions meet at one
 * position. The first of them in the bar shows the joint change, and the later ones show nothing.
 * The context must be the state before the sign, so callers ask before they enter it.
 */
#include "score/signatures/shown_key_change.h"

#include "score/bars/bar.h"
#include "score/signatures/key_change.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/transposition.h"
#include "score/staves/stave_context.h"

static bool ChangesKey(const Item& item) {
    return item.TypeId() == TypeCode::KeySignature || item.TypeId() == TypeCode::Transposition;
}

std::optional<ShownKeyChange> FindShownKeyChange(const Item& sign, const StaveContext& context) {
    StaveContext after = context;
    // Whatever is not a key signature is cast to a transposition, so only items that pass
    // ChangesKey may come here.
    const auto pass = [&](const Item& item) {
        if (const auto* key = As<KeySignature>(item))
            after.SetKeySignature(key);
        else
            after.SetTransposition(static_cast<const Transposition*>(&item));
    };
    pass(sign);
    const ShownKeyChange alone{context.GetDisplaySharps(), after.GetDisplaySharps()};
    const Bar* const bar = sign.GetBar();
    if (!bar || !context.GetEngravingRules()) return alone;
    bool isAlone = true;
    bool isBehind = false; // the others, in the order of the bar
    for (const Item* const item : bar->Items()) {
        if (item == &sign) isBehind = true;
        const bool isWithIt = item != &sign && ChangesKey(*item) &&
                              item->Position() == sign.Position() &&
                              IsShownIn(*item, context.GetPart());
        if (!isWithIt) continue;
        // An earlier sign at this position already shows the change for both.
        if (!isBehind) return std::nullopt;
        isAlone = false;
        pass(*item);
    }
    const ShownKeyChange change{alone.oldSharps, after.GetDisplaySharps()};
    // Signs together can cancel out: a new key of 2 sharps with a transposition of a major second
    // up still shows 0.
    const bool isSame = !isAlone && change.oldSharps == change.newSharps;
    return isSame ? std::nullopt : std::optional(change);
}

int GetWidthOfKeyChange(const Item& sign, const StaveContext& context) {
    const auto change = FindShownKeyChange(sign, context);
    if (!change) return 0;
    const bool isSame = change->oldSharps == change->newSharps;
    // A lone key signature that repeats the key keeps its width, as its accidentals are written
    // again.
    if (isSame && sign.TypeId() == TypeCode::Transposition) return 0;
    return LayOutKeyChange(context, change->oldSharps, change->newSharps).width;
}
