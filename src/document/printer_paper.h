#pragma once

#include <cstdint>

class Score;

// The printer's paper follows the page of a part, in millimetres. Without undo.
void SetPrinterPaper(Score& score, int32_t part, float width, float height);
