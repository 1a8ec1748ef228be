/*
 * Puts removed bars back at their index, giving them up, or takes added ones out.
 */
#include "score/undo/stave_bars_action.h"

#include "score/staves/stave_base.h"

void StaveBarsAction::Undo(const EditContext& context) {
    SetDone();
    if (OwnsRemovedObject())
        stave_.InsertBars(first_, std::move(removed_), context);
    else
        stave_.RemoveBars(first_, count_, context);
}
