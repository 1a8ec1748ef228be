#pragma once

#include "score/text/system_text_item.h"

class Music;

// A page of a part, as texts see it.
struct TextPage {
    int number = 1;
    int x = 0;          // of its left edge; y 0 is its lower edge
    int staveStart = 0; // from there to the staves of its first system
    int firstBar = 1;
    int lastBar = 1;
    bool isFirst = false; // of the score
};

// Draws the texts that stand at a place of the page: titles, and the headers and footers that
// repeat from the page on where they were written, until another text of the same style comes.
void DrawPageTexts(const Music& music, const TextPage& page, MusicPainter& painter);
