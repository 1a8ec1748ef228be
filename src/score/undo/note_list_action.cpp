/*
 * Copies the whole note list on construction, so the record must be made before the notes are
 * changed.
 */
#include "score/undo/note_list_action.h"

#include "score/edit_context.h"
#include "score/notes/note_rest.h"

NoteListAction::NoteListAction(NoteRest& noteRest, uint16_t bar)
    : Action(Kind::Changed), noteRest_(noteRest), notes_(noteRest.Notes()), bar_(bar) {}

void NoteListAction::Undo(const EditContext& context) {
    SetDone();
    noteRest_.SetNoteList(notes_, BarEditContext(context, bar_));
}
