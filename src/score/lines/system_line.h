#pragma once

#include "score/bars/system_item_positions.h"
#include "score/lines/line.h"

// A line of the whole system: endings, tempo changes, plain lines over all staves. Both ends have a
// height of their own at every stave that shows it.
class SystemLine : public Line {
public:
    // Over the middle of the stave: where endings stand in files of other programs.
    static constexpr int16_t kImportedHeight = 256;

    explicit SystemLine(int16_t position = 0, int32_t duration = 0, LineStyle* style = nullptr,
                        int16_t dx = 0, int dy = 0, int16_t rhDx = 0, int rhDy = 0);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<SystemLine>(*this); }

    SystemItemPositions* GetYPositions() override { return &starts_; }
    const SystemItemPositions& GetEnds() const { return ends_; }
    void SetEndDy(int place, int dy, const BarEditContext& context) {
        ends_.SetDy(*this, place, dy, context);
    }
    // Handles of its ends at the places of a system, as bits of a selection. Those of place 0 stand
    // for all places.
    static constexpr int GetHandle(int place, bool atEnd) { return 7 + 2 * place + atEnd; }
    bool IsLevel() const;
    bool IsMoved(const StaveState& state, int place) const override;
    // Up by an amount. The handle that is selected says which end moves, and at which stave.
    void NudgePositions(int amount, const BitMask192& selected, const BarEditContext& context);

    bool IsSystemObject() const override { return true; }
    bool IsVoiced() const override { return false; }
    void DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const override;
    void Draw(const LinePiece& piece, MusicPainter& painter, DrawnStaveState& state) const override;
    void DrawPiece(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                   StaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyUndoValue(int32_t id, const PropertyValue& value,
                        const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    void ResetDesign(const BitMask192& selected, const BarEditContext& context) override;
    bool DiffersInParts(const PartSelection& part, const Music& music, int index) const override;

private:
    SystemItemPositions starts_;
    SystemItemPositions ends_;
};

// As CreateItem: plain lines have one code on all staves, but those of the system store more.
std::shared_ptr<Item> CreateStoredItem(int typeCode, bool isOfSystem);
