/*
 * Copies an item's visibility on construction, so the record must be made before the flags change;
 * undo restores score and parts in one call.
 */
#include "score/undo/item_part_flags_action.h"

#include "score/edit_context.h"
#include "score/items/item.h"

ItemPartFlagsAction::ItemPartFlagsAction(Item& item, uint16_t bar)
    : Action(Kind::Changed), item_(item), hiddenInScore_(item.IsHiddenInScore()),
      hiddenInPart_(item.HiddenInPart()), bar_(bar) {}

void ItemPartFlagsAction::Undo(const EditContext& context) {
    SetDone();
    item_.RestoreVisibility(hiddenInScore_, hiddenInPart_, BarEditContext(context, bar_));
}
