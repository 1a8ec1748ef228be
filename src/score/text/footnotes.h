#pragma once

#include <vector>

class Music;
class PartSelection;
class SystemTextItem;
class Text;

// Texts of staves whose style puts them at the foot of the page that has their bar.
//
// Those of a page, in the order in which they stand there: that of the music.
std::vector<const Text*> FindFootnotes(const Music& music, const PartSelection& part, int firstBar,
                                       int lastBar);

// The copyright lines of the songs that share a page stand one above the other; those that say the
// same are one.
struct CopyrightLine {
    const SystemTextItem* text;
    int lift; // over the usual place, in 1/32 spaces
};
std::vector<CopyrightLine> StackCopyrightLines(const Music& music, const PartSelection& part,
                                               int firstBar, int lastBar);
// By how much the uppermost one is lifted.
int GetCopyrightLift(const std::vector<CopyrightLine>& lines);

// What all of these need below the last stave of a page, in 1/32 spaces. One copyright line stands
// in the margin.
int GetFootnoteHeight(const Music& music, const PartSelection& part, int firstBar, int lastBar);
