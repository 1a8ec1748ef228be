// How messages reach the devices, on either thread.

#include "midi/streamer/midi_device_streamer.h"
#include "midi/system/midi_exceptions.h"

#include <span>
#include <utility>

// Null for a port out of range and also for a slot without a device, so callers test one pointer
// to skip both.
DeviceSlot* MIDIDeviceStreamer::FindSlot(int32_t port) {
    if (port < 0 || port >= static_cast<int32_t>(slots_.size()) || !slots_[port].device)
        return nullptr;
    return &slots_[port];
}

// A channel outside 0 to kChannels - 1 finds no slot, even if the port has a device.
DeviceSlot* MIDIDeviceStreamer::FindSlot(const OutputAddress& address) {
    const bool isChannel = address.channel >= 0 && address.channel < DeviceSlot::kChannels;
    return isChannel ? FindSlot(address.port) : nullptr;
}

// A device that has gone is forgotten, and the others play on. Closing it may take time.
void MIDIDeviceStreamer::CallDevice(int32_t port, const DeviceCall& call) {
    DeviceSlot* const slot = FindSlot(port);
    if (!slot) return;
    try {
        call(*slot->device);
    } catch (const InterruptMIDIException& error) {
        // Other errors go on to the caller, and the slot keeps its device.
        if (error.GetCode() != InterruptMIDIException::kDeviceHasGone) throw;
        // The slot is left without a device, so FindSlot answers null for this port until it gets
        // a new one. The device itself lives on in goneDevices_ and is not destroyed in the middle
        // of a send.
        goneDevices_.push_back(std::move(slot->device));
    }
}

// Most of them can reset the sounds of the device: those in force are chosen again then.
void MIDIDeviceStreamer::SendSysEx(std::span<const uint8_t> data, bool isPart, int32_t port) {
    constexpr uint8_t kRealTime = 0x7f; // the volume of all, and the like
    CallDevice(port, [&](MIDIOutputDevice& device) { device.SendSysEx(data, isPart); });
    // The slot is looked up again, since CallDevice may just have taken its device out.
    if (DeviceSlot* const slot = FindSlot(port); slot && !data.empty() && data[0] != kRealTime)
        slot->ForgetPrograms();
}

// Accepts is asked at once, even if the message is to leave later. The slot thus judges messages
// in the order of the calls, not of their due times.
void MIDIDeviceStreamer::Send(ShortMessage message, int32_t port, StreamTime delay) {
    DeviceSlot* const slot = FindSlot(port);
    if (slot && slot->Accepts(message, soundChanges_)) SendEvent({port, message}, delay);
}

void MIDIDeviceStreamer::SendPatch(const MIDIPatch& patch, const OutputAddress& address,
                                   StreamTime delay) {
    if (!patch.defined) return;
    const int control = kControlChange | address.channel;
    const int program = kProgramChange | address.channel;
    // A MIDI device applies the bank numbers at the next program change, so the program has to
    // come last.
    Send(PackMessage(control, kBankHighController, patch.bankHigh), address.port, delay);
    Send(PackMessage(control, kBankLowController, patch.bankLow), address.port, delay);
    Send(PackMessage(program, patch.program), address.port, delay);
}

// Notes sent this way do not pass Accepts. The sound goes along only for a device that wants it;
// without one, SendEvent chooses the plain short message.
void MIDIDeviceStreamer::SendNote(ShortMessage message, int32_t port, const SoundRequest& sound,
                                  StreamTime delay) {
    DeviceSlot* const slot = FindSlot(port);
    if (!slot) return;
    PendingEvent event{port, message};
    if (slot->device->WantsNotesWithSound()) event.sound = sound;
    SendEvent(event, delay);
}

// To a sample player, where the stave has a sound for itself.
void MIDIDeviceStreamer::SendToStave(ShortMessage message, int32_t port, const SoundRequest& sound,
                                     StreamTime delay) {
    const bool isVolume = (message & 0xf0) == kControlChange &&
                          static_cast<int>(message >> 8 & 0x7f) == kVolumeController;
    // The status is the low byte and two data bytes follow: in 0x6407B0 the value is 0x64, or 100.
    // The mix takes the volume at once, even if the message is delayed.
    if (isVolume) mix_[sound.staveIndex].volume = static_cast<int>(message >> 16 & 0x7f);
    SendNote(message, port, sound, delay);
}

// A delay counts from time_, and the sum is the due time that SendPending compares with its now. A
// negative port marks a notification for the player, which goes to no device.
void MIDIDeviceStreamer::SendEvent(const PendingEvent& event, StreamTime delay) {
    if (delay > 0) {
        pending_.emplace(time_ + delay, event);
    } else if (event.port < 0) {
        notifications_.Push(event.notification);
    } else {
        CallDevice(event.port, [&](MIDIOutputDevice& device) {
            if (event.sound)
                device.SendMessageWithSound(event.message, *event.sound);
            else
                device.SendShortMessage(event.message);
        });
    }
}

void MIDIDeviceStreamer::SendPending(StreamTime now) {
    while (!pending_.empty() && pending_.begin()->first <= now) {
        // Taken out before it is sent: if the device throws, this event is not tried again and the
        // later ones stay queued.
        const PendingEvent event = pending_.extract(pending_.begin()).mapped();
        SendEvent(event);
    }
}

void MIDIDeviceStreamer::EndPending() {
    while (!pending_.empty()) {
        const PendingEvent event = pending_.extract(pending_.begin()).mapped();
        // In MIDI a note-on with velocity 0 ends a note, so it must still go out: 0x003C90 is
        // sent, 0x643C90 is dropped.
        const bool isNoteOn = (event.message & 0xf0) == kNoteOn && event.message >> 16;
        if (event.port >= 0 && isNoteOn) continue;
        try {
            SendEvent(event);
        } catch (const InterruptMIDIException&) {
            // The other devices get theirs all the same.
        }
    }
}

void MIDIDeviceStreamer::EndAudition() {
    // Emptied before anything is sent, so that a throwing device does not leave keys to be ended a
    // second time.
    const SoundingNotes ended = std::exchange(audition_, {});
    for (const uint8_t key : ended.keys)
        SendNote(PackMessage(kNoteOn | ended.address.channel, key), ended.address.port,
                 ended.sound);
    // Unless play is paused, the priority is left as it is.
    if (isPaused_) SetPriority(false);
}

void MIDIDeviceStreamer::AllNotesOff() {
    for (int32_t port = 0; port < static_cast<int32_t>(slots_.size()); ++port) {
        if (!FindSlot(port)) continue;
        try {
            // One call is enough here. The slot's notes are forgotten separately, as no note-offs
            // are sent one by one.
            if (slots_[port].device->SilencesItself()) {
                CallDevice(port, [](MIDIOutputDevice& device) { device.Silence(); });
                slots_[port].ForgetNotes();
                continue;
            }
            // The pedals go up first, since a device sustains released notes as long as its pedal
            // is down.
            SendPedals(port, false);
            for (int channel = 0; channel < DeviceSlot::kChannels; ++channel) {
                Send(PackMessage(kControlChange | channel, kAllNotesOff), port);
                for (const ShortMessage noteOff : slots_[port].EndNotes(channel))
                    SendNote(noteOff, port, {});
            }
        } catch (const InterruptMIDIException&) {
            // The other devices are to be silent all the same.
        }
    }
}

// A pedal that is down would hold the notes through a pause, and comes down again after it.
void MIDIDeviceStreamer::SendPedals(int32_t port, bool areDown) {
    for (int channel = 0; channel < DeviceSlot::kChannels; ++channel) {
        // Looked up anew for each channel: the device may go in the middle of the loop, and its
        // pedals then count as 0.
        const DeviceSlot* const slot = FindSlot(port);
        const int pedal = slot ? slot->GetPedal(channel) : 0;
        if (pedal == 0) continue;
        const int value = areDown ? pedal : 0;
        // This goes past Accepts, so the slot is not told of the 0. With a pedal at 100, false
        // sends 0 and true sends 100 again.
        SendEvent({port, PackMessage(kControlChange | channel, kPedalController, value)});
    }
}

void MIDIDeviceStreamer::ResetAllControllers() {
    for (int32_t port = 0; port < static_cast<int32_t>(slots_.size()); ++port) {
        try {
            // An error gives up the remaining channels of this port only.
            for (int channel = 0; channel < DeviceSlot::kChannels; ++channel)
                Send(PackMessage(kControlChange | channel, kResetAllControllers), port);
        } catch (const InterruptMIDIException&) {
            // The next device may listen.
        }
    }
}

void MIDIDeviceStreamer::ForgetSounds() {
    for (DeviceSlot& slot : slots_)
        slot.ForgetSounds();
    // The volumes in the mix are kept.
    for (auto& [stave, mix] : mix_) {
        mix.sound.reset();
        mix.held.clear();
    }
}

void MIDIDeviceStreamer::SetPriority(bool isPlaying) {
    if (thread_) thread_->SetPlaying(isPlaying);
}
