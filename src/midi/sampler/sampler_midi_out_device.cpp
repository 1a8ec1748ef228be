#include "midi/sampler/sampler_midi_out_device.h"

namespace {

// Its slots keep their own controllers, whatever a score asks of its devices at the end.
bool ResetsControllers(ShortMessage message) {
    return (message & 0xf0) == kControlChange && (message >> 8 & 0x7f) == kResetAllControllers;
}

} // namespace

void SamplerMIDIOutDevice::SendShortMessage(ShortMessage message) {
    if (ChoosesSound(message))
        manager_.TrackChannelPatch(message);
    else if (!ResetsControllers(message))
        manager_.SendToChannel(message);
}

void SamplerMIDIOutDevice::SendMessageWithSound(ShortMessage message, const SoundRequest& sound) {
    if (!ChoosesSound(message) && !ResetsControllers(message))
        manager_.SendForStaveSound(message, sound);
}
