/*
 * Puts removed bars back where they began, or takes out as many as were added.
 */
#include "score/undo/score_bars_action.h"

#include "score/music.h"

void ScoreBarsAction::Undo(const EditContext& context) {
    SetDone();
    if (OwnsRemovedObject())
        music_.InsertScoreBars(first_, std::move(removed_), context);
    else
        music_.RemoveScoreBars(first_, count_, context);
}
