/*
 * Answers how a stave's channel is addressed, which device type plays it, and which controllers
 * and sounds that device has. GetControllers and FindSound ask the virtual GetDeviceType, so a
 * derived class that replaces it changes their answers too; both cope with a null type. FindSound
 * takes the name of a technique, such as a mute, as a variant of the stave's present sound, and
 * any other name as that of a patch.
 */
#include "playback/render/stave_outputs.h"

#include "playback/words/technique_words.h"
#include "score/instruments/stave_channel.h"
#include "sounds/midi_device_type.h"

#include <algorithm>

namespace {

// Whether they have a word in common that is long enough to name an instrument.
bool AreOfOneInstrument(const String& sound, const String& other) {
    constexpr int shortest = 4;
    // Takes the words of the one name in turn and looks for each inside the other: "French Horn"
    // gives "French" and "Horn", while words under four letters are passed over.
    for (int start = 0, end = 0; start < sound.Length(); start = end + 1) {
        for (end = start; IsLetterChar(sound.At(end));)
            ++end;
        if (end - start >= shortest && other.Contains(sound.Mid(start, end - start))) return true;
    }
    return false;
}

constexpr const WChar* kTrumpet = u"Trumpet";
constexpr const WChar* kOtherBrass[] = {u"Trombone", u"French Horn", u"Tuba", u"Brass Section"};

// "Muted Trumpet" is how a trumpet sounds with a mute, and no violin. Other brass comes closest to
// it where a device has no muted sound of theirs.
const MIDINamedPatch* FindTechnique(const MIDIDeviceType& type, const StaveChannel& channel,
                                    const String& technique) {
    const MIDINamedPatch* const own =
        type.FindNamedPatch(channel.GetMIDIPatch(), channel.GetChannelNumber());
    if (!own) return nullptr;
    // Both sides are lowered, so "Mute" is found in "Muted Trumpet".
    const String word = technique.ToLower(); // "Electric Guitar (muted)"
    const auto find = [&](const String& instrument) -> const MIDINamedPatch* {
        const auto found = std::ranges::find_if(type.GetPatches(), [&](const auto& patch) {
            return patch->name.ToLower().Contains(word) &&
                   AreOfOneInstrument(instrument, patch->name);
        });
        return found == type.GetPatches().end() ? nullptr : found->get();
    };
    if (const MIDINamedPatch* const patch = find(own->name)) return patch;
    // A trombone without a muted patch of its own gets here, and the second search, with the
    // trumpet's name, can give it "Muted Trumpet".
    const bool isMutedBrass =
        technique == u"Mute" && std::ranges::find(kOtherBrass, own->name) != std::end(kOtherBrass);
    return isMutedBrass ? find(kTrumpet) : nullptr;
}

} // namespace

OutputAddress StaveOutputs::GetAddress(const StaveChannel& channel) const {
    return {0, channel.GetChannelNumber()};
}

const MIDIDeviceType* StaveOutputs::GetDeviceType(const StaveChannel&) const {
    return GetMIDIDeviceTypes().GetDefault();
}

StaveOutputs::Controllers StaveOutputs::GetControllers(const StaveChannel& channel) const {
    Controllers controllers;
    const MIDIDeviceType* const type = GetDeviceType(channel);
    if (!type) return controllers;
    const std::pair<const WChar*, uint8_t*> names[] = {{u"Reverb", &controllers.reverb},
                                                       {u"Pan", &controllers.pan},
                                                       {u"SustainPedal", &controllers.sustainPedal},
                                                       {u"SustainOn", &controllers.sustainOn},
                                                       {u"SustainOff", &controllers.sustainOff}};
    // Labels have to match exactly. A controller that the type doesn't list keeps its usual
    // number, and of equal labels the last one counts.
    for (const auto& [label, value] : type->GetControllers())
        for (const auto& [name, number] : names)
            if (label == name) *number = value;
    return controllers;
}

std::optional<MIDIPatch> StaveOutputs::FindSound(const StaveChannel& channel,
                                                 const String& name) const {
    const MIDIDeviceType* const type = GetDeviceType(channel);
    if (!type) return std::nullopt;
    const MIDINamedPatch* const patch = IsTechniqueOfAnyInstrument(name)
                                            ? FindTechnique(*type, channel, name)
                                            : type->FindByName(name);
    if (!patch) return std::nullopt;
    return *patch;
}
