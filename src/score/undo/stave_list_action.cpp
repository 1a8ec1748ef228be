/*
 * Puts a removed stave back at its index, or takes an added one out.
 */
#include "score/undo/stave_list_action.h"

#include "score/music.h"

void StaveListAction::Undo(const EditContext& context) {
    SetDone();
    if (OwnsRemovedObject())
        music_.InsertStave(stave_, index_, context);
    else
        music_.RemoveStave(*stave_, context);
}
