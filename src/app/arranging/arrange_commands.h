#pragma once

class GuiWindow;
class NotAgainMessages;
class ScoreView;

// Writes what was copied onto the selected staves, in a style that the user chooses. One step to
// undo.
void ArrangeCopiedMusic(ScoreView& view, NotAgainMessages& messages);
void EditArrangeStyles(GuiWindow& parent, NotAgainMessages& messages);
