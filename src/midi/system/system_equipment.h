#pragma once

#include "sounds/midi_equipment.h"

// What the MIDI system lists, as equipment.
class SystemEquipment : public EquipmentSource {
public:
    std::vector<MIDIEquipment> ListOutputs() override;
    std::vector<MIDIInputEquipment> ListInputs() override;
};
