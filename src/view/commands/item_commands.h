#pragma once

class ScoreView;

// Commands of the keypad and of the tools: what is selected changes, or what is entered next.
void DoItemCommand(ScoreView& view, int command);
bool ChangesItems(int command); // whether the command is one of them

void ApplyKeypadAgain(ScoreView& view); // what was chosen last
void MakeNotesOfRests(ScoreView& view);
void PutCaretAfterSelection(ScoreView& view); // and notes are entered there
