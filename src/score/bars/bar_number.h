#pragma once

#include "score/items/item.h"

class SystemStaveState;

// Gives its bar a number, from which the following bars count on.
class BarNumber : public Item {
public:
    explicit BarNumber(int number = 0) : Item(kBarStart), number_(static_cast<int16_t>(number)) {}
    std::shared_ptr<Item> Clone() const override { return std::make_shared<BarNumber>(*this); }
    int TypeId() const override { return TypeCode::BarNumber; }

    int GetNumber() const { return number_; }

    bool IsSystemObject() const override { return true; }
    bool ReplacesLikeItems() const override { return true; }
    bool CanShareBarWith(const Item&) const override { return false; }
    bool AffectsLayout() const override { return true; }
    bool AffectsStaveStates() const override { return true; }
    bool ChangesDrawState(int16_t) const override { return true; }
    bool CountsAsContent(const EditContext&) const override { return false; }
    int GetMultirestJoining(const PartSelection&, const StaveState&, bool atSystemStart,
                            bool hidden, int) const override {
        return atSystemStart || hidden ? 2 : 0;
    }
    void DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const override;

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream) override;

private:
    int16_t number_;
    bool shown_ = true; // of files: old ones mean something by it
};

// The bars from there on count from a number that nobody sees.
void AddHiddenNumber(Bar& bar, int number, const EditContext& edit);

// The number of a bar without a change of its own, or the range of a multirest's bars. The rules
// say which bars show theirs.
void DrawBarNumberOfBar(int first, int last, int x, bool centred, MusicPainter& painter,
                        SystemStaveState& state);
