/*
 * Keeps track of the sound in each slot and calls the loader only where that has to change.
 * SlotFor finds or loads a single sound, while AssignSounds places a whole list and moves nothing
 * that is still wanted. Both load through LoadIntoSlot, which empties an occupied slot first.
 */
#include "midi/sampler/sampler_slot_table.h"

#include <algorithm>

void SamplerSlotTable::SetSlotCount(int count) {
    if (count == GetSlotCount()) return;
    // Has to precede the resize, while the old slots can still be erased through the loader.
    ClearAll();
    slots_.resize(count);
}

void SamplerSlotTable::ClearAll() {
    for (int slot = 0; slot < GetSlotCount(); ++slot) {
        if (IsSlotFree(slot)) continue;
        loader_.EraseSlot(slot);
        slots_[slot] = {};
    }
}

// A sound that the player refuses counts as loaded too: trying again would not help.
bool SamplerSlotTable::LoadIntoSlot(int slot, const MIDIPatch& sound) {
    if (!IsSlotFree(slot)) loader_.EraseSlot(slot);
    slots_[slot] = {sound, true};
    return loader_.LoadSlot(slot, sound);
}

int SamplerSlotTable::SlotFor(const MIDIPatch& sound) {
    if (slots_.empty()) return kNoSlot;
    const auto same = std::find_if(slots_.begin(), slots_.end(),
                                   [&](const Slot& slot) { return slot.Has(sound); });
    if (same != slots_.end()) return static_cast<int>(same - slots_.begin());
    const auto free =
        std::find_if(slots_.begin(), slots_.end(), [](const Slot& slot) { return !slot.isLoaded; });
    const int slot = free == slots_.end() ? 0 : static_cast<int>(free - slots_.begin());
    LoadIntoSlot(slot, sound);
    return slot;
}

std::vector<int> SamplerSlotTable::AssignSounds(const std::vector<MIDIPatch>& wanted) {
    std::vector<int> assigned(wanted.size(), kNoSlot);
    std::vector<bool> isKept(slots_.size());
    const auto take = [&](int slot, auto fits) {
        for (size_t i = 0; i < wanted.size(); ++i) {
            // Each slot goes to the first sound still without one. A sound listed twice can
            // therefore take two slots.
            if (assigned[i] != kNoSlot || !fits(wanted[i])) continue;
            assigned[i] = slot;
            isKept[slot] = true;
            return true;
        }
        return false;
    };
    for (int slot = 0; slot < GetSlotCount(); ++slot)
        take(slot, [&](const MIDIPatch& sound) { return slots_[slot].Has(sound); });
    // Free slots first, then those whose sound nobody wants any more.
    for (const bool isLoaded : {false, true})
        for (int slot = 0; slot < GetSlotCount(); ++slot)
            if (!isKept[slot] && slots_[slot].isLoaded == isLoaded)
                take(slot, [&](const MIDIPatch& sound) {
                    // The test itself loads the sound, so it may only run for a sound that is
                    // still unassigned.
                    LoadIntoSlot(slot, sound);
                    return true;
                });
    // With two slots and three new sounds, the third is left over and shares slot 0.
    std::replace(assigned.begin(), assigned.end(), kNoSlot, 0);
    return assigned;
}
