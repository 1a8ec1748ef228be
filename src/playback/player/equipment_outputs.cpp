#include "playback/player/equipment_outputs.h"

#include "score/instruments/stave_channel.h"
#include "sounds/midi_connections.h"
#include "sounds/midi_device_type.h"

namespace {

StaveOutputs::Controllers ReadControllers(const MIDIDeviceType& type) {
    StaveOutputs::Controllers controllers;
    const struct {
        const WChar* name;
        uint8_t& number;
    } rows[] = {{u"Reverb", controllers.reverb},
                {u"Pan", controllers.pan},
                {u"SustainPedal", controllers.sustainPedal},
                {u"SustainOn", controllers.sustainOn},
                {u"SustainOff", controllers.sustainOff}};
    for (const auto& [label, number] : type.GetControllers())
        for (const auto& row : rows)
            if (label == row.name) row.number = number;
    return controllers;
}

} // namespace

OutputAddress EquipmentOutputs::GetAddress(const StaveChannel& channel) const {
    const MIDIEquipment* const equipment = FindEquipment(music_, channel);
    return {equipment ? equipment->portId : -1, channel.GetChannelNumber()};
}

const StaveOutputs::Controllers&
EquipmentOutputs::GetControllers(const StaveChannel& channel) const {
    const MIDIEquipment* const equipment = FindEquipment(music_, channel);
    const MIDIDeviceType* const type = equipment ? equipment->type : nullptr;
    const auto known = controllers_.find(type);
    if (known != controllers_.end()) return known->second;
    return controllers_.emplace(type, type ? ReadControllers(*type) : Controllers()).first->second;
}

std::optional<MIDIPatch> EquipmentOutputs::FindSound(const StaveChannel& channel,
                                                     const String& name) const {
    const MIDIEquipment* const equipment = FindEquipment(music_, channel);
    const MIDINamedPatch* const sound =
        equipment && equipment->type ? equipment->type->FindByName(name) : nullptr;
    return sound ? std::optional<MIDIPatch>(*sound) : std::nullopt;
}
