#pragma once

#include "score/lines/line_kinds.h"

// A rectangle round a stretch of music: the line's ends are two of its corners. Over several
// systems it stays open where it goes on.
class BoxLine : public LineOfKind<TypeCode::Box> {
public:
    using LineOfKind::LineOfKind;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<BoxLine>(*this); }

    // Its place doesn't follow the notes in it.

protected:
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;
};

// One straight, thick stroke, whatever its style looks like.
class BeamLine : public LineOfKind<TypeCode::BeamLine> {
public:
    using LineOfKind::LineOfKind;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<BeamLine>(*this); }

protected:
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;
};
