#pragma once

#include "score/editable.h"
#include "score/parts/part_map.h"

#include <cstdint>

// A point that shapes a slur between its ends. The height is no distance: how far the curve bulges
// for it grows with the slur's width (see slur_shape.h); 256 is an ordinary slur.
class SlurMidPoint : public Editable {
public:
    static constexpr int16_t kStandardHeight = 256;
    static constexpr uint8_t kMiddle = 127;

    SlurMidPoint() = default;
    SlurMidPoint(uint8_t position, int16_t height) : position_(position), height_(height) {}
    int TypeId() const override { return TypeCode::SlurMidPoint; }

    // 0 at the slur's start, 255 at its end.
    int GetPosition(const PartSelection& part) const { return position_.Get(part); }
    int GetDy(const PartSelection& part, bool negated = false) const {
        return negated ? -height_.Get(part) : height_.Get(part);
    }
    void SetPosition(uint8_t position, const BarEditContext& context);
    void SetDy(int16_t height, const BarEditContext& context);
    bool HasPartValues(const PartSelection& part, const PartIdSet& removedParts) const;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

private:
    PartMap<uint8_t> position_;
    PartMap<int16_t> height_;
};
