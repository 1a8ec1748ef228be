/*
 * Sorts the requested sounds into the device's families, one entry for each request that the
 * device can meet, then merges entries until they fit the slots. The constructor fills groups_ and
 * sets the priorities; the merging methods shrink the groups in place, and ListSounds copies out
 * what is left. A merge moves the requests to the entry that stays, and a group never loses its
 * last entry.
 */
#include "midi/sampler/sampler_sound_allocation.h"

#include "sounds/midi_device_type.h"

#include <algorithm>
#include <climits>

namespace {

void Merge(SamplerSoundAllocation::Entry& into, const SamplerSoundAllocation::Entry& from) {
    into.requests.insert(into.requests.end(), from.requests.begin(), from.requests.end());
    // A whole-number mean, in which later merges weigh more: 8, 4 and 4 give 6 and then 5.
    into.priority = (into.priority + from.priority) / 2;
}

bool Contains(const PatchGroup& group, const MIDIPatch& sound) {
    return std::any_of(group.patches.begin(), group.patches.end(),
                       [&](const MIDINamedPatch* patch) {
                           return patch->Compare(sound) == MIDIPatch::Likeness::Same;
                       });
}

} // namespace

SamplerSoundAllocation::SamplerSoundAllocation(const std::vector<SoundRequest>& requests,
                                               const MIDIDeviceType& type,
                                               const std::vector<int>& stavePriorities) {
    const std::vector<PatchGroup>& families = type.GetGroups();
    const int count = static_cast<int>(families.size());
    for (const SoundRequest& request : requests) {
        const auto family =
            std::find_if(families.begin(), families.end(),
                         [&](const PatchGroup& each) { return Contains(each, request.patch); });
        if (family == families.end()) continue;

        const bool isStave = request.staveIndex >= 0 &&
                             request.staveIndex < static_cast<int>(stavePriorities.size());
        const int stave = isStave ? stavePriorities[request.staveIndex] : 0;
        const int place = static_cast<int>(family - families.begin());
        auto group = std::find_if(groups_.begin(), groups_.end(), [&](const Group& each) {
            return each.patches->name == family->name;
        });
        // The group points into the device's list of families, which must stay in place as long as
        // entries are merged.
        if (group == groups_.end()) group = groups_.insert(group, {&*family, {}});
        // The stave counts first, the family's place only among equal staves: of 16 families, the
        // one at place 3 gets 13 on a stave of priority 0, and 29 on one of priority 1.
        group->entries.push_back({request.patch, {request}, count + count * stave - place});
    }
}

int SamplerSoundAllocation::Group::GetPriority() const {
    int highest = INT_MIN;
    for (const Entry& entry : entries)
        highest = std::max(highest, entry.priority);
    return highest;
}

int SamplerSoundAllocation::Group::MergeDuplicates(int limit) {
    int merged = 0;
    for (size_t i = 0; i < entries.size(); ++i)
        for (size_t j = i + 1; j < entries.size() && merged < limit;) {
            if (!(entries[j].sound == entries[i].sound)) {
                ++j;
                continue;
            }
            Merge(entries[i], entries[j]);
            // The next entry moves to place j, so j stays as it is.
            entries.erase(entries.begin() + static_cast<ptrdiff_t>(j));
            ++merged;
        }
    return merged;
}

// Needs at least two entries. Priorities 9, 4 and 6 are sorted to 4, 6 and 9, and end as 5 and 9.
void SamplerSoundAllocation::Group::MergeLowest() {
    std::stable_sort(entries.begin(), entries.end(),
                     [](const Entry& a, const Entry& b) { return a.priority < b.priority; });
    Merge(entries[1], entries[0]);
    entries[1].sound = *patches->patches.front();
    entries.erase(entries.begin());
}

int SamplerSoundAllocation::CountEntries() const {
    size_t count = 0;
    for (const Group& group : groups_)
        count += group.entries.size();
    return static_cast<int>(count);
}

void SamplerSoundAllocation::MergeAllDuplicates() {
    for (Group& group : groups_)
        group.MergeDuplicates(INT_MAX);
}

void SamplerSoundAllocation::ReduceToSlots(int slotCount) {
    int excess = CountEntries() - slotCount;
    // Duplicates go first, since no sound is lost with them, and no more than needed: 10 entries
    // for 8 slots take two merges.
    for (Group& group : groups_)
        if (excess > 0) excess -= group.MergeDuplicates(excess);
    for (; excess > 0; --excess) {
        Group* lowest = nullptr;
        // A group ranks by its most important entry; among equals the earlier group gives way.
        for (Group& group : groups_)
            if (group.entries.size() > 1 &&
                (!lowest || group.GetPriority() < lowest->GetPriority()))
                lowest = &group;
        if (!lowest) return; // one sound of each family stays
        lowest->MergeLowest();
    }
}

std::vector<SamplerSoundAllocation::Entry> SamplerSoundAllocation::ListSounds() const {
    std::vector<Entry> sounds;
    for (const Group& group : groups_)
        sounds.insert(sounds.end(), group.entries.begin(), group.entries.end());
    return sounds;
}
