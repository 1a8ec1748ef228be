#pragma once

#include "view/focus/note_input_focus_policy.h"

class Item;

// Keeps the text in sight that is edited on the page, and the stave that it belongs to.
class TextEditFocusPolicy : public NoteInputFocusPolicy {
public:
    // Stave -1: a text of the whole system.
    TextEditFocusPolicy(int stave, int bar, const Item* item)
        : stave_(stave), bar_(bar), item_(item) {}

protected:
    ScoreRect GetFocusRect(const ScoreLayoutView& view) const override;
    bool FollowsZoomMode() const override { return false; }

private:
    int stave_;
    int bar_;
    const Item* item_;
};
