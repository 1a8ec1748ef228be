#pragma once

#include "score/engraving/beam_grouping.h"

class MusicPainter;

// Lets the stems of groups end at their beams, and draws the beams.
class BeamPainter {
public:
    explicit BeamPainter(const EngravingStyles& styles) : styles_(styles) {}

    void PlaceStems(const BeamGroup& group) const;
    // The painter's y origin has to be the middle of the stave where the notes live.
    void Draw(const BeamGroup& group, MusicPainter& painter) const;
    // Of the outermost beam, at a place of the page, from the middle of the notes' own stave.
    int HeightAt(const BeamGroup& group, int x) const;

private:
    int StemX(const EngravedChord& chord) const; // of the page
    void PlaceBetweenStaves(const BeamGroup& group) const;
    void PlaceBetweenHeads(const BeamGroup& group) const;
    struct Span {
        int left;
        int right;
    };
    Span StrokeBetween(const BeamGroup& group, int level) const;
    void DrawLevel(const BeamGroup& group, int level, MusicPainter& painter) const;

    const EngravingStyles& styles_;
};
