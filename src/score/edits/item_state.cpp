/*
 * Works out the stave state in force at an item, by its kind and by the stave it stands on.
 */
#include "score/edits/item_state.h"

#include "score/bars/bar.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"

StaveState GetStateAt(const Item& item, const PartSelection& part) {
    // Notes go first: the stave of their bar need not be the one that shows them.
    if (const auto* const noteRest = As<NoteRest>(item)) return GetStateWhereShown(*noteRest, part);
    const Bar& bar = *item.GetBar();
    const StaveBase& stave = bar.GetStave();
    if (!stave.IsSystemStave())
        return static_cast<const Stave&>(stave).GetPartStateBefore(part, bar.GetIndex(), item);
    StaveState state(part, &stave);
    state.SetEngravingRules(&stave.GetMusic().GetEngravingRules());
    return state;
}
