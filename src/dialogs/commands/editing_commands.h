#pragma once

class ScoreView;

// Commands that edit the music after a dialog.
void ShowUndoHistory(ScoreView& view);
void ShowRedoHistory(ScoreView& view);
void EditBeamGroups(ScoreView& view);
void ShowEmptyStaves(ScoreView& view);
void AlignStaves(ScoreView& view);
