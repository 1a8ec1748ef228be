#pragma once

#include "core/text/utf16_string.h"

#include <optional>

class MusicKeyword;

// What stands behind the "q = " of a metronome mark: a number of beats a minute, or another note.
struct MetronomeMark {
    float tempo = 0;         // crotchets a minute, or percent of the tempo in force
    bool isRelative = false; // "q = h": what was a crotchet is a minim from here on
};

// The words "q = " stand at a position in the text; their beat may begin before, as in "h_q = ".
std::optional<MetronomeMark> ReadMetronomeMark(const String& text, int position,
                                               const MusicKeyword& beat);
