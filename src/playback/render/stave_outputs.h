#pragma once

#include "core/text.h"
#include "playback/player/play_output.h"

#include <optional>

class StaveChannel;

// Where the staves of a score are heard, and what is understood there. As it stands: one device
// that speaks General MIDI.
class StaveOutputs {
public:
    virtual ~StaveOutputs() = default;

    virtual OutputAddress GetAddress(const StaveChannel& channel) const;

    // Numbers of controllers, and the values of the pedal.
    struct Controllers {
        uint8_t reverb = 91;
        uint8_t pan = kPanController;
        uint8_t sustainPedal = 64;
        uint8_t sustainOn = 127;
        uint8_t sustainOff = 0;
    };
    virtual const Controllers& GetControllers(const StaveChannel& channel) const;

    // A sound by the name that the device has for it.
    virtual std::optional<MIDIPatch> FindSound(const StaveChannel& channel,
                                               const String& name) const;
};
