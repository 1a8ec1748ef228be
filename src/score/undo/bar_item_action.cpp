#include "score/undo/bar_item_action.h"

#include "score/bar.h"
#include "score/item.h"

void BarItemAction::Undo(const EditContext& context) {
    SetDone();
    if (OwnsRemovedObject())
        bar_.InsertItemAt(item_, index_, context);
    else
        bar_.DetachItem(*item_, context);
}
