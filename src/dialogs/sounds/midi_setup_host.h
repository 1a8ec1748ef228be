#pragma once

#include "score/playback/midi_patch.h"
#include "sounds/sampler_options.h"

#include <cstdint>

struct KeyboardPreferences;
class MIDIInPlayCallback;
struct PlaybackPreferences;

// Who holds the devices that the dialogs about them change.
class MIDISetupHost {
public:
    enum class DeviceOwnership { Never, Foreground, Always };

    // A scale on some of the output's channels. Tells the user when it can't be heard.
    virtual void TestOutput(int32_t port, const MIDIPatch& patch, uint16_t channels) = 0;
    // A single note.
    virtual void TestSound(int32_t port, int channel, const MIDIPatch& sound) = 0;
    // Lists the machine's devices anew and opens those that are to be heard. False: they could not
    // be listed.
    virtual bool RescanDevices() = 0;

    // Listens to the input that the equipment names. False: it can't be opened.
    virtual bool OpenInput() = 0;
    virtual void AddInputListener(MIDIInPlayCallback& listener) = 0;
    virtual void RemoveInputListener(MIDIInPlayCallback& listener) = 0;
    virtual bool IsThru() const = 0; // what is played there is heard here
    virtual void SetThru(bool isOn) = 0;

    virtual DeviceOwnership GetOwnership() const = 0;
    virtual bool PlaysInBackground() const = 0;
    virtual void SetOwnership(DeviceOwnership ownership, bool playsInBackground) = 0;

    virtual PlaybackPreferences& GetPlaybackPreferences() = 0;
    virtual KeyboardPreferences& GetKeyboardPreferences() = 0;
    virtual SamplerOptions GetSamplePlayerOptions() const = 0;
    virtual void SetSamplePlayerOptions(const SamplerOptions& options) = 0;
    virtual int CountSamplePlayerSlots() const = 0; // that it may use now

protected:
    ~MIDISetupHost() = default;
};
