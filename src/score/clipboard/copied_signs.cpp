/*
 * Gives a copied passage the signs that held where it began, by building entries for them and
 * putting these in front of the copied ones. Keys and clefs are set at the end of the bar before
 * the passage, and the time at the start of its first bar, each unless a sign of its type stands
 * there.
 */
#include "score/clipboard/copied_signs.h"

#include "score/bars/bar.h"
#include "score/clipboard/paste_selection.h"
#include "score/music.h"
#include "score/selection/selection.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/system_stave.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace {

// C major may stand nowhere.
std::shared_ptr<Item> MakeKey(const Item* inForce) {
    // Without a key in force a default one is made, so that the passage still cancels the key of
    // the place it goes to.
    return inForce ? inForce->Clone() : std::make_shared<KeySignature>();
}

std::shared_ptr<Item> MakeKeyOfAll(const SystemStave& stave, int bar) {
    const KeySignature* inForce = nullptr;
    // Goes back bar by bar and stops at the first with a fitting key. Within a bar a later key
    // replaces an earlier one.
    for (; bar >= 0 && !inForce; --bar)
        for (const Item* const item : stave.GetBarAt(bar)->Items())
            if (const auto* key = As<KeySignature>(item); key && key->Enabled().Default())
                inForce = key;
    return MakeKey(inForce);
}

} // namespace

void AddSignsInForce(const Music& music, CopiedMusic& copied) {
    const int first = copied.range.GetStartBar();
    // A passage that begins inside a bar, or before bar 1, gets no signs.
    if (!copied.IsSystemPassage() || first < 1 || copied.range.GetStartSr() > 0) return;
    std::vector<PasteSelection> signs;
    // Those that stand there are copied already.
    const auto add = [&](int staveNumber, int barIndex, int16_t position,
                         const std::shared_ptr<Item>& sign) {
        StaveBase& stave = music.GetStave(staveNumber);
        Bar& bar = *stave.GetBarAt(barIndex);
        if (bar.FindItem(sign->TypeId(), position, std::max<int16_t>(position, 0))) return;
        sign->StorePosition(position);
        signs.emplace_back(Selection(&stave, &bar, sign.get(), BitMask192(0)), music);
    };
    for (const int number : copied.staves) {
        if (number == Music::kSystemStaveNumber) {
            add(number, first - 1, kBarEnd, MakeKeyOfAll(music.GetSystemStave(), first - 1));
            add(number, first, kBarStart, music.GetTimeSignatureInForce(first).Clone());
            continue;
        }
        const StaveState& state =
            music.GetStaveAt(number).GetPartStateAtBar(PartSelection(), first, kBeforeBarStart);
        add(number, first - 1, kBarEnd, MakeKey(state.GetKeySignature()));
        if (state.GetClef()) add(number, first - 1, kBarEnd, state.GetClef()->Clone());
    }
    copied.entries.insert(copied.entries.begin(), std::make_move_iterator(signs.begin()),
                          std::make_move_iterator(signs.end()));
}
