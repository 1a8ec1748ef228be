#pragma once

// Hebrew and Arabic run from right to left, numbers and names between them from left to right.

#include "platform/types.h"

#include <span>
#include <string_view>
#include <vector>

// Whether letters join, carry marks or run to the left. All others stand one after the other.
bool NeedsShaping(std::u16string_view text);
// Decided by the first letter that has a direction.
bool StartsRightToLeft(std::u16string_view text);
// Marks stand on the character before them.
bool IsMark(char16_t unit);

// Whether the last letter of one text joins the first of the next, as Arabic ones do in a word.
bool AreJoined(std::u16string_view before, std::u16string_view after);

// A part of a line whose characters all run in one direction.
struct DirectionRun {
    int start; // in 16-bit units
    int length;
    bool isRightToLeft;
};

// Cuts a line into runs and gives them as they stand on the paper, from left to right. A run also
// ends at each of the borders, which are positions in the text in rising order.
std::vector<DirectionRun> OrderLine(std::u16string_view text, bool isRightToLeft,
                                    std::span<const int> borders = {});
