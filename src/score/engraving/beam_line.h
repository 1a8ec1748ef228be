#pragma once

#include "score/engraving/engraving_styles.h"

#include <vector>

// A stem that a beam has to meet. Heights count in the direction of the stems, in 1/32 spaces from
// the middle of the stave, so that beams above and below are one case.
struct BeamStem {
    int x = 0;
    int position = 0; // of the outermost head, in half spaces
    int end = 0;      // the nearest that the beam may come to the chord
};

// The middle of a beam at its first and its last stem, counted in the same way.
struct BeamLineEnds {
    int start = 0;
    int end = 0;
};

struct BeamLineWishes {
    int beams = 1;        // the most that a stem of the group has
    bool isLevel = false; // as some staves want all beams
    int nearest = 0;      // that the beam may come to the middle line, from the side of the heads
};
BeamLineEnds PlaceBeam(const std::vector<BeamStem>& stems, const BeamLineWishes& wishes,
                       const EngravingStyles& styles);
