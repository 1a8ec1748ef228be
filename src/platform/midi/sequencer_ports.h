#pragma once

#include "platform/midi/midi_ports.h"

#include <map>
#include <mutex>
#include <thread>

using snd_seq_t = struct _snd_seq;
using snd_seq_event_t = struct snd_seq_event;

namespace platform {

// The ports of the system's sequencer, which all MIDI programs and sockets of the machine share.
// None where there is no sequencer.
class SequencerPorts : public MidiPorts {
public:
    SequencerPorts();

    std::vector<Port> ListOutputs() override;
    std::vector<Port> ListInputs() override;
    void SetChangeListener(ChangeListener listener) override;
    std::unique_ptr<MidiSender> OpenOutput(const Port& port, UINT& error) override;
    std::unique_ptr<MidiListener> OpenInput(const Port& port, Receiver receiver,
                                            UINT& error) override;

private:
    class Sender;
    class Listener;

    std::vector<Port> List(unsigned capabilities) const;
    UINT Send(int ownPort, const Port& port, const uint8_t* bytes, size_t size);
    void StartReading(); // with receiverMutex_ held
    void Read();         // on a thread of its own
    bool TellsOfChange(const snd_seq_event_t& event) const;

    snd_seq_t* sequencer_ = nullptr;
    std::mutex sendMutex_;
    std::mutex receiverMutex_;          // held while a receiver runs
    std::map<int, Receiver> receivers_; // by our port
    ChangeListener changed_;
    int announcements_ = -1; // our port for them
    bool isReading_ = false;
};

} // namespace platform
