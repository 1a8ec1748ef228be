#pragma once

#include "score/engraving/engraved_chord.h"
#include "score/painting/page_geometry.h"

#include <vector>

// The rhythm of tablature: stems that all end at one height outside the stave, so that it can be
// read apart from the frets. Those of minims are half as long as the others.

// Where a stem ends, from the middle of the stave in the direction of the stem.
int TabStemEnd(const NoteRest& noteRest, const StaveType& type, const EngravingStyles& styles);

void PlaceTabStem(EngravedChord& chord, const EngravingStyles& styles);

// The first dot of each row: one row at the stem where stems keep out of the stave, else one at
// each fret. `right`: the edge of the frets.
std::vector<PagePoint> PlaceTabDots(const EngravedChord& chord, int right,
                                    const EngravingStyles& styles);
