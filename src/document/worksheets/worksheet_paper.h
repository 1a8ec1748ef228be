#pragma once

#include <cstdint>

class Score;

// Without undo. Sheets on other paper than A4 and Letter keep it.
void SetWorksheetPaper(Score& score, int32_t paperCode);
void SetWorksheetOrientation(Score& score, bool isLandscape);
