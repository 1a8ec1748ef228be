#pragma once

#include <memory>
#include <vector>

class Score;
class String;

// A new score with empty bars for these instruments, from the top. They are entries of the
// catalogue of instruments, by name; names that it lacks are left out.
std::unique_ptr<Score> MakeManuscriptPaper(const std::vector<String>& instruments, int bars,
                                           bool isLeadSheet = false);
