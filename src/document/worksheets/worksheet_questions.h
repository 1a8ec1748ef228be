#pragma once

#include <vector>

class Music;

// The questions of a worksheet stand one after the other, each as many bars long, perhaps after a
// bar with the music that they are about. Their numbers start at 1.

// Some of them, in order, by chance. Empty: the score has no questions to choose from, and stays
// whole.
std::vector<int> ChooseQuestions(const Music& music, int wanted);

// Cuts the others out. What was in force before a question still is. Without undo.
void KeepQuestions(Music& music, const std::vector<int>& questions, bool keepsSourceBox);
