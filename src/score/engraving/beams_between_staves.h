#pragma once

#include "score/engraving/beam_grouping.h"

// Beams that lead from a stave to the next lie half way. There they make way for each other, and
// for those of a stave: else quavers would read as semiquavers.
struct PlacedBeam {
    BeamGroup* group;
    int homeY; // of the middle of the stave where its notes live, on the page
};
void PartBeams(std::span<const PlacedBeam> beams, const EngravingStyles& styles);
