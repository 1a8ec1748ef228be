#pragma once

#include <vector>

class Music;
class PartSelection;
class Text;

// Texts of staves whose style puts them at the foot of the page that has their bar.
//
// Those of a page, in the order in which they stand there: that of the music.
std::vector<const Text*> FindFootnotes(const Music& music, const PartSelection& part, int firstBar,
                                       int lastBar);
// What they need below the last stave of a page, in 1/32 spaces; 0 without any.
int GetFootnoteHeight(const Music& music, const PartSelection& part, int firstBar, int lastBar);
