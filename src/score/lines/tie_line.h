#pragma once

#include "score/lines/slur.h"
#include "score/painting/draw_request.h"

class NoteRest;
class Tie;

// The tie of one note as a line. It takes its look from the note, and has no style; clicks on it
// find the note's tie.
class TieLine : public Slur {
public:
    // `duration`: up to the next chord of the voice.
    TieLine(const NoteRest& noteRest, int noteIndex, int32_t duration, bool above);
    TieLine(const TieLine& other) = default;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<TieLine>(*this); }
    int TypeId() const override { return TypeCode::TieLine; }

    bool IsAbove() const { return above_; }
    bool IsCutAtBreaks(const MusicOptions& rules) const override;
    // Those of the note: the tie line itself is gone when the user clicks.
    void AddHandle(PagePoint point, MusicPainter& painter, int handle,
                   uint8_t priority) const override;

    // How far it curves when nobody changed that.
    static int GetBulge(int width);

protected:
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;
    DrawRequest GetDrawRequest(const MusicPainter& painter) const override;

private:
    const Tie* GetTie() const;
    int ChooseShoulder(const MusicOptions& rules, int width, const PartSelection& part) const;

    const NoteRest* noteRest_;
    int noteIndex_;
    bool above_;
};
