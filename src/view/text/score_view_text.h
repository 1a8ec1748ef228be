#pragma once

// Edits a text on the page, in the place where it stands.
class ScoreViewText {
public:
    bool IsEditing() const { return false; }
    // What was typed goes into the score. False when no text was being edited.
    bool FinishIfEditing() { return false; }
};
