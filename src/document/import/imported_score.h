#pragma once

#include <memory>

class Score;
struct PageSetup;

// Scores out of foreign files: an empty one that the file's music is put into, without undo, and
// what is left to do when it is in.
// Of the paper only the looks stay: the music brings its own instruments and bars.
std::unique_ptr<Score> MakeScoreForImport(const PageSetup& setup,
                                          std::unique_ptr<Score> paper = nullptr);
void FinishImportedScore(Score& score);
