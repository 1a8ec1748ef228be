#pragma once

#include "score/notes/fret_preferences.h"

#include <memory>
#include <set>

class Score;
struct PageSetup;

// Scores out of foreign files: an empty one that the file's music is put into, without undo, and
// what is left to do when it is in.
// Of the paper only the looks stay: the music brings its own instruments and bars.
std::unique_ptr<Score> MakeScoreForImport(const PageSetup& setup, const FretPreferences& frets,
                                          std::unique_ptr<Score> paper = nullptr);
// Lines that are too full are released, but for those that the file itself wants: after these bars,
// none ends.
void FinishImportedScore(Score& score, const std::set<int>& joinedBars = {});
