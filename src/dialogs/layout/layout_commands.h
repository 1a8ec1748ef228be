#pragma once

class ScoreView;

// Dialogs that decide where everything stands.
void SetUpDocument(ScoreView& view);
void EditAutomaticLayout(ScoreView& view);
void EditNoteSpacing(ScoreView& view);
void EditDefaultPositions(ScoreView& view);
