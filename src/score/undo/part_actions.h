/*
 * Undo records for the list of dynamic parts and for the staves of each. Both keep the part's
 * number and call MusicParts with the undo's context.
 */
#pragma once

#include "score/music_parts.h"
#include "score/undo/action.h"

// A dynamic part came or went.
class PartListAction : public Action {
public:
    PartListAction(Kind kind, MusicParts& parts, int32_t part)
        : Action(kind), parts_(parts), part_(part) {}

    void Undo(const EditContext& context) override {
        // A part that was added is removed again; the other kinds restore it by its number.
        if (GetKind() == Kind::Added)
            parts_.Remove(part_, context);
        else
            parts_.Restore(part_, context);
    }

private:
    MusicParts& parts_;
    int32_t part_;
};

// The staves that a part showed before.
class PartStavesAction : public Action {
public:
    // The caller passes the old staves, not the new ones.
    PartStavesAction(MusicParts& parts, int32_t part, MusicParts::StaveList staves)
        : Action(Kind::Changed), parts_(parts), part_(part), staves_(std::move(staves)) {}

    void Undo(const EditContext& context) override { parts_.StoreStaves(part_, staves_, context); }

private:
    MusicParts& parts_;
    int32_t part_;
    MusicParts::StaveList staves_;
};
