#pragma once

#include "score/notes/fret_preferences.h"

#include <cstdint>
#include <memory>

class Score;
struct PageSetup;

// Scores out of foreign files: an empty one that the file's music is put into, without undo, and
// what is left to do when it is in.
// Of the paper only the looks stay: the music brings its own instruments and bars.
std::unique_ptr<Score> MakeScoreForImport(const PageSetup& setup, const FretPreferences& frets,
                                          std::unique_ptr<Score> paper = nullptr);

// What the file has told of its lines. The paper can be narrower than that of the file, and its
// staves larger.
enum class LinesOfFile : uint8_t {
    Unknown,
    Ended,  // where each ends: one that is a little too full for the paper is kept whole
    Marked, // all their bars are marked to stay there: those with far too many are released
};
void FinishImportedScore(Score& score, LinesOfFile lines = LinesOfFile::Unknown);
