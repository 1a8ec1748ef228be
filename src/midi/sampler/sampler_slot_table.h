#pragma once

#include "score/playback/midi_patch.h"

#include <vector>

// Loads sounds into the slots of a sample player.
class SlotLoader {
public:
    virtual bool LoadSlot(int slot, const MIDIPatch& sound) = 0;
    virtual void EraseSlot(int slot) = 0;

protected:
    ~SlotLoader() = default;
};

// Which sound each slot has. Loading takes time, so sounds stay where they are while they are
// wanted.
class SamplerSlotTable {
public:
    static constexpr int kNoSlot = -1;

    SamplerSlotTable(SlotLoader& loader, int slotCount) : loader_(loader), slots_(slotCount) {}

    int GetSlotCount() const { return static_cast<int>(slots_.size()); }
    void SetSlotCount(int count); // another one empties them
    void ClearAll();

    bool LoadIntoSlot(int slot, const MIDIPatch& sound);
    // Loads it where there is room, if need be in place of the first; kNoSlot without any slots.
    int SlotFor(const MIDIPatch& sound);
    bool IsSlotFree(int slot) const { return !slots_[slot].isLoaded; }
    const MIDIPatch& SoundOf(int slot) const { return slots_[slot].sound; }

    // Answers the slot of each wanted sound. Those beyond the number of slots have the first.
    std::vector<int> AssignSounds(const std::vector<MIDIPatch>& wanted);

private:
    struct Slot {
        MIDIPatch sound = MIDIPatch::None();
        bool isLoaded = false;

        bool Has(const MIDIPatch& other) const { return isLoaded && sound == other; }
    };

    SlotLoader& loader_;
    std::vector<Slot> slots_;
};
