#pragma once

#include "platform/midi.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace platform {

// A connection to a port that takes messages.
class MidiSender {
public:
    virtual ~MidiSender() = default;
    // One message, or a part of a system-exclusive one. Answers as midiOutShortMsg does.
    virtual UINT Send(const uint8_t* bytes, size_t size) = 0;
};

// A connection to a port that sends messages. When it has gone, no more of them arrive.
class MidiListener {
public:
    virtual ~MidiListener() = default;
};

// The ports that there are besides the program's own synthesiser.
class MidiPorts {
public:
    static MidiPorts& Get();

    struct Port {
        std::string client; // whose it is
        std::string name;
        int clientNumber = 0;
        int number = 0;
        bool isOfProgram = false; // rather than of a device
    };
    // Gets short messages: the status byte in bits 0 to 7, then the two data bytes. They come now,
    // or at a time in ms since the input was started.
    using Receiver = std::function<void(uint32_t message, std::optional<uint32_t> time)>;

    virtual ~MidiPorts() = default;
    virtual std::vector<Port> ListOutputs() = 0;
    virtual std::vector<Port> ListInputs() = 0;
    // Hears that ports have come or gone. Setting another one waits while it runs.
    using ChangeListener = std::function<void()>;
    virtual void SetChangeListener(ChangeListener listener) = 0;
    // Null and the reason, as midiOutOpen answers it.
    virtual std::unique_ptr<MidiSender> OpenOutput(const Port& port, UINT& error) = 0;
    virtual std::unique_ptr<MidiListener> OpenInput(const Port& port, Receiver receiver,
                                                    UINT& error) = 0;
};

// The names under which ports are listed.
std::vector<std::u16string> GetPortNames(const std::vector<MidiPorts::Port>& ports);

} // namespace platform
