#pragma once

#include "score/lines/system_line.h"

#include <vector>

class Music;

// An ending of a repeated passage. Its caption says on which passes its bars are played.
class RepeatTimeLine : public SystemLine {
public:
    explicit RepeatTimeLine(int16_t position = 0, int32_t duration = 0, LineStyle* style = nullptr,
                            int16_t dx = 0, int dy = 0, int16_t rhDx = 0, int rhDy = 0);
    std::shared_ptr<Item> Clone() const override { return std::make_shared<RepeatTimeLine>(*this); }
    int TypeId() const override { return TypeCode::RepeatTimeLine; }

    // Taken on the last time through.
    bool IsLastTimeEnding() const { return isLastTimeEnding_; }
    void SetLastTimeEnding(bool on, const BarEditContext& context);
    // The caption named no pass, so it is the first.
    bool ArePassesDefaulted() const { return arePassesDefaulted_; }
    void UpdatePassesFromCaption();

    void SetPlayTimes(uint8_t passes, const BarEditContext& context) override;

    void Draw(const LinePiece& piece, MusicPainter& painter, DrawnStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;
    void ResetPosition(const BitMask192& selected, const StaveState& state,
                       const BarEditContext& context, bool horizontal, bool vertical) override;
    ItemTypeSet GetUserPropertyIds() const override;
    ItemCreateSpec GetUserProperty(int id, const PartSelection& part) const override;
    void SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) override;

private:
    void MakeRepeatMarker();

    bool isLastTimeEnding_ = false;
    bool arePassesDefaulted_ = false;
};

// When a later ending than the first begins with the bar: the bar from which the music goes on to
// all of them, that before the first. Else 0.
int FindBarBeforeEndings(const Music& music, int bar);

// The passes that a caption names: "1.-3." is 1, 2 and 3.
std::vector<int> ParseEndingNumbers(const String& caption);
