#pragma once

#include "score/chords/chord_shape_source.h"
#include "score/chords/guitar_frame_list.h"

class Music;

// Works out by itself how a chord can be played on a fretted instrument, within the span that the
// engraving rules allow a hand.
class ChordShapeGenerator : public ChordShapeSource {
public:
    explicit ChordShapeGenerator(const Music& music) : music_(music) {}

    const GuitarFrameList& Generate(const ChordName& chord, StaveType& type) override;
    const GuitarFrameList& GetResults() const { return results_; }
    void ClearResults() { results_.Clear(); }
    // Adds to what is there. What others do with the same notes on fewer strings goes.
    void AddComputedShapes(const ChordName& chord, StaveType& type);

protected:
    const Music& GetMusic() const { return music_; }
    GuitarFrameList& Results() { return results_; }

private:
    const Music& music_;
    GuitarFrameList results_;
};
