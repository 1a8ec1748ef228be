#pragma once

#include "playback/render/stave_outputs.h"

#include <map>

class MIDIDeviceType;
class Music;

// The outputs of this machine that stand for a score's connections.
class EquipmentOutputs : public StaveOutputs {
public:
    explicit EquipmentOutputs(const Music& music) : music_(music) {}

    OutputAddress GetAddress(const StaveChannel& channel) const override;
    const Controllers& GetControllers(const StaveChannel& channel) const override;
    std::optional<MIDIPatch> FindSound(const StaveChannel& channel,
                                       const String& name) const override;

private:
    const Music& music_;
    mutable std::map<const MIDIDeviceType*, Controllers> controllers_;
};
