#pragma once

#include "exchange/midi/notation/lsf_item.h"

class Music;
class Text;

// What a text of a score becomes: a dynamic, a tempo, words in their looks, or several of these.
// Letters are written in the code page.
std::vector<LSFItem> MakeLSFText(const Text& text, const Music& music, int codePage);
std::vector<String> GetTextLines(const Text& text);
