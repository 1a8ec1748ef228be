#pragma once

class ChordName;
class GuitarFrameList;
class StaveType;

// Knows diagrams for chords: those of the user's libraries and of the score. The editor gives every
// open score one, so that transposed diagrams get the shapes that its user likes.
class ChordShapeSource {
public:
    virtual ~ChordShapeSource() = default;
    // The best first; empty when it has none for the chord on these strings.
    virtual const GuitarFrameList& Generate(const ChordName& chord, StaveType& type) = 0;
};
