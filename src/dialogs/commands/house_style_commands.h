#pragma once

class ScoreView;

// What is chosen goes to the selection, or where the user clicks next.
void CreateSymbol(ScoreView& view);
void CreateLine(ScoreView& view);

// The signs of the score's house style.
void EditSymbols(ScoreView& view);
void EditLines(ScoreView& view);
void EditNoteheads(ScoreView& view); // the one that is chosen goes to the selected notes
void EditStaveTypes(ScoreView& view);
