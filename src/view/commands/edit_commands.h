#pragma once

#include <optional>

class EditContext;
class Music;
class ScoreView;

// Commands that change the music that is selected, or the last edit.
void UndoEdit(ScoreView& view);
void RedoEdit(ScoreView& view);

void DeleteSelection(ScoreView& view);
// Whether selected bars may go. Whoever looks at a part does not see what else goes with them, and
// is asked; nothing when that was no answer.
std::optional<bool> AskForBarsOfPart(ScoreView& view);
// Bars go with a passage of all staves that holds whole ones, and may lose them. Any other passage
// loses only what is in it.
void FitPassageToDeletion(Music& music, bool mayLoseBars, const EditContext& edit);
// Texts with the name of the part are the same in all parts. True when a selected one shall only
// disappear from the part that is shown.
bool AskToHidePartName(ScoreView& view);
// Typed letters change the notes from the selected one on, or no longer do.
void ToggleRepitching(ScoreView& view);
void AddBarAtEnd(ScoreView& view);
void AddHitPoint(ScoreView& view); // where playback stands
void FlipSelection(ScoreView& view);
void RespellSelection(ScoreView& view);
void ResetPositionOfSelection(ScoreView& view);
void ResetDesignOfSelection(ScoreView& view);
// In the full score and in every part, after a question.
void ResetPositionInAllParts(ScoreView& view);
void ResetDesignInAllParts(ScoreView& view);
void AlignSelection(ScoreView& view, bool inRow);
enum class CrossStave { Own = 0, Below = 2, Above = 3 }; // as NoteRest::CrossStaveType
void MoveNotesToStave(ScoreView& view, CrossStave where);
