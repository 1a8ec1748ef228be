#pragma once

#include "score/lines/line.h"

// A rectangle round a stretch of music: the line's ends are two of its corners. Over several
// systems it stays open where it goes on.
class BoxLine : public Line {
public:
    using Line::Line;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<BoxLine>(*this); }
    int TypeId() const override { return TypeCode::Box; }

protected:
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;
};

// One straight, thick stroke, whatever its style looks like.
class BeamLine : public Line {
public:
    using Line::Line;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<BeamLine>(*this); }
    int TypeId() const override { return TypeCode::BeamLine; }

protected:
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;
};
