#pragma once

#include "score/lines/line.h"

// A wedge that opens (crescendo) or closes (diminuendo). For playback it says where the volume
// goes: to a final volume, or by an amount.
class Hairpin : public Line {
public:
    // Above or below the middle of the stave, in files of other programs.
    static constexpr int16_t kImportedHeight = 168;
    // Of new ones, which lead to the next dynamic as long as nobody gives them another change.
    static constexpr int8_t kUsualChange = 10;

    bool IsCrescendo() const { return TypeId() == TypeCode::CrescendoLine; }
    // With a little circle where nothing is heard.
    bool IsFromSilence() const;
    bool IsToSilence() const;

    bool IsDelta() const { return isDelta_; }
    int GetDeltaVolume() const { return deltaVolume_; }
    int GetFinalVolume() const { return finalVolume_; }
    // Negative values lose their sign; then the answer is true.
    bool SetFinalVolume(int volume, const BarEditContext& context);
    void SetDeltaVolume(int8_t volume, const BarEditContext& context);
    // The value is carried over to the other meaning.
    void SetIsDelta(bool on, const BarEditContext& context);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;

protected:
    using Line::Line;
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;

private:
    template <typename T>
    void Change(T& field, T value, int32_t id, const BarEditContext& context);
    void StoreIsDelta(bool on, const BarEditContext& context);

    bool isDelta_ = false;
    int8_t deltaVolume_ = 0;
    uint8_t finalVolume_ = 0;
};

class CrescendoLine : public Hairpin {
public:
    using Hairpin::Hairpin;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<CrescendoLine>(*this); }
    int TypeId() const override { return TypeCode::CrescendoLine; }
};

class DiminuendoLine : public Hairpin {
public:
    using Hairpin::Hairpin;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<DiminuendoLine>(*this); }
    int TypeId() const override { return TypeCode::DiminuendoLine; }
};
