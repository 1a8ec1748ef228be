#pragma once

#include "score/painting/music_painter.h"

// Draws the small pictures of signs that dialogs show, in the styles of a score.
class PreviewPainter : public MusicPainter {
public:
    explicit PreviewPainter(Music& music)
        : MusicPainter(PartSelection(), PaintsSelection | PaintsThinLinesGrey |
                                            PaintsHiddenObjects | PaintsSystemMarks) {
        AttachMusic(&music);
    }
};
