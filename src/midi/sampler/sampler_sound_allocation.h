#pragma once

#include "sounds/midi_message.h"

#include <vector>

class MIDIDeviceType;
struct PatchGroup;

// Chooses the sounds that a sample player loads when it has fewer slots than are asked for: within
// a family, the least important sounds give way to the family's first one.
class SamplerSoundAllocation {
public:
    // Priorities by stave; a greater one is more important. Requests whose sound the device lacks
    // are left out.
    SamplerSoundAllocation(const std::vector<SoundRequest>& requests, const MIDIDeviceType& type,
                           const std::vector<int>& stavePriorities);

    void MergeAllDuplicates();
    void ReduceToSlots(int slotCount);

    // A sound for one slot, and who is heard through it.
    struct Entry {
        MIDIPatch sound;
        std::vector<SoundRequest> requests;
        int priority = 0;
    };
    std::vector<Entry> ListSounds() const;

private:
    struct Group {
        const PatchGroup* patches;
        std::vector<Entry> entries;

        int GetPriority() const;
        int MergeDuplicates(int limit);
        void MergeLowest();
    };
    int CountEntries() const;

    std::vector<Group> groups_;
};
