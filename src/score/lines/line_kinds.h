#pragma once

#include "score/lines/line.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

// Lines that differ from a plain one in what they mean: playback reads their kind. Their look comes
// from their style alone.
template <int Code>
class LineOfKind : public Line {
public:
    using Line::Line;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<LineOfKind>(*this); }
    int TypeId() const override { return Code; }

    void Serialize(ScoreOutStream& stream) const override {
        Line::Serialize(stream);
        stream.SizedSection([] {});
    }
    void Read(ScoreInStream& stream) override {
        Line::Read(stream);
        stream.SizedSection([] {});
    }
};

using OctavaLine = LineOfKind<TypeCode::OctavaLine>;

// Stays under its stave whatever happens to the notes.
class PedalLine : public LineOfKind<TypeCode::PedalLine> {
public:
    using LineOfKind::LineOfKind;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<PedalLine>(*this); }
};

// Stands upright before a chord, and has no duration.
class ArpeggioLine : public LineOfKind<TypeCode::ArpeggioLine> {
public:
    explicit ArpeggioLine(int16_t position = 0, uint8_t voices = 1, LineStyle* style = nullptr,
                          int16_t dx = 0, int16_t dy = 0, int16_t rhDy = 0)
        : LineOfKind(position, voices, 0, style, dx, dy, dx, rhDy) {}
    std::shared_ptr<Item> Clone() const override { return std::make_shared<ArpeggioLine>(*this); }
    bool GetExtent(const PartSelection&, StaveState&, int16_t& left,
                   int16_t& right) const override {
        constexpr int16_t halfWidth = 14;
        left = -halfWidth;
        right = halfWidth;
        return true;
    }
};

// A coloured band over the music.
class HighLight : public Line {
public:
    static constexpr uint32_t kDefaultColour = 0xF6F574;

    explicit HighLight(int16_t position = 0, uint8_t voices = kAllVoices, int32_t duration = 0,
                       LineStyle* style = nullptr);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<HighLight>(*this); }
    int TypeId() const override { return TypeCode::HighLight; }

    // It lies under the music: see engraving/highlights.h.
    void EnterDrawnRange(DrawnStaveState&, int32_t) const override {}
    void DrawOnStave(int, MusicPainter&, DrawnStaveState&) const override {}

    void Read(ScoreInStream& stream) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
};
