/*
 * Copies and edits sound sets and finds free programs in them. Groups, best sounds and the default
 * patch refer to sounds by address, so a sound is recognised by its pointer and not by its
 * content, and these references have to go when it does. The search for a free program treats both
 * bank halves and the program as one number.
 */
#include "sounds/sound_set_edits.h"

#include "core/tree/tree_node.h"

#include <algorithm>

namespace {

// Banks and programs in the order in which new sounds take them: each half of a bank can be none,
// and then has 128 numbers.
constexpr int kPrograms = 128;
constexpr int kBanks = 129;
constexpr int kPlaces = kBanks * kBanks * kPrograms;

// Values from 128 up count as no bank and take place 0; bank 0 takes place 1 and bank 127 place
// 128.
int PlaceOfBank(uint8_t bank) {
    return bank < kBanks - 1 ? bank + 1 : 0;
}

uint8_t BankAtPlace(int place) {
    return place ? static_cast<uint8_t>(place - 1) : MIDIPatch::kNoBank;
}

// The high half weighs most, the program least. High bank 0, no low bank and program 5 give (1 *
// 129 + 0) * 128 + 5 = 16517.
int PlaceOf(const MIDIPatch& sound) {
    const int bank = PlaceOfBank(sound.bankHigh) * kBanks + PlaceOfBank(sound.bankLow);
    return bank * kPrograms + sound.program % kPrograms;
}

void RemoveFrom(std::vector<PatchGroup>& groups, const MIDINamedPatch& sound) {
    for (PatchGroup& group : groups)
        std::erase(group.patches, &sound);
}

} // namespace

MIDIDeviceType CopySoundSet(const MIDIDeviceType& set) {
    // The way through the tree gives the copy sounds of its own, where copied pointers would still
    // lead to those of the old set.
    TreeNode tree;
    set.Write(tree);
    MIDIDeviceType copy(tree, set.component);
    copy.isStoredAsText = set.isStoredAsText;
    return copy;
}

// The sound's own index is left out, or it would collide with itself.
bool HasCollision(const MIDIDeviceType& set, const MIDINamedPatch& sound, size_t place) {
    const MIDIDeviceType::Patches& sounds = set.GetPatches();
    for (size_t i = 0; i < sounds.size(); ++i)
        if (i != place && sounds[i]->CollidesWith(sound)) return true;
    return false;
}

bool MoveToFreeProgram(const MIDIDeviceType& set, MIDINamedPatch& sound) {
    std::vector<bool> isTaken(kPlaces);
    // Sounds that share no channel with the new one don't block a place.
    for (const auto& other : set.GetPatches())
        if (other->channelMask & sound.channelMask) isTaken[PlaceOf(*other)] = true;
    const int start = PlaceOf(sound);
    // The search begins behind the sound's own place and wraps round at the end, so it tries each
    // other place once. After program 127 comes program 0 of the next low bank.
    for (int step = 1; step < kPlaces; ++step) {
        const int place = (start + step) % kPlaces;
        if (isTaken[place]) continue;
        const int bank = place / kPrograms;
        sound.bankHigh = BankAtPlace(bank / kBanks);
        sound.bankLow = BankAtPlace(bank % kBanks);
        sound.program = static_cast<uint8_t>(place % kPrograms);
        return true;
    }
    return false;
}

void DeleteSound(MIDIDeviceType& set, size_t place) {
    const MIDINamedPatch& sound = *set.GetPatches()[place];
    // The references go first, while the sound is still in the set and its address can be
    // compared.
    RemoveFrom(set.EditGroups(), sound);
    RemoveFrom(set.EditBestSounds(), sound);
    if (set.GetDefaultPatch() == &sound) set.SetDefaultPatch(nullptr);
    set.EditPatches().erase(set.EditPatches().begin() + static_cast<ptrdiff_t>(place));
}

int FindGroupOf(const MIDIDeviceType& set, const MIDINamedPatch& sound) {
    const std::vector<PatchGroup>& groups = set.GetGroups();
    const auto found = std::find_if(groups.begin(), groups.end(), [&](const PatchGroup& group) {
        return std::find(group.patches.begin(), group.patches.end(), &sound) != group.patches.end();
    });
    return found == groups.end() ? kNoGroup : static_cast<int>(found - groups.begin());
}

void MoveToGroup(MIDIDeviceType& set, const MIDINamedPatch& sound, int group) {
    // A sound that is already there keeps its position in the group. With kNoGroup it is only
    // taken out.
    if (group != kNoGroup && FindGroupOf(set, sound) == group) return;
    RemoveFrom(set.EditGroups(), sound);
    if (group != kNoGroup) set.EditGroups()[static_cast<size_t>(group)].Add(sound);
}
