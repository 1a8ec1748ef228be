/*
 * Stands in for the system's MIDI devices and keeps a list of what each was sent, with the time
 * from the clock it is given. Opening a port makes a Device that writes into the lists of the
 * FakeDevices that made it, so messages to several devices stay in one common order. A test can
 * change the errors and the names while devices are open.
 */
#pragma once

#include "midi/system/midi_exceptions.h"
#include "midi/system/midi_output_device.h"
#include "midi/system/midi_sys.h"
#include "midi/system/windows_midi_in_device.h"

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// MIDI devices that write down what they are sent.
class FakeDevices : public MIDISys {
public:
    struct Sent {
        int64_t time; // ms
        int device;
        ShortMessage message;
        std::optional<SoundRequest> sound{};

        // The status is in the low byte, the key in the next and the velocity above: 0x643c90 is
        // key 60 at velocity 100. By the MIDI standard a note-on with velocity 0 ends the note.
        bool IsNoteOn() const { return (message & 0xf0) == kNoteOn && message >> 16; }
        bool IsNoteOff() const {
            return (message & 0xf0) == kNoteOff || ((message & 0xf0) == kNoteOn && !IsNoteOn());
        }
    };

    // The number of names is the number of ports, here all without a name.
    FakeDevices(int count, std::function<int64_t()> now) : names_(count), now_(std::move(now)) {}

    // The same devices may come back in another order.
    void SetNames(const std::vector<String>& names) { names_ = names; }

    std::vector<Sent> sent;
    std::map<int, int> errors; // a device's, by its number
    bool wantNotesWithSound = false;
    // Adds up the bytes of the long messages.
    int longMessages = 0;

    std::vector<Sent> TakeSent() { return std::exchange(sent, {}); }
    std::vector<String> ListInputs() override { return {}; }
    std::unique_ptr<WindowsMIDIInDevice> OpenInput(int, MIDIInCallback&) override {
        return nullptr;
    }

protected:
    std::vector<String> ListPorts() override { return names_; }
    std::unique_ptr<MIDIOutputDevice> OpenPort(int index, OpenResult& result, String&) override {
        result = OpenResult::Opened;
        return std::make_unique<Device>(*this, index);
    }

private:
    class Device : public MIDIOutputDevice {
    public:
        Device(FakeDevices& devices, int number) : devices_(devices), number_(number) {}
        void SendShortMessage(ShortMessage message) override {
            // Looked up at each message, so a device can fail after it was opened. It throws
            // before recording, so a failed message is not in sent.
            const auto error = devices_.errors.find(number_);
            if (error != devices_.errors.end())
                throw InterruptMIDIException(
                    static_cast<InterruptMIDIException::Code>(error->second), 0);
            devices_.sent.push_back({devices_.now_(), number_, message});
        }
        bool WantsNotesWithSound() const override { return devices_.wantNotesWithSound; }
        void SendMessageWithSound(ShortMessage message, const SoundRequest& sound) override {
            devices_.sent.push_back({devices_.now_(), number_, message, sound});
        }
        void SendSysEx(std::span<const uint8_t> data, bool) override {
            devices_.longMessages += static_cast<int>(data.size());
        }

    private:
        // A device must be gone before the FakeDevices it writes to.
        FakeDevices& devices_;
        int number_;
    };

    std::vector<String> names_;
    std::function<int64_t()> now_;
};
