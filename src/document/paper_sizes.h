#pragma once

class String;

// The paper sizes that the program offers, by row. Sizes and margins are in millimetres, codes are
// those of printers.
namespace PaperSizeTable {

struct Page {
    float width;
    float height;
    float margins[4];
};

constexpr int kCount = 19;
constexpr int kCustomRow = 18; // lists show it only when asked to
constexpr int kLetterCode = 1;
constexpr int kA4Code = 9;

int FindCode(int paperCode); // the first row with it; -1 when there is none
int CodeOf(int row);
int NameOf(int row); // a text of the resource library
Page Get(int row, bool landscape);
// The row with exactly that size; -1 when there is none.
int FindRow(float width, float height, bool exchanged);
// Letter in portrait for a size that is not in the table.
int PaperCodeFor(float width, float height, bool& landscape);

} // namespace PaperSizeTable
