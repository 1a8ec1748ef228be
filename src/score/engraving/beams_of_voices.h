#pragma once

#include "score/engraving/placed_beam.h"

#include <span>

// Two voices on one side of a stave that don't move together, such as the first and the third: the
// beams of the outer one lie farther out, and no stem of the other reaches them.
void PartVoices(std::span<const PlacedBeam> beams, const EngravingStyles& styles);
