#pragma once

#include "core/text/text.h"
#include "score/bars/system_item_positions.h"
#include "score/items/item.h"

#include <optional>

// A letter or number over a system that players find a place by. Marks count on from the one before
// them, unless they have a number of their own.
class RehearsalMark : public Item {
public:
    explicit RehearsalMark(int16_t position = 0, int32_t mark = 0, bool consecutive = true);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<RehearsalMark>(*this); }
    int TypeId() const override { return TypeCode::RehearsalMark; }

    int32_t GetNumber(int32_t previous) const { return consecutive_ ? previous + 1 : mark_; }
    // Without undo, while a score is built: it becomes the first one, unless it has a number.
    void BeginCount() {
        if (consecutive_) mark_ = 0;
        consecutive_ = false;
    }
    SystemItemPositions* GetYPositions() override { return &positions_; }
    const SystemItemPositions& GetPlaces() const { return positions_; }
    int16_t GetDy(const PartSelection& part) const override {
        return static_cast<int16_t>(positions_.GetDy(part, 0));
    }
    void SetDy(int16_t dy, const BarEditContext& context) override {
        positions_.SetDy(*this, 0, dy, context);
    }

    bool IsSystemObject() const override { return true; }
    bool AffectsLayout() const override { return true; } // those behind it count on
    bool CanShareBarWith(const Item& other) const override {
        return Position() != other.Position();
    }
    // A multirest can begin with it.
    int GetMultirestJoining(const PartSelection&, const StaveState&, bool atSystemStart,
                            bool hidden, int) const override {
        return atSystemStart || hidden ? 2 : 0;
    }
    void DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;

private:
    SystemItemPositions positions_;
    int32_t mark_; // 0 is the first: "A" or "1"
    bool consecutive_;
};

// "RehearsalMarksStyle"; other values show nothing.
enum RehearsalMarkStyle : int32_t { RepeatedLetters, LettersWithNumbers, Numbers, BarNumbers };
String FormatMark(int32_t style, int barNumber, int32_t number);
// "A", "BB", "c2", "14": the number, whatever the style; none for other texts.
std::optional<int32_t> ReadMark(const String& text);
