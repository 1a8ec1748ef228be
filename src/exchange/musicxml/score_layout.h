#pragma once

#include "document/import/imported_score.h"

class Score;
class ScorePartwiseNode;

// The lines, pages and distances of the file, once its music is there. Files can leave any of it
// to the program.
LinesOfFile ApplyLayout(Score& score, ScorePartwiseNode& partwise);
