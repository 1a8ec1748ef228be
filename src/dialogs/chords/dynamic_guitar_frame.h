#pragma once

#include "score/chords/frame_measures.h"
#include "score/chords/guitar_frame.h"

// A copy of a chord diagram whose shape is drawn with the mouse: a click puts a finger on a string,
// a drag along a fret a barre, and a click above the grid opens or silences a string.
class DynamicGuitarFrame : public GuitarFrame {
public:
    DynamicGuitarFrame(const GuitarFrame& frame, const MusicOptions& rules);

    // A point of the diagram, as FrameMeasures has it. True when the shape changed.
    bool PressOrDrag(const MusicOptions& rules, int x, int y);
    void Release() { isPressed_ = false; }

    // The whole shape by a fret; open strings stay. False at the ends of the neck.
    bool RaisePosition(const MusicOptions& rules);
    bool LowerPosition();

    // For the score: drawn from the fret that was shown.
    std::shared_ptr<GuitarFrame> MakeFrame() const;

private:
    FrameString StopString(int string, int row, FrameString::State state) const;
    bool Press(const FrameMeasures::Place& place);
    bool Drag(int string);
    bool MoveShape(int frets);

    bool isPressed_ = false;
    FrameMeasures::Place press_;
    int lastString_ = 0;        // that the drag has reached
    FrameStringArray snapshot_; // from before the press
};
