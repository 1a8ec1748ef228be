#pragma once

#include <vector>

class Score;
struct WorksheetRequest;
enum class WorksheetCopy;

// Makes a worksheet out of a score of the library, which is changed without undo: the chosen
// questions, in the voices that students, or the teacher, may see, with their texts. Both copies
// get the same questions (worksheet_questions.h).
void MakeWorksheet(Score& score, const WorksheetRequest& request,
                   const std::vector<int>& questions, WorksheetCopy copy);
