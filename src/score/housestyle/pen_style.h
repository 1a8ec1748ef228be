#pragma once

#include "score/housestyle/style_with_id.h"

class MusicOptions;

// The thickness of stave lines, stems, barlines and every other line.
class PenStyle : public StyleWithId {
public:
    int16_t Width = 0; // 1/32 spaces
    uint8_t Sizes = 0;
    bool Alias = false; // thinner than a pixel, it is drawn one pixel wide in grey
    bool LineStylePen = false;
    uint8_t ScaledSizes = 0; // which reductions act on it: 1 small staves, 2 cues, 4 grace notes

    PenStyle() = default;
    PenStyle(const StyleId& id, const String& name, int16_t width)
        : StyleWithId(id, name), Width(width), Sizes(1), Alias(true), ScaledSizes(7) {}

    int TypeId() const override { return TypeCode::PenStyle; }

    // At a size (bits as in MusicOptions::GetScaleFactor); at least 1.
    int DrawnWidth(const PartSelection& part, int sizeIndex, const MusicOptions& rules) const;
    float DrawnWidthExact(const PartSelection& part, int sizeIndex,
                          const MusicOptions& rules) const;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
};
