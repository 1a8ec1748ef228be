#pragma once

#include "score/engraving/beam_grouping.h"

// Beams that lead from a stave to the next lie half way. Those of two hands at one place are moved
// apart: else quavers would read as semiquavers.
struct BeamBetweenStaves {
    BeamGroup* group;
    int homeY; // of the middle of its own stave, on the page
};
void PartBeams(std::span<const BeamBetweenStaves> beams, const EngravingStyles& styles);
