#include "score/engraving/inner_signs.h"

#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

static bool CanBeWithin(const Item& item, const Bar& bar) {
    const int type = item.TypeId();
    return item.Position() > 0 && item.Position() < bar.GetLength() &&
           (type == TypeCode::Clef || type == TypeCode::KeySignature ||
            type == TypeCode::Transposition);
}

std::vector<InnerSign> FindInnerSigns(const Bar& bar, const PartSelection& part) {
    std::vector<InnerSign> signs;
    if (bar.GetStave().IsSystemStave()) return signs; // the staves have its keys
    const auto& stave = static_cast<const Stave&>(bar.GetStave());
    const MusicOptions& rules = stave.GetMusic().GetEngravingRules();
    for (const Item* const item : bar.Items()) {
        if (!CanBeWithin(*item, bar) || item->IsHiddenIn(part) ||
            !item->IsEnabledInPart(part, rules, bar.GetIndex()))
            continue;
        StaveState state = stave.GetPartStateBefore(part, bar.GetIndex(), *item);
        int16_t left = 0;
        int16_t right = 0;
        if (!item->GetExtent(part, state, left, right) || left == right) continue;
        const int dx = item->GetDx(part);
        signs.push_back({item->Position(), left + dx, right + dx});
    }
    return signs;
}
