/*
 * Reverses an insertion by detaching the item, and a removal by inserting it at its old index.
 */
#include "score/undo/bar_item_action.h"

#include "score/bars/bar.h"
#include "score/items/item.h"

void BarItemAction::Undo(const EditContext& context) {
    SetDone();
    if (OwnsRemovedObject())
        bar_.InsertItemAt(item_, index_, context);
    else
        bar_.DetachItem(*item_, context);
}
