#pragma once

class ScoreView;

// What is chosen in a dialog goes to the selection, or where the user clicks next.
void CreateClef(ScoreView& view);
void CreateKeySignature(ScoreView& view);
void CreateTimeSignature(ScoreView& view);
void CreateBars(ScoreView& view);
void CreateBarNumber(ScoreView& view);
void CreateTuplet(ScoreView& view);
void CreateTransposition(ScoreView& view);
void CreateRehearsalMark(ScoreView& view);
void CreatePicture(ScoreView& view); // from a file
