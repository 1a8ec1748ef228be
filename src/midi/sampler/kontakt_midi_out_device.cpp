/*
 * Sorts short messages for the manager by what they do: notes and ordinary controllers are played,
 * bank and program changes are only noted for their channel, and a reset of all controllers is
 * dropped.
 */
#include "midi/sampler/kontakt_midi_out_device.h"

namespace {

enum class Meaning { Plays, ChoosesSound, Resets };

Meaning MeaningOf(ShortMessage message) {
    const int status = message & 0xf0;
    if (status == kProgramChange) return Meaning::ChoosesSound;
    if (status != kControlChange) return Meaning::Plays;
    const int controller = message >> 8 & 0x7f;
    if (controller == kBankHighController || controller == kBankLowController)
        return Meaning::ChoosesSound;
    return controller == kResetAllControllers ? Meaning::Resets : Meaning::Plays;
}

} // namespace

void KontaktMIDIOutDevice::SendShortMessage(ShortMessage message) {
    const Meaning meaning = MeaningOf(message);
    if (meaning == Meaning::Plays) manager_.SendToChannel(message);
    if (meaning == Meaning::ChoosesSound) manager_.TrackChannelPatch(message);
}

void KontaktMIDIOutDevice::SendMessageWithSound(ShortMessage message, const SoundRequest& sound) {
    // Bank and program changes are dropped here, not tracked, because the sound comes along with
    // the message.
    if (MeaningOf(message) == Meaning::Plays) manager_.SendForStaveSound(message, sound);
}
