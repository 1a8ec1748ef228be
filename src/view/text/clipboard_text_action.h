#pragma once

#include "core/text/text.h"
#include "score/undo/action.h"

// Gives the clipboard back the syllables that an edit took from it. What was copied since stays.
class ClipboardTextAction : public Action {
public:
    ClipboardTextAction(const String& before, const String& after)
        : Action(Kind::Changed), before_(before), after_(after) {}

    void Undo(const EditContext& context) override;
    bool ChangesDocument() const override { return false; }

private:
    String before_;
    String after_;
};
