#pragma once

#include "score/text/system_text_item.h"

#include <vector>

class Music;

// A song that begins further down the page has its titles over its own first system.
struct SongTitles {
    int bar = 1;
    int top = 0; // what heights count from there, as they do from the upper margin
};

// A page of a part, as texts see it.
struct TextPage {
    int number = 1;
    int x = 0;          // of its left edge; y 0 is its lower edge
    int staveStart = 0; // from there to the staves of its first system
    int firstBar = 1;
    int lastBar = 1;
    bool isFirst = false;        // of the score
    bool leavesOutMoved = false; // texts whose height the user chose
    std::vector<SongTitles> songs{};
};

// On which side texts stand that have an outer or an inner margin.
TextStyle::Align FindSide(TextStyle::Align alignment, bool isLeftHandPage);

// Where a text stands across the page: between the margins, or at its place in the music.
struct PlaceAcross {
    int x;
    TextStyle::Align alignment;
};
PlaceAcross FindPlaceAcross(const Text& item, const TextPage& page, const MusicOptions& rules,
                            const PartSelection& part);

// The titles of one of the page's songs.
void DrawSongTitles(const Music& music, const TextPage& page, const SongTitles& song,
                    MusicPainter& painter);

// Draws the texts that stand at a place of the page: titles, and the headers and footers that
// repeat from the page on where they were written, until another text of the same style comes.
void DrawPageTexts(const Music& music, const TextPage& page, MusicPainter& painter);
