#pragma once

#include "arranging/arrange_section.h"

#include <vector>

class Music;
struct ArrangeStyle;

// A stave that plays for a section.
struct StaveMatch {
    static constexpr int kNoLeader = -1;

    int stave; // of the score
    const ArrangeInstrument* instrument;
    int leader = kNoLeader; // the stave that it doubles
    // What it and those that double it can play, in quarter tones of the section's notes.
    int lowest = 0;
    int highest = 255;

    bool IsLeader() const { return leader == kNoLeader; }
};

struct SectionStaves {
    const ArrangeSection* section;
    std::vector<StaveMatch> matches;

    int CountLeaders() const;
};

// Gives the staves to the sections whose instruments they are, the first section first. Every
// section of the style is in the answer.
std::vector<SectionStaves> MatchStaves(const Music& music, std::vector<int> staves,
                                       const ArrangeStyle& style);
