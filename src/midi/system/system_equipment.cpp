/*
 * Turns the lists of the MIDI system into equipment records for the rest of the program. Both
 * methods ask the current MIDISys at each call and answer an empty list while there is none. They
 * hold nothing between calls, so a record is as fresh as the call that made it.
 */
#include "midi/system/system_equipment.h"

#include "midi/system/midi_sys.h"
#include "platform/midi.h"
#include "platform/synth/heard_synthesiser.h"
#include "sounds/midi_device_type.h"

std::vector<MIDIEquipment> SystemEquipment::ListOutputs() {
    std::vector<MIDIEquipment> outputs;
    MIDISys* const system = MIDISys::Get();
    if (!system) return outputs;
    // Devices may have come or gone since the last call, so the list is made anew before it is
    // read.
    system->RefreshOutputs();
    int32_t port = 0;
    for (const MIDISys::OutputEntry& entry : system->GetOutputs()) {
        const bool isSampler = entry.kind == MIDISys::OutputKind::SamplePlayer;
        MIDIEquipment output;
        const bool isThere = entry.kind != MIDISys::OutputKind::None; // else it says so
        // Only an output that is there uses up a number: three of them get 0, 1 and 2, while an
        // entry of the kind None gets -1.
        output.portId = isThere ? port++ : -1;
        output.model = entry.name;
        output.label = entry.soundSet;
        output.type = GetMIDIDeviceTypes().Find(isSampler ? entry.soundSet : entry.name);
        // The first port is the program's own synthesiser. The sampler sounds through it too.
        if (isThere && (isSampler || entry.index == 0))
            output.latency = platform::HeardSynthesiser::Get().GetLatency();
        output.isOfProgram = entry.index == 0 || midiIsOfProgram(entry.name.Chars());
        output.kind = !isThere    ? MIDIEquipment::Kind::Mapper
                      : isSampler ? MIDIEquipment::Kind::Sampler
                                  : MIDIEquipment::Kind::Port;
        outputs.push_back(std::move(output));
    }
    return outputs;
}

std::vector<MIDIInputEquipment> SystemEquipment::ListInputs() {
    std::vector<MIDIInputEquipment> inputs;
    MIDISys* const system = MIDISys::Get();
    if (!system) return inputs;
    for (const String& name : system->ListInputs())
        inputs.push_back(
            {static_cast<int32_t>(inputs.size()), name, midiIsOfProgram(name.Chars())});
    return inputs;
}
