#pragma once

#include "score/bars/system_item_positions.h"
#include "score/items/item.h"

class PenStyle;

// The numbers stand in score files and engraving rules.
enum class BarlineType : int32_t {
    StartRepeat,
    EndRepeat,
    Dotted,
    Double,
    Final,
    Invisible,
    BetweenStaves,
    Normal,
    Ticks,
    Short,
    Count
};
const WChar* BarlineTypeName(BarlineType type); // as scripts spell it

// A barline that is not an ordinary one. It stands at the start or the end of a bar of the system
// stave; an end and a start repeat can share a place.
class SpecialBarline : public Item {
public:
    explicit SpecialBarline(BarlineType type = BarlineType::Normal, int16_t position = kBarEnd);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<SpecialBarline>(*this); }
    int TypeId() const override { return TypeCode::SpecialBarline; }

    BarlineType GetBarlineType() const { return type_; }
    void SetBarlineType(BarlineType type, const BarEditContext& context);
    SystemItemPositions* GetYPositions() override { return &positions_; }

    void SetPlayTimes(uint8_t passes, const BarEditContext& context) override;

    bool IsSystemObject() const override { return true; }
    bool ReplacesLikeItems() const override { return true; }
    int32_t SortKey() const override;
    bool CanShareBarWith(const Item& other) const override;
    bool AffectsLayout() const override { return true; }
    bool CanBeAligned() const override { return false; }
    bool CountsAsContent(const EditContext&) const override { return false; }
    bool IsAtBarEnd() const override { return Position() == kBarEnd; }
    bool IsEnabledInPart(const PartSelection&, const MusicOptions&, int) const override {
        return true;
    }
    bool GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                   int16_t& right) const override;
    int GetMultirestJoining(const PartSelection& part, const StaveState& state, bool atSystemStart,
                            bool hidden, int barIndex) const override;
    void DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;

private:
    void MakeRepeatMarker();

    SystemItemPositions positions_;
    BarlineType type_;
};

// The repeat at which the music of a bar leads back; null where it goes on.
const SpecialBarline* FindEndRepeat(const Bar& bar);
