#pragma once

#include "score/painting/music_painter.h"

// Puts a painter's x origin at an object's point while the object is drawn, so that the distances
// inside it are scaled. An origin that is set already stays.
class OwnXOrigin {
public:
    OwnXOrigin(MusicPainter& painter, PagePoint& point)
        : painter_(painter), isOwn_(!painter.HasXOrigin()),
          sizeBits_(painter.GetSizeIndex() & (CueSize | GraceSize)) {
        if (!isOwn_) return;
        painter.SetXOrigin(point.x, 0);
        shift_ = point.x;
        point.x = 0;
    }
    ~OwnXOrigin() {
        if (!isOwn_) return;
        painter_.ClearXOrigin();
        painter_.AddSizeBits(sizeBits_);
    }
    OwnXOrigin(const OwnXOrigin&) = delete;
    OwnXOrigin& operator=(const OwnXOrigin&) = delete;

    int GetShift() const { return shift_; }

private:
    MusicPainter& painter_;
    bool isOwn_;
    uint8_t sizeBits_;
    int shift_ = 0;
};
