#pragma once

#include "score/engraving/engraved_chord.h"

#include <span>
#include <vector>

class MusicPainter;

// Chords and rests under one beam, in order.
using BeamGroup = std::vector<EngravedChord*>;

// Finds the groups by the beam settings of the note-rests. Voices, and grace notes beside the notes
// that they belong to, have beams of their own.
std::vector<BeamGroup> FindBeamGroups(std::span<EngravedChord> chords);
// All stems of a group point the same way.
void ChooseDirection(const BeamGroup& group);

// Lets the stems of groups end at their beams, and draws the beams.
class BeamPainter {
public:
    BeamPainter(const EngravingStyles& styles, uint8_t staveSize)
        : styles_(styles), staveSize_(staveSize) {}

    void PlaceStems(const BeamGroup& group) const;
    void Draw(const BeamGroup& group, MusicPainter& painter) const;

private:
    int StemX(const EngravedChord& chord) const; // of the page
    void PlaceBetweenStaves(const BeamGroup& group) const;
    int GapBesideStroke(const BeamGroup& group, int level) const;
    void DrawLevel(const BeamGroup& group, int level, MusicPainter& painter) const;

    const EngravingStyles& styles_;
    uint8_t staveSize_;
};
