#pragma once

class ScoreView;

// Commands of the keypad and of the tools: what is selected changes, or what is entered next.
bool ChangesItems(int command); // whether the command is one of them
void DoItemCommand(ScoreView& view, int command);

// A key of the numeric keypad does what the page that is shown says.
bool IsKeypadButton(int command);
void PressKeypadButton(ScoreView& view, int command);

void ApplyKeypadAgain(ScoreView& view); // what was chosen last
void MakeNotesOfRests(ScoreView& view);
void PutCaretAfterSelection(ScoreView& view); // and notes are entered there
