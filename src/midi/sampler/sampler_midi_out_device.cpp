#include "midi/sampler/sampler_midi_out_device.h"

#include "gui/application/gui_timer.h"
#include "midi/system/test_scale.h"

#include <iterator>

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

// All on the first channel: others may have no sound.
void SamplerMIDIOutDevice::PlayTestSound() {
    Prepare();
    for (const uint8_t& key : TestScale::kKeys) {
        const bool isLast = &key == std::end(TestScale::kKeys) - 1;
        SendShortMessage(PackMessage(kNoteOn, key, TestScale::kVelocity));
        SleepMs(isLast ? TestScale::kLastLength : TestScale::kLength);
        SendShortMessage(PackMessage(kNoteOn, key));
    }
}
