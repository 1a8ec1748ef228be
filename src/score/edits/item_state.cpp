#include "score/edits/item_state.h"

#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

StaveState GetStateAt(const Item& item, const PartSelection& part) {
    const Bar& bar = *item.GetBar();
    const StaveBase& stave = bar.GetStave();
    if (!stave.IsSystemStave())
        return static_cast<const Stave&>(stave).GetPartStateBefore(part, bar.GetIndex(), item);
    StaveState state(part, &stave);
    state.SetEngravingRules(&stave.GetMusic().GetEngravingRules());
    return state;
}
