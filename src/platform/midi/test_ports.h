#pragma once

#include "platform/midi/midi_ports.h"

#include <mutex>

namespace platform {

// "Test Keyboard" and "Test Module", for tests of what comes in and goes out.
class TestPorts : public MidiPorts {
public:
    static bool AreWanted(); // by VELLOMAR_MIDI=test
    static TestPorts& Get();

    // On the keyboard: now, or at a time in ms since the input was started.
    void Play(uint32_t message, std::optional<uint32_t> time);
    void SetPlugged(bool isPlugged); // the module
    void Break();                    // it is there, but takes no messages

    // What outputs were sent since the last call, the synthesiser's included: a line a message with
    // the time in ms, the output's number and the bytes.
    std::string TakeSent();
    void Record(UINT output, const uint8_t* bytes, size_t size);

    std::vector<Port> ListOutputs() override;
    std::vector<Port> ListInputs() override;
    void SetChangeListener(ChangeListener listener) override;
    std::unique_ptr<MidiSender> OpenOutput(const Port& port, UINT& error) override;
    std::unique_ptr<MidiListener> OpenInput(const Port& port, Receiver receiver,
                                            UINT& error) override;

private:
    class Module;
    class Keyboard;

    std::mutex keyboardMutex_; // held while they play; what they start may be sent to the module
    std::vector<Keyboard*> keyboards_;
    std::mutex changeMutex_; // held while it is told
    ChangeListener changed_;
    std::mutex mutex_;
    bool isPlugged_ = true;
    bool isBroken_ = false;
    std::string sent_;
};

} // namespace platform
