#pragma once

#include "score/notes/note_list.h"
#include "score/undo/action.h"

class NoteRest;

// The undo record of changed notes: the whole list as it was.
class NoteListAction : public Action {
public:
    NoteListAction(NoteRest& noteRest, uint16_t bar);

    void Undo(const EditContext& context) override;

private:
    NoteRest& noteRest_;
    NoteList notes_;
    uint16_t bar_;
};
