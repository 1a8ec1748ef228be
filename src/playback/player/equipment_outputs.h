#pragma once

#include "playback/render/stave_outputs.h"

class Music;

// The outputs of this machine that stand for a score's connections.
class EquipmentOutputs : public StaveOutputs {
public:
    explicit EquipmentOutputs(const Music& music) : music_(music) {}

    OutputAddress GetAddress(const StaveChannel& channel) const override;
    const MIDIDeviceType* GetDeviceType(const StaveChannel& channel) const override;

private:
    const Music& music_;
};
