#pragma once

#include "score/engraving/placed_beam.h"

#include <span>

struct DrawnStave;

// Beams that lead from a stave to the next lie half way. There they make way for each other, and
// for those of a stave: else quavers would read as semiquavers. Stems of other notes end before
// them.
void PartBeams(std::span<const PlacedBeam> beams, const EngravingStyles& styles);
// An ossia can stand between the two staves: the beam goes past its lines.
void KeepBeamsOffOssias(std::span<const PlacedBeam> beams, std::span<const DrawnStave> staves,
                        const EngravingStyles& styles);
