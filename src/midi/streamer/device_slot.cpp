/*
 * Keeps a record of what each channel of an output was last told, so that repeated sound changes
 * can be left out and sounding notes can be ended. Accepts handles controllers and programs,
 * CountNote the notes; the Forget methods drop that knowledge when it no longer holds.
 */
#include "midi/streamer/device_slot.h"

namespace {

// Answers whether that is new.
bool Store(int& known, int value) {
    if (known == value) return false;
    known = value;
    return true;
}

} // namespace

bool DeviceSlot::Accepts(ShortMessage message, const SoundChangeOptions& options) {
    Channel& channel = channels_[message & 15];
    const int data1 = message >> 8 & 0xff;
    const int data2 = message >> 16 & 0xff;
    const int status = message & 0xf0;
    // Store comes last, so a program that the options hold back is not remembered as sent.
    if (status == kProgramChange)
        return options.sendsPrograms && data1 != kNoProgram && Store(channel.program, data1);
    if (status != kControlChange) return true;
    switch (data1) {
    case kVolumeController:
        channel.volume = data2;
        return true;
    case kPedalController:
        channel.pedal = data2;
        return true;
    case kBankHighController:
        if (!options.sendsBankHigh || data2 == MIDIPatch::kNoBank) return false;
        // A new bank makes the program unknown: with program 5 set, a change from bank 0 to 8 lets
        // program 5 through once more.
        if (!Store(channel.bankHigh, data2)) return false;
        channel.bankLow = channel.program = Channel::kUnknown; // of the new bank
        return true;
    case kBankLowController:
        if (!options.sendsBankLow || data2 == MIDIPatch::kNoBank) return false;
        if (!Store(channel.bankLow, data2)) return false;
        channel.program = Channel::kUnknown;
        return true;
    default:
        return true;
    }
}

void DeviceSlot::ForgetPrograms() {
    for (Channel& channel : channels_)
        channel.bankHigh = channel.bankLow = channel.program = Channel::kUnknown;
}

void DeviceSlot::ForgetSounds() {
    ForgetPrograms();
    for (Channel& channel : channels_)
        channel.pedal = 0;
}

void DeviceSlot::CountNote(ShortMessage message) {
    uint8_t& count = channels_[message & 15].heldNotes[message >> 8 & 0x7f];
    // A note-on with velocity 0 counts as a note-off. The count stays within 0 and 255.
    const bool isOn = (message & 0xf0) == kNoteOn && message >> 16 & 0x7f;
    if (isOn && count < UINT8_MAX) ++count;
    if (!isOn && count > 0) --count;
}

void DeviceSlot::ForgetNotes() {
    for (Channel& channel : channels_)
        channel.heldNotes = {};
    keys.ForgetAll();
}

// A key struck twice gets two note-offs. The counts are cleared here already, so the caller has to
// send what it gets.
std::vector<ShortMessage> DeviceSlot::EndNotes(int channel) {
    std::vector<ShortMessage> messages;
    std::array<uint8_t, 128>& notes = channels_[channel].heldNotes;
    for (int key = 0; key < 128; ++key)
        messages.insert(messages.end(), notes[key], PackMessage(kNoteOff | channel, key));
    notes = {};
    keys.Forget(channel);
    return messages;
}
