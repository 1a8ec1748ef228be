#pragma once

#include "score/bars/system_item_positions.h"
#include "score/text/text_item.h"

// A text of the whole system: titles, tempo marks, page headers and footers. Drawn at some staves
// of its system, or at a place of the page, as its text style says.
class SystemTextItem : public Text {
public:
    SystemTextItem() = default;
    SystemTextItem(int16_t position, const StyledString& text, int16_t dx = 0, int16_t dy = 0);
    SystemTextItem(const SystemTextItem& other) = default;
    std::shared_ptr<Item> Clone() const override { return std::make_shared<SystemTextItem>(*this); }
    int TypeId() const override { return TypeCode::SystemTextItem; }

    SystemItemPositions& Positions() { return positions_; }
    const SystemItemPositions& Positions() const { return positions_; }
    SystemItemPositions* GetYPositions() override { return &positions_; }
    int16_t GetDy(const PartSelection& part) const override {
        return static_cast<int16_t>(positions_.GetDy(part, 0));
    }
    void SetDy(int16_t dy, const BarEditContext& context) override;
    bool IsMoved(const StaveState& state, int place) const override;
    // Whether a jump is taken at the end of its bar, or where the text stands.
    bool BindsToBarEnd() const { return bindsToBarEnd_; }
    void SetBindsToBarEnd(bool on, const BarEditContext& context);

    // Stands at a place of the page instead of the staves: see page_texts.h.
    bool IsOnPage() const;
    // Stands between the margins, whatever its place in the music: on the page, or over its system.
    bool KeepsToPage() const;

    bool IsVoiced() const override { return false; }
    bool AffectsLayout() const override { return true; }
    bool ChangesPlayback() const override { return true; } // it can be a tempo
    bool IsSystemObject() const override { return true; }
    bool IsAtBarEnd() const override { return Position() == kBarEnd; }
    // A multirest can begin with it, or end with one behind its last bar: "To Coda".
    int GetMultirestJoining(const PartSelection& part, const StaveState& state, bool atSystemStart,
                            bool hidden, int barIndex) const override {
        if (IsAtBarEnd() && !hidden) return 1;
        return Text::GetMultirestJoining(part, state, atSystemStart, hidden, barIndex);
    }

    void DrawOnStave(int, MusicPainter&, DrawnStaveState&) const override {}
    void DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

private:
    SystemItemPositions positions_;
    bool bindsToBarEnd_ = true;
};
