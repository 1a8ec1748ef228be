#pragma once

#include "core/text/text.h"
#include "playback/player/play_output.h"

#include <optional>

class MIDIDeviceType;
class StaveChannel;

// Where the staves of a score are heard, and what is understood there. As it stands: all on one
// device, which has the sounds of the default set.
class StaveOutputs {
public:
    virtual ~StaveOutputs() = default;

    virtual OutputAddress GetAddress(const StaveChannel& channel) const;
    virtual const MIDIDeviceType* GetDeviceType(const StaveChannel& channel) const; // can be null

    // Numbers of controllers, and the values of the pedal. Without a set they are the usual ones.
    struct Controllers {
        uint8_t reverb = 91;
        uint8_t pan = kPanController;
        uint8_t sustainPedal = 64;
        uint8_t sustainOn = 127;
        uint8_t sustainOff = 0;
    };
    Controllers GetControllers(const StaveChannel& channel) const;
    // By the name that the device has for it.
    std::optional<MIDIPatch> FindSound(const StaveChannel& channel, const String& name) const;
};
