#pragma once

#include "core/text/text.h"

#include <vector>

// Texts in Hebrew and Arabic run from right to left, also where several fonts share a line.

// Whether a text begins on the right.
bool StartsRightToLeft(const String& text);

// Whether the last letter of one text joins the first of the next, as Arabic ones do in a word.
bool AreJoined(const String& before, const String& after);
// The text with the shapes that its first and last letters have when they join others.
String WithJoinedEnds(const String& text, bool joinsBefore, bool joinsAfter);

// A piece of one of the runs that make up a line.
struct PlacedRunPiece {
    size_t run;
    String text;
};
// From left to right as they stand on the paper. Empty when the runs just follow each other.
std::vector<PlacedRunPiece> OrderRuns(const std::vector<String>& runs);
