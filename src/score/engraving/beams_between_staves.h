#pragma once

#include "score/engraving/beam_grouping.h"

struct DrawnStave;

// Beams that lead from a stave to the next lie half way. There they make way for each other, and
// for those of a stave: else quavers would read as semiquavers.
struct PlacedBeam {
    BeamGroup* group;
    int homeY; // of the middle of the stave where its notes live, on the page
};
void PartBeams(std::span<const PlacedBeam> beams, const EngravingStyles& styles);
// An ossia can stand between the two staves: the beam goes past its lines.
void KeepBeamsOffOssias(std::span<const PlacedBeam> beams, std::span<const DrawnStave> staves,
                        const EngravingStyles& styles);
