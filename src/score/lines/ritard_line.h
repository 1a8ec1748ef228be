#pragma once

#include "score/lines/system_line.h"

// A change of tempo over some bars, to a final tempo.
class RitardLine : public SystemLine {
public:
    // How the tempo gets there. The names stand in score files.
    enum class Curve : int32_t { Linear, Early, Late };

    using SystemLine::SystemLine;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<RitardLine>(*this); }
    int TypeId() const override { return TypeCode::RitardLine; }
    bool ChangesPlayback() const override { return true; }

    bool IsRitard() const { return isRitard_; } // otherwise it speeds up
    // The final tempo is a percentage of the one at the start, or beats per minute.
    bool IsUsingPercent() const { return usingPercent_; }
    int GetFinalTempo() const { return usingPercent_ ? finalPercent_ : finalAbsolute_; }
    Curve GetCurve() const { return curve_; }

    void SetIsRitard(bool on, const BarEditContext& context);
    void SetUsingPercent(bool on, const BarEditContext& context);
    void SetFinalTempoPercent(int32_t percent, const BarEditContext& context);
    void SetFinalTempoAbsolute(int32_t tempo, const BarEditContext& context);
    void SetCurve(Curve curve, const BarEditContext& context);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

private:
    template <typename T>
    void Change(T& field, T value, int32_t id, const BarEditContext& context);

    bool isRitard_ = true;
    bool usingPercent_ = true;
    int32_t finalPercent_ = 70;
    int32_t finalAbsolute_ = 100;
    Curve curve_ = Curve::Linear;
};
