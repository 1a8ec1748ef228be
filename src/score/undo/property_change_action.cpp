/*
 * Hands saved values back to their owner, for the whole score or for one part.
 */
#include "score/undo/property_change_action.h"

#include "score/edit_context.h"
#include "score/editable.h"

void PropertyChangeAction::Undo(const EditContext& context) {
    SetDone();
    target_.ApplyPlainUndoValue(id_, oldValue_, BarEditContext(context, bar_));
}

void PartPropertyChangeAction::Undo(const EditContext& context) {
    SetDone();
    PartSelection selection(part_);
    // A part that followed the score drops its override instead of storing the old value as its
    // own.
    selection.clear = !hadOwnValue_;
    // Makes ChangesPartValue accept a value equal to the one in force.
    selection.force = true;
    target_.ApplyUndoValue(id_, oldValue_, BarEditContext(EditContext(selection, context), bar_));
}
