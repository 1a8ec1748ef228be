#pragma once

#include "score/items/item.h"

class NoteList;

// An item that takes time in its voice: a chord or rest, and the rest that fills an empty bar.
class RhythmItem : public Item {
public:
    virtual bool IsGraceNote() const = 0;
    virtual int NoteCount() const = 0;
    // As written; tuplets are not applied.
    virtual int GetDuration() const = 0;

    bool IsRhythmic() const override { return true; }
    bool IsVoiced() const override { return true; }
    bool AllowsSeveralVoices() const override { return false; }
    bool AffectsLayout() const override { return true; }

protected:
    using Item::Item;
};
