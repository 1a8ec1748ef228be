/*
 * Picks the one set of ports for the whole program, and makes the names they are listed under.
 */
#include "platform/midi/midi_ports.h"

#include "platform/base/native_text.h"
#include "platform/midi/sequencer_ports.h"
#include "platform/midi/test_ports.h"

#include <algorithm>

namespace platform {

// Never destroyed: devices may be open until the program has ended.
MidiPorts& MidiPorts::Get() {
    static MidiPorts* const ports =
        TestPorts::AreWanted() ? static_cast<MidiPorts*>(&TestPorts::Get()) : new SequencerPorts;
    return *ports;
}

std::vector<std::u16string> GetPortNames(const std::vector<MidiPorts::Port>& ports) {
    std::vector<std::u16string> names;
    for (const MidiPorts::Port& port : ports) {
        // Ports of the same name get their client's in front: "Port 1" of A and of B become "A
        // Port 1" and "B Port 1".
        const bool isUnique = std::ranges::count(ports, port.name, &MidiPorts::Port::name) == 1;
        names.push_back(FromNative(isUnique ? port.name : port.client + ' ' + port.name));
    }
    return names;
}

} // namespace platform
