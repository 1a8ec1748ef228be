/*
 * Builds the content of a sound menu as plain data: groups of items with ready text, and no menu
 * handles. ListSounds picks one of the list builders by the listing's mode, and these make each
 * item's text and mark the sound that a stave plays with. Items point to the sounds and
 * instruments rather than copy them, so a list is good only as long as those objects exist.
 */
#include "dialogs/sounds/sound_menu.h"

#include "core/resources/res_id.h"
#include "dialogs/sounds/program_numbers.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/ensemble.h"
#include "score/instruments/stave_channel.h"
#include "sounds/midi_device_type.h"
#include "texts/sound_sets.h"

#include <algorithm>

namespace {

// Groups stay in the order in which their names first turn up. The reference holds only until the
// next group is added, since the vector may then move its elements.
SoundMenuGroup& FindOrAdd(std::vector<SoundMenuGroup>& groups, const String& name) {
    const auto found = std::ranges::find(groups, name, &SoundMenuGroup::name);
    return found != groups.end() ? *found : groups.emplace_back(name);
}

// The channel must fit as well as the patch: the same program on a channel that the sound doesn't
// have isn't a match. Without a stave nothing is in use.
bool IsInUse(const MIDINamedPatch& sound, const StaveChannel* stave) {
    return stave && sound.IsOnChannel(stave->GetChannelNumber()) &&
           sound.Compare(stave->GetMIDIPatch()) == MIDIPatch::Likeness::Same;
}

String ProgramText(const MIDIPatch& sound, const SoundListing& listing) {
    return String(ToShownProgram(sound.program, listing.countsProgramsFrom0));
}

String BankText(const MIDIPatch& sound, const WChar* between) {
    return BankNumberText(sound.bankHigh) + between + BankNumberText(sound.bankLow);
}

// Numbers come first here. With bank halves 0 and 3, program 24 and counting from 1, a sound named
// Nylon reads "0/3,25 Nylon"; without a bank it is "25 Nylon".
SoundMenuItem ItemWithNumber(const MIDINamedPatch& sound, const SoundListing& listing,
                             const StaveChannel* stave) {
    const String bank = sound.HasBank() ? BankText(sound, u"/") + u"," : String();
    return {bank + ProgramText(sound, listing) + u" " + sound.name, &sound, nullptr,
            IsInUse(sound, stave)};
}

// The name comes first here, and the separators change places: the same sound reads "Nylon
// (0,3/25)", or "Nylon (25)" without a bank.
SoundMenuItem ItemWithName(const MIDINamedPatch& sound, const SoundListing& listing,
                           const StaveChannel* stave) {
    const String bank = sound.HasBank() ? BankText(sound, u",") + u"/" : String();
    return {sound.name + u" (" + bank + ProgramText(sound, listing) + u")", &sound, nullptr,
            IsInUse(sound, stave)};
}

std::vector<SoundMenuGroup> ListByGroup(const MIDIDeviceType& type, const SoundListing& listing,
                                        const StaveChannel* stave) {
    std::vector<SoundMenuGroup> groups;
    for (const PatchGroup& group : type.GetGroups()) {
        SoundMenuGroup& listed = groups.emplace_back(group.name);
        for (const MIDINamedPatch* const sound : group.patches)
            listed.items.push_back(ItemWithName(*sound, listing, stave));
    }
    // Once the device has a group, sounds outside the groups aren't listed. Only a device with no
    // groups gets the single nameless one below, whose items go straight into the menu.
    if (!groups.empty()) return groups;
    groups.emplace_back();
    for (const auto& sound : type.GetPatches())
        groups[0].items.push_back(ItemWithName(*sound, listing, stave));
    return groups;
}

// nameOf gives the heading that a sound belongs under, and sounds with equal headings share a
// group. By program, for instance, program 24 of banks 0/0 and 0/3 lands in one group, and the
// bank in each item's text tells them apart.
template <typename NameOf>
std::vector<SoundMenuGroup> ListByNumber(const MIDIDeviceType& type, const SoundListing& listing,
                                         const StaveChannel* stave, NameOf nameOf) {
    std::vector<SoundMenuGroup> groups;
    for (const auto& sound : type.GetPatches())
        FindOrAdd(groups, nameOf(*sound)).items.push_back(ItemWithNumber(*sound, listing, stave));
    return groups;
}

// The sound in brackets is the first of the best group and is only text. The item's sound stays
// null, so the real choice is made when the item is picked and can take the channels in use into
// account.
SoundMenuItem ItemOf(const DefaultInstrument& instrument, const MIDIDeviceType& type) {
    String text = CleanInstrumentName(instrument.GetDialogName());
    const PatchGroup* const best = type.FindBestSounds(instrument.GetName());
    if (best && !best->patches.empty()) {
        const MIDINamedPatch& sound = *best->patches[0];
        text += u" (" + String(int{sound.program}) + u" " + sound.name + u")";
    }
    return {text, nullptr, &instrument};
}

// The families of all ensembles, each with every instrument once.
std::vector<SoundMenuGroup> ListByInstrument(const MIDIDeviceType& type) {
    std::vector<SoundMenuGroup> groups;
    for (size_t i = 0; i < GetEnsembleCount(); ++i) {
        for (const Ensemble::Family& family : GetEnsemble(i)->families) {
            std::vector<SoundMenuItem>& items = FindOrAdd(groups, family.name).items;
            // Families of one name in several ensembles share a group, so an instrument may come
            // by again; it is known by its address. No group is added in this loop, which keeps
            // the reference to the items valid.
            for (const DefaultInstrument* const instrument : family.instruments)
                if (std::ranges::find(items, instrument, &SoundMenuItem::instrument) == items.end())
                    items.push_back(ItemOf(*instrument, type));
        }
    }
    return groups;
}

} // namespace

bool SoundMenuGroup::HasSoundInUse() const {
    return std::ranges::any_of(items, &SoundMenuItem::isInUse);
}

// The first match in the device's order wins. The pointer is to the device's own sound, so the
// caller must not delete it.
const MIDINamedPatch* FindSoundOf(const MIDIDeviceType& type, const StaveChannel& stave) {
    const auto found = std::ranges::find_if(
        type.GetPatches(), [&](const auto& sound) { return IsInUse(*sound, &stave); });
    return found == type.GetPatches().end() ? nullptr : found->get();
}

std::vector<SoundMenuGroup> ListSounds(const MIDIDeviceType& type, const SoundListing& listing,
                                       const StaveChannel* stave) {
    switch (listing.mode) {
    case SoundListMode::ByBank:
        return ListByNumber(type, listing, stave, [](const MIDINamedPatch& sound) {
            return ResId(Texts::Bank).GetString() + u" " + BankText(sound, u"/");
        });
    case SoundListMode::ByProgram:
        return ListByNumber(type, listing, stave, [&](const MIDINamedPatch& sound) {
            return ResId(Texts::Program).GetString() + u" " + ProgramText(sound, listing);
        });
    case SoundListMode::ByInstrument:
        return ListByInstrument(type);
    // Takes ByGroup and also any number from the preferences that is no mode.
    default:
        return ListByGroup(type, listing, stave);
    }
}
