#pragma once

#include "score/housestyle/style_ref.h"
#include "score/items/item.h"
#include "score/pictures/graphic_data.h"

// A picture in a bar.
class Graphic : public Item {
public:
    explicit Graphic(GraphicData* data = nullptr, int16_t position = 0, int16_t dx = 0,
                     int16_t dy = 0, float xScale = 1, float yScale = 1);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<Graphic>(*this); }
    int TypeId() const override { return TypeCode::Graphic; }

    GraphicData* GetData() const { return data_; }
    void CountStyleUses(int delta) override { data_.SetCounted(delta > 0); }
    void RemapStyles(const StyleMapper& mapper) override;
    float GetXScale(const PartSelection& part) const { return xScale_.Get(part); }
    float GetYScale(const PartSelection& part) const { return yScale_.Get(part); }
    void SetXScale(float scale, const BarEditContext& context);
    void SetYScale(float scale, const BarEditContext& context);
    // By dragging its lower right corner, so far from where it was at those scales. Each side stays
    // a millimetre long at least.
    static constexpr int ResizeHandle = 1;
    struct Scales {
        float x = 1;
        float y = 1;
    };
    void Resize(const Scales& from, bool keepAspect, int dx, int dy, const BarEditContext& context);

    void DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;

private:
    StyleRef<GraphicData> data_; // the score owns it; it may be missing from a damaged file
    PartMap<float> xScale_;
    PartMap<float> yScale_;
};
