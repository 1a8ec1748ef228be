#pragma once

#include "core/text/utf16_string.h"
#include "score/playback/repeat_instruction.h"

#include <cstdint>
#include <vector>

class Music;

// A place in the score that can change the order in which its bars are played. Its position is a
// number of units from the start of the bar, also at the bar's edges.
struct RepeatSign {
    enum class Kind { EndRepeat, Instruction, Ending, StartRepeat }; // in this order at one place

    int bar = 0;
    int position = 0;
    Kind kind = Kind::StartRepeat;
    RepeatBehaviour behaviour = RepeatBehaviour::None;
    uint8_t passes = 255; // bit n - 1: it acts on pass n
    int endBar = 0;       // of an ending: the place behind it
    int endPosition = 0;
    bool isLastEnding = true;   // none follows right behind it
    bool isForLastTime = false; // marked so, and one of several
    int group = -1;             // endings side by side share it
    String name{};              // of marks, and where "Go to" leads
};

// All signs of the score in order. Instructions act at the end of their bar, or at the next barline
// within it.
std::vector<RepeatSign> FindRepeatSigns(const Music& music);
