#pragma once

#include <set>

class Score;
class ScorePartwiseNode;

// The lines, pages and distances of the file, once its music is there. Files can leave any of it
// to the program. Answers the bars after which it says that no line ends.
std::set<int> ApplyLayout(Score& score, ScorePartwiseNode& partwise);
