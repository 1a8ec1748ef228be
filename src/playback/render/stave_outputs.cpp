#include "playback/render/stave_outputs.h"

#include "score/instruments/stave_channel.h"
#include "sounds/midi_device_type.h"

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
    for (const auto& [label, value] : type->GetControllers())
        for (const auto& [name, number] : names)
            if (label == name) *number = value;
    return controllers;
}

std::optional<MIDIPatch> StaveOutputs::FindSound(const StaveChannel& channel,
                                                 const String& name) const {
    const MIDIDeviceType* const type = GetDeviceType(channel);
    const MIDINamedPatch* const patch = type ? type->FindByName(name) : nullptr;
    if (!patch) return std::nullopt;
    return *patch;
}
