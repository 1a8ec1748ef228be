#pragma once

#include "score/engraving/beam_grouping.h"
#include "score/painting/page_geometry.h"

// Of notes beside a beam, in 1/32 spaces.
constexpr int kShortestStem = 48;

// A beam whose stems have their ends.
struct PlacedBeam {
    BeamGroup* group;
    int homeY; // of the middle of the stave where its notes live, on the page
};

// With all its levels, on the page.
PageRect MeasureBeam(const PlacedBeam& beam, const EngravingStyles& styles);
// Where the user chose the stems they stay.
bool IsMovedByUser(const PlacedBeam& beam, const PartSelection& part);
// Upwards, on the page.
void MoveBeam(const PlacedBeam& beam, int dy, const EngravingStyles& styles);
// The stem of another note, which would seem to hang on a beam, ends before it. It stays where the
// user chose it, and where it would be too short.
void ShortenStem(EngravedChord& chord, int end, const EngravingStyles& styles);
