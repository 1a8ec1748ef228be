#pragma once

#include <cstdint>

class EditContext;
class Music;

// What a line that begins with the bar has for its bars.
int GetRoomInLine(const Music& music, int32_t part, int firstBar);

// New bars among those that the user keeps in one line, or before them, join the line: none of its
// bars is left alone. A line that would become too full is released: the layout breaks it anew, and
// the page too when it was locked and gets far more lines. First and last both count.
void KeepBarsTogether(Music& music, int firstNew, int lastNew, const EditContext& edit);
// When staves, pages or margins have other sizes: lines that have no room any more are released.
void ReleaseFullLines(Music& music, const EditContext& edit);
// Bars were empty when they joined a line, and have music now.
void ReleaseFilledLines(Music& music, int firstBar, int lastBar, const EditContext& edit);
