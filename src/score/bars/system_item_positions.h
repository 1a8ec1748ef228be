#pragma once

#include "core/text/chars.h"
#include "score/parts/part_map.h"

#include <array>
#include <cstdint>

class BarEditContext;
class BitMask192;
class Editable;
class PropertyValue;
class ScoreInStream;
class ScoreOutStream;

// One of the places of a system at which an object of the whole system is drawn: whether it is
// shown there, and its offset in 1/32 spaces upwards.
struct YPosition {
    PartMap<bool> shown{true};
    PartMap<int16_t> dy{0};

    bool HasPartValues(int32_t part, const PartIdSet& removedParts) const;
};

// Objects of the whole system are drawn at a few of its staves: the top one, up to three that the
// house style names, and below the last one. This is where one object stands at each of them.
class SystemItemPositions {
public:
    static constexpr int kPlaces = 5;
    static constexpr int kBelowSystem = 4; // its offsets count downwards

    // Lines have a second block, for their right ends.
    enum class Block : bool { Main, RightEnd };
    explicit SystemItemPositions(int dy = 0, Block block = Block::Main);

    bool IsShown(const PartSelection& part, int place) const {
        return places_[place].shown.Get(part);
    }
    int GetDy(const PartSelection& part, int place) const { return places_[place].dy.Get(part); }

    // The owner records the changes, and hands them back with their ids.
    void SetDy(Editable& owner, int place, int dy, const BarEditContext& context);
    void SetShown(Editable& owner, int place, bool shown, const BarEditContext& context);
    void ShowAll(Editable& owner, const BarEditContext& context);
    bool ApplyUndoValue(Editable& owner, int32_t id, const PropertyValue& value,
                        const BarEditContext& context);

    // Bit 0 stands for all places, the bits 1 to 4 for one of the others.
    void SetDyByMask(Editable& owner, int dy, const BitMask192& selected,
                     const BarEditContext& context);
    // Up by an amount. False when nothing was selected.
    bool NudgePositions(Editable& owner, int amount, const BitMask192& selected,
                        const BarEditContext& context);

    bool DiffersInParts(int32_t part, const PartIdSet& removedParts) const;

    void Write(ScoreOutStream& stream) const;
    void Read(ScoreInStream& stream);

private:
    int32_t FirstId() const;

    std::array<YPosition, kPlaces> places_;
    Block block_;
};
