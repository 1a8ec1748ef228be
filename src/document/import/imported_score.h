#pragma once

#include <memory>

class Score;
struct PageSetup;

// Scores out of foreign files: an empty one that the file's music is put into, without undo, and
// what is left to do when it is in.
std::unique_ptr<Score> MakeScoreForImport(const PageSetup& setup);
void FinishImportedScore(Score& score);
