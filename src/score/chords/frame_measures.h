#pragma once

#include <optional>

class MusicOptions;

// Where the lines and signs of a chord diagram stand, in 1/32 spaces from the middle of its lowest
// fret line, y upwards. Rows count from 1 at the top; row 0 is that of the signs above the grid.
class FrameMeasures {
public:
    // As the engraving rules say, or in the standard size of lists and dialogs.
    FrameMeasures(const MusicOptions& rules, int strings, bool isStandard);

    struct Place {
        int string = 0;
        int row = 0;

        bool operator==(const Place&) const = default;
    };
    std::optional<Place> HitTest(int x, int y) const;

    int StringX(int string) const { return string * cellWidth - Width() / 2; }
    int Width() const { return strings > 1 ? (strings - 1) * cellWidth : 0; }
    int GridTop() const { return frets * cellHeight; }
    int RowTop(int row) const { return GridTop() - (row - 1) * cellHeight; }
    int RowMiddle(int row) const;
    // A grid that begins further up the neck has the number of its first fret at its side.
    bool HasNutAt(int firstFret) const { return firstFret < 2 && showsNut; }
    int NumberDistance() const { return cellWidth / 2 + 4; } // from the outer string
    // What stands above the grid.
    int SignHeight() const; // of a row of circles and crosses, with the gap below it
    int FingeringMiddle() const;
    // All that is drawn above and below the lowest fret line.
    int HeightAbove(bool hasName, bool hasFingerings) const;
    int HeightBelow(bool hasFingerings) const;

    int strings;
    int frets;
    int cellWidth = 21;
    int cellHeight = 21;
    int extension = 0; // how far the strings reach above the grid
    int circleRadius = 9;
    int crossSize = 9;
    bool showsNut = true;
    bool isNumberAtLeft = false;
    int nameDistance; // from the grid to the baseline
    bool areFingeringsAbove;
    int fingeringDistance; // from the grid to their middle

private:
    static constexpr int kLeastStandardFrets = 5;
    static constexpr int kGapBelowSigns = 5;
    static constexpr int kNameHeight = 68; // in the usual style
    static constexpr int kHalfFingering = 22;
};
