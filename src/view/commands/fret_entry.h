#pragma once

class EditContext;
class ScoreView;

// Whether the user writes tablature: what is selected begins with a fret or rest there, or the
// caret stands on a string. The arrow keys choose strings and places then.
bool IsWritingTablature(const ScoreView& view);

// Types a fret: into the selected notes, else at the caret, on its string. False when there is
// neither.
bool EnterFret(ScoreView& view, int fret, const EditContext& edit);
