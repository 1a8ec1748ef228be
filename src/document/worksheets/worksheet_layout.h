#pragma once

class Music;
struct WorksheetOptions;

int GetQuestionsInSystem(const WorksheetOptions& options);

// Gives the questions of a worksheet their places on the page, with double barlines between them
// and numbers above. Without undo. The music is spaced anew: what is placed by hand comes after it.
void LayOutQuestions(Music& music, bool hasSourceBox);
// That many questions stand in a line. Their bars go wherever the layout takes them.
void BreakLines(Music& music, bool hasSourceBox, int questionsInLine);
void NumberQuestions(Music& music, bool hasSourceBox);
