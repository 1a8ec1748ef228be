/*
 * Looks up the equipment of a channel in the score anew at each call; where none is found, the
 * port is -1 and the device type null.
 */
#include "playback/player/equipment_outputs.h"

#include "score/instruments/stave_channel.h"
#include "sounds/midi_connections.h"

OutputAddress EquipmentOutputs::GetAddress(const StaveChannel& channel) const {
    const MIDIEquipment* const equipment = FindEquipment(music_, channel);
    return {equipment ? equipment->portId : -1, channel.GetChannelNumber()};
}

const MIDIDeviceType* EquipmentOutputs::GetDeviceType(const StaveChannel& channel) const {
    const MIDIEquipment* const equipment = FindEquipment(music_, channel);
    return equipment ? equipment->type : nullptr;
}
