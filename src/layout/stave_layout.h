#pragma once

class Stave;

// One stave's place in a system.
struct StaveLayout {
    Stave* stave;
    int index;                // in the score's staves
    int gapBelow;             // before the page is justified
    bool isGapChosen = false; // by the user
    int y = 0;                // of its middle line, up from the bottom of the page
    // Edges of the stave at the system's first bar.
    int halfHeight = 64;
    // Texts and signs of the whole system that are meant for this place are shown over the stave.
    int systemPlace = kNoPlace;

    static constexpr int kNoPlace = -1;

    int Top() const { return y + halfHeight; }
    int Bottom() const { return y - halfHeight; }
};
