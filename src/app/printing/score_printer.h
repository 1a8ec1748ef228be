#pragma once

#include "core/text.h"

#include <cstdint>

class Page;
class PrintSurface;
class Score;

// Prints the pages of a score, or of one of its parts. Notes and texts stay notes and texts in a
// PDF.
class ScorePrinter {
public:
    ScorePrinter(Score& score, int32_t part) : score_(score), part_(part) {}

    // The printer asks for a file when it writes one. False when nothing was printed.
    bool Print(const String& documentName);

private:
    void PrintPage(const Page& page, PrintSurface& surface);

    Score& score_;
    int32_t part_;
};
