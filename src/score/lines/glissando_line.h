#pragma once

#include "score/instruments/default_instrument.h"
#include "score/lines/line.h"

// Slides from one note to the next, and says how it is played.
class GlissandoLine : public Line {
public:
    // How fast it moves. The names stand in score files.
    enum class Curve : int32_t { Linear, Early, Late };

    using Line::Line;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<GlissandoLine>(*this); }
    int TypeId() const override { return TypeCode::GlissandoLine; }

    // Default leaves it to the instrument.
    GlissType GetGlissType() const { return glissType_; }
    Curve GetCurve() const { return curve_; }
    void SetGlissType(GlissType type, const BarEditContext& context);
    void SetInstrumentGlissType(GlissType type, const BarEditContext& context);
    void SetCurve(Curve curve, const BarEditContext& context);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

private:
    GlissType glissType_ = GlissType::Default;
    GlissType instrumentGlissType_ = GlissType::Chromatic;
    Curve curve_ = Curve::Linear;
};
