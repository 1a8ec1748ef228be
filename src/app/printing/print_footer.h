#pragma once

class MusicPainter;
class PrintSettings;
class Score;

// The line of file information at the foot of printed pages, as the preferences have it.
class PrintFooter {
public:
    // Over a page that was drawn, whose lower left corner is the painter's origin. Below it, the
    // printer leaves a margin, in page units.
    static void Draw(const Score& score, const PrintSettings& settings, int bottomMargin,
                     MusicPainter& painter);
};
