// What the player asks for, on the thread of the windows.

#include "gui/application/gui_timer.h"
#include "midi/streamer/midi_device_streamer.h"
#include "midi/system/midi_exceptions.h"
#include "midi/system/midi_sys.h"
#include "midi/system/test_scale.h"
#include "score/options/playing_options.h"

#include <algorithm>
#include <utility>

MIDIDeviceStreamer::MIDIDeviceStreamer(PlayOutputListener& listener, Now testClock)
    : now_(testClock ? testClock : PlaybackThread::Now), notifications_(listener, now_) {
    RebuildDeviceTable();
    // The thread starts last, because its first Tick may come at once and uses the other members.
    // With a test clock there is none, and Operation then wakes nobody.
    if (!testClock) thread_ = std::make_unique<PlaybackThread>([this] { return Tick(); });
}

MIDIDeviceStreamer::~MIDIDeviceStreamer() {
    // Notes end and devices close while the thread still exists. As the last member, thread_ is
    // then destroyed first, before the lock and the slots that Tick uses.
    CloseDevices();
}

// --- Devices ---

void MIDIDeviceStreamer::RebuildDeviceTable() {
    // Outside the operation below: both take mutex_, which a thread cannot lock twice.
    CloseDevices();
    const Operation operation(*this);
    slots_.clear();
    if (MIDISys* const system = MIDISys::Get()) slots_.resize(system->CountOutputs());
}

void MIDIDeviceStreamer::OpenDevices(const std::vector<int32_t>& ports) {
    MIDISys* const system = MIDISys::Get();
    if (!system) return;
    std::vector<std::unique_ptr<MIDIOutputDevice>> devices;
    // Opening happens without the lock, so that playback need not wait for it; only the handing
    // over to the slots holds it.
    const auto take = [&](bool areOpen) {
        const Operation operation(*this);
        ForgetSounds();
        // The table only grows here, and a port without a new device keeps what it has.
        slots_.resize(std::max(slots_.size(), devices.size()));
        for (size_t port = 0; port < devices.size(); ++port)
            if (devices[port]) slots_[port].device = std::move(devices[port]);
        areDevicesOpen_ = areOpen;
    };
    try {
        system->OpenDevices(ports, devices);
    } catch (const MIDIException& error) {
        // Devices that did open before the error are kept in either case; the code decides only
        // whether the output as a whole counts as open.
        take(error.GetCode() != static_cast<int>(OpenResult::Failed));
        throw;
    }
    take(true);
}

void MIDIDeviceStreamer::CloseDevices() {
    // Declared before the operation and so destroyed after it, when the lock has been released:
    // the devices close at that point, not where they are moved.
    std::vector<std::unique_ptr<MIDIOutputDevice>> closed; // without the lock: that may take time
    const Operation operation(*this);
    // The devices must still be in their slots for these two, which send the last messages.
    EndPending();
    AllNotesOff();
    // Sets its end to kNever, so that Tick doesn't try to end notes on a device that is gone.
    audition_ = {};
    closed = std::move(goneDevices_);
    for (DeviceSlot& slot : slots_)
        closed.push_back(std::move(slot.device));
    areDevicesOpen_ = false;
}

bool MIDIDeviceStreamer::AreDevicesOpen() const {
    const std::lock_guard lock(mutex_);
    return areDevicesOpen_;
}

void MIDIDeviceStreamer::SetPlayingOptions(const PlayingOptions& options) {
    const Operation operation(*this);
    soundChanges_ = {options.GetSendBankChangesMSB(), options.GetSendBankChangesLSB(),
                     options.GetSendProgramChanges()};
}

// --- A play ---

void MIDIDeviceStreamer::PrepareToPlay(bool reportsEveryPosition, std::optional<uint32_t> endTime,
                                       int speedPercent) {
    const Operation operation(*this);
    // Found anew for each play. The delays need the maximum over all devices, hence the second
    // loop: latencies of 20 and 200 ms give delays of 180 and 0 ms.
    longestLatency_ = 0;
    for (size_t port = 0; port < slots_.size(); ++port) {
        CallDevice(static_cast<int32_t>(port), [&](MIDIOutputDevice& device) {
            device.Start();
            longestLatency_ = std::max(longestLatency_, device.GetLatency() * kMillisecond);
        });
    }
    for (DeviceSlot& slot : slots_)
        if (slot.device) slot.delay = longestLatency_ - slot.device->GetLatency() * kMillisecond;
    ForgetSounds();
    notifications_.Clear();
    clock_.Reset(endTime, speedPercent);
    blocks_.clear();
    isPaused_ = true;
    isRecordTimed_ = false;
    // Armed from the start, because a first record with a delta of 0 wouldn't arm it.
    isPositionArmed_ = true;
    reportsEveryPosition_ = reportsEveryPosition;
    beatLength_ = 256;
}

void MIDIDeviceStreamer::SendInitialSound(const OutputAddress& address, int program) {
    const Operation operation(*this);
    DeviceSlot* const slot = FindSlot(address);
    if (!slot || !slot->device->AcceptsSoundChanges()) return;
    SendPatch({static_cast<uint8_t>(program), 0, 0}, address);
}

int MIDIDeviceStreamer::GetStartDelay() const {
    const std::lock_guard lock(mutex_);
    // Stays -1 when no device is open, which differs from a device that needs no delay.
    int longest = -1;
    for (const DeviceSlot& slot : slots_)
        if (slot.device) longest = std::max(longest, slot.device->GetStartDelay());
    return longest;
}

void MIDIDeviceStreamer::AfterStartDelay() {
    const Operation operation(*this);
    for (size_t port = 0; port < slots_.size(); ++port)
        CallDevice(static_cast<int32_t>(port),
                   [](MIDIOutputDevice& device) { device.AfterStartDelay(); });
}

void MIDIDeviceStreamer::Start() {
    const Operation operation(*this);
    // Pedals go down before the first event: Tick cannot come between, as the lock is held to the
    // end.
    for (int32_t port = 0; port < static_cast<int32_t>(slots_.size()); ++port)
        SendPedals(port, true);
    // The operation has just set time_ to the present, so the clock goes on from now.
    clock_.Resume(time_);
    isPaused_ = false;
    SetPriority(true);
}

void MIDIDeviceStreamer::Pause() {
    const Operation operation(*this);
    // isRecordTimed_ is left alone: a record that was waiting has its delta in the clock already,
    // and would get it twice after Start.
    clock_.Pause(time_);
    isPaused_ = true;
    // Pending events go first, so that none is left to leave after the notes have been ended.
    EndPending();
    AllNotesOff();
    SetPriority(false);
}

void MIDIDeviceStreamer::Stop(bool resetsControllers) {
    const Operation operation(*this);
    clock_.Pause(time_);
    isPaused_ = true;
    // Unlike in Pause, the waiting record is given up with its block, so the next one must be
    // timed afresh.
    isRecordTimed_ = false;
    EndPending();
    AllNotesOff();
    if (resetsControllers) ResetAllControllers();
    // The player gets no BlockPlayed for these; they are emptied here and merely dropped from the
    // queue.
    for (EventBlock* block : blocks_)
        block->Clear();
    blocks_.clear();
    SetPriority(false);
}

void MIDIDeviceStreamer::SetSpeed(int percent) {
    const Operation operation(*this);
    if (percent == clock_.GetSpeed()) return;
    clock_.SetSpeed(percent, time_);
    NotifyTempo();
}

void MIDIDeviceStreamer::SubmitBlock(EventBlock& block) {
    const Operation operation(*this);
    // Only the pointer is kept, so the block must live until it is reported as played, taken back
    // or dropped by Stop. The end of the operation wakes the thread, which matters when the queue
    // had run empty.
    blocks_.push_back(&block);
}

PlayOutput::TakenBack MIDIDeviceStreamer::TakeBackBlocks() {
    const Operation operation(*this);
    TakenBack taken;
    if (blocks_.empty()) return taken;
    taken.current = blocks_.front();
    taken.count = static_cast<int>(blocks_.size()) - 1;
    // The front block stays, since its records are being played; the rest are emptied from the
    // back. Of three blocks, the first is answered as current, with a count of 2.
    while (blocks_.size() > 1) {
        blocks_.back()->Clear();
        blocks_.pop_back();
    }
    return taken;
}

int32_t MIDIDeviceStreamer::TicksAt(uint32_t time) const {
    const std::lock_guard lock(mutex_);
    // The signed difference holds for times in the past and across the wrap of 32 bits: 100 at 150
    // gives -50, and 5 at 4294967290 gives 11.
    const auto fromNow = static_cast<int32_t>(time - PreciseTime());
    return clock_.GetTicksAt(now_() + fromNow * kMillisecond);
}

uint32_t MIDIDeviceStreamer::GetTempo() const {
    const std::lock_guard lock(mutex_);
    return clock_.GetTempo();
}

// --- The mixer ---

void MIDIDeviceStreamer::SetStaveMute(int staveIndex, StaveOutput output) {
    // Indexed by StaveOutput, so the order must match its values.
    constexpr int kLevels[] = {0, 50, 100};
    const Operation operation(*this);
    StaveMix& mix = mix_[staveIndex];
    const int before = std::exchange(mix.level, kLevels[static_cast<int>(output)]);
    // Only the step from sounding to silent has notes to end.
    if (before == 0 || mix.level > 0) return;
    // It ends its own notes: others may have the same channel, and even the same keys. What is
    // still to begin on a device that waits ends in its turn.
    for (int32_t port = 0; port < static_cast<int32_t>(slots_.size()); ++port)
        for (const ShortMessage noteOff : slots_[port].keys.ReleaseAll(staveIndex)) {
            // Counted like any other note-off, or a later EndNotes would end these keys again.
            slots_[port].CountNote(noteOff);
            // With the same delay as the note-ons, which it would otherwise overtake on a device
            // that waits.
            SendNote(noteOff, port, mix.lastRequest, slots_[port].delay);
        }
}

void MIDIDeviceStreamer::SetStaveVolume(int staveIndex, int volume, const OutputAddress& address) {
    SendFader(staveIndex, kVolumeController, volume, address);
}

void MIDIDeviceStreamer::SetStavePan(int staveIndex, int pan, const OutputAddress& address) {
    SendFader(staveIndex, kPanController, pan, address);
}

// Staves of a sample player have sounds of their own, whatever channel they are on.
void MIDIDeviceStreamer::SendFader(int staveIndex, int controller, int value,
                                   const OutputAddress& address) {
    const Operation operation(*this);
    const DeviceSlot* const slot = FindSlot(address);
    // Without an open device the value is dropped, not kept for later.
    if (!slot) return;
    const ShortMessage message = PackMessage(kControlChange | address.channel, controller, value);
    if (slot->device->WantsNotesWithSound())
        SendToStave(message, address.port, {address.channel, staveIndex, {}});
    else
        Send(message, address.port);
}

void MIDIDeviceStreamer::SetStaveSound(int staveIndex, const MIDIPatch& patch) {
    const Operation operation(*this);
    // Nothing is sent yet: ChooseSound reads it at the stave's next note-on. A patch that isn't
    // defined gives the written sounds back.
    mix_[staveIndex].sound = patch;
}

// --- At once ---

void MIDIDeviceStreamer::SendToPort(ShortMessage message, int32_t port) {
    const Operation operation(*this);
    Send(message, port);
}

void MIDIDeviceStreamer::SendSystemExclusive(std::span<const uint8_t> data, bool isPart,
                                             int32_t port) {
    const Operation operation(*this);
    if (isOutputEnabled_) SendSysEx(data, isPart, port);
}

void MIDIDeviceStreamer::SendEventToPort(ShortMessage message, int32_t port,
                                         const SoundRequest& sound) {
    const Operation operation(*this);
    const DeviceSlot* const slot = FindSlot(port);
    if (!isOutputEnabled_ || !slot) return;
    if (slot->device->WantsNotesWithSound())
        SendToStave(message, port, sound);
    else
        Send(message, port);
}

void MIDIDeviceStreamer::SetOutputEnabled(bool on) {
    const Operation operation(*this);
    // The blocks go on while the output is off: Play still reports positions and tempo, and only
    // skips what is meant for a device.
    isOutputEnabled_ = on;
    if (on) return;
    EndPending();
    AllNotesOff();
}

void MIDIDeviceStreamer::Audition(const OutputAddress& address, const AuditionNotes& notes) {
    const Operation operation(*this);
    // Comes before the checks, so that the former notes end even if the new ones cannot sound.
    EndAudition();
    const DeviceSlot* const slot = FindSlot(address);
    if (!isOutputEnabled_ || !slot) return;
    SetPriority(true);
    if (!slot->device->WantsNotesWithSound()) SendPatch(notes.patch, address);
    // Stored before the notes are sent, so that Tick would end them even if sending broke off
    // halfway. The end is counted from now, as the operation has set time_.
    audition_ = {time_ + notes.duration * kMillisecond,
                 address,
                 {address.channel, notes.staveIndex, notes.patch},
                 notes.keys};
    for (const uint8_t key : notes.keys)
        SendNote(PackMessage(kNoteOn | address.channel, key, notes.velocity), address.port,
                 audition_.sound);
}

void MIDIDeviceStreamer::ResetSounds() {
    const Operation operation(*this);
    EndPending();
    ResetAllControllers();
    // Ends the notes that were counted here; the loops below reach those that nobody counted.
    AllNotesOff();
    for (DeviceSlot& slot : slots_)
        slot.ForgetSounds();
    try {
        for (int32_t port = 0; port < static_cast<int32_t>(slots_.size()); ++port) {
            const DeviceSlot* const slot = FindSlot(port);
            if (!slot || slot->device->SilencesItself()) continue;
            // A note-on without velocity releases its key. That makes 16 times 128, or 2048,
            // messages for a port.
            for (int channel = 0; channel < DeviceSlot::kChannels; ++channel)
                for (int key = 0; key < 128; ++key)
                    Send(PackMessage(kNoteOn | channel, key), port);
        }
    } catch (const InterruptMIDIException&) {
        // A device that fails is as silent as it gets.
    }
}

// --- The test of a device ---

void MIDIDeviceStreamer::TestDevice(int32_t port, const MIDIPatch& patch, uint16_t channelMask) {
    // Held through the whole scale, so Tick and all other operations wait until the test is over.
    const Operation operation(*this);
    if (port < 0 || port >= static_cast<int32_t>(slots_.size()))
        throw MIDIException(String(), static_cast<int>(OpenResult::NoSuchOutput));
    // One that is open stays so, and is told its sounds anew.
    std::unique_ptr<MIDIOutputDevice> opened;
    if (!slots_[port].device) opened = MIDISys::Get()->OpenOutputOrThrow(port);
    MIDIOutputDevice& device = opened ? *opened : *slots_[port].device;
    // The scale goes straight to the device and past Accepts, so what the slot remembers would no
    // longer be true.
    slots_[port].ForgetSounds();
    if (device.PlaysOwnTestSound())
        device.PlayTestSound();
    else
        PlayTestScale(device, patch, channelMask);
    // Lets the last note fade before a device that was opened for the test closes at the end of
    // this method.
    SleepMs(device.GetTestTail());
}

// The notes go round the channels, and across from left to right and back.
void MIDIDeviceStreamer::PlayTestScale(MIDIOutputDevice& device, const MIDIPatch& patch,
                                       uint16_t channelMask) {
    constexpr int kLastChannel = DeviceSlot::kChannels - 1;
    // An empty mask must become a full one, or the search for a channel below would never end.
    const int mask = channelMask ? channelMask : 0xffff;
    const bool hasBank = patch.defined;
    device.Prepare();
    int channel = 0;
    const auto control = [&](int controller, int value) {
        device.SendShortMessage(PackMessage(kControlChange | channel, controller, value));
    };
    for (const uint8_t key : TestScale::kKeys) {
        // A mask of 5 has bits 0 and 2, so the notes alternate between channels 0 and 2.
        while (!(mask >> channel & 1))
            channel = (channel + 1) % DeviceSlot::kChannels;
        // Both bank messages precede the program, because a MIDI device applies a bank with the
        // program change that follows.
        if (hasBank && patch.bankHigh != MIDIPatch::kNoBank && soundChanges_.sendsBankHigh)
            control(kBankHighController, patch.bankHigh);
        if (hasBank && patch.bankLow != MIDIPatch::kNoBank && soundChanges_.sendsBankLow)
            control(kBankLowController, patch.bankLow);
        if (soundChanges_.sendsPrograms)
            device.SendShortMessage(PackMessage(kProgramChange | channel, patch.program));
        // Channel 0 gives 0, channels 7 and 8 give 112, and channel 15 gives 0 again.
        control(kPanController, std::min(channel, kLastChannel - channel) * 16);
        device.SendShortMessage(PackMessage(kNoteOn | channel, key, TestScale::kVelocity));
        SleepMs(channel == kLastChannel ? TestScale::kLastLength : TestScale::kLength);
        device.SendShortMessage(PackMessage(kNoteOn | channel, key));
        channel = (channel + 1) % DeviceSlot::kChannels;
    }
}
