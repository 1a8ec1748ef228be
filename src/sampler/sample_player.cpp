/*
 * Turns calls on numbered slots into messages for the shared synthesiser, with a channel of its
 * own for each slot. The mutex guards the slots, the mute flag, the callback and the known
 * latency, and the private helpers expect their caller to hold it. Parameters are remembered as
 * the editor gave them, and three of them also go out as controllers. Recording runs beside this:
 * prepare opens the file, start hangs a listener on the synthesiser that writes its frames, and
 * stop takes the listener off before the file is finished.
 */
#include "sampler/sample_player.h"

#include "core/logging/exceptions.h"
#include "core/text/os_text.h"
#include "platform/synth/heard_synthesiser.h"
#include "sampler/slot_values.h"

using platform::HeardSynthesiser;

namespace {

constexpr int kFirstChannel = 16;
// 64 slots from channel 16 on take up channels 16 to 79.
static_assert(kFirstChannel + SamplePlayer::kSlots <= platform::Synthesiser::kChannels);

constexpr int kPrograms = 128;
constexpr int kNoteOn = 0x90;
constexpr int kControlChange = 0xb0;
constexpr int kVolume = 7, kPan = 10, kReverb = 91, kAllSoundOff = 120;

} // namespace

SamplePlayer& SamplePlayer::Get() {
    static SamplePlayer player;
    return player;
}

int SamplePlayer::GetLatency() {
    return HeardSynthesiser::Get().GetLatency();
}

void SamplePlayer::Open() {
    const std::lock_guard lock(mutex_);
    knownLatency_ = GetLatency();
}

void SamplePlayer::Close() {
    // This comes before the lock and ends a running recording, so that its listener is gone before
    // the slots are reset.
    StopRecord();
    const std::lock_guard lock(mutex_);
    // The loaded flags say which channels may still sound, so silence has to come before the slots
    // are emptied.
    for (int slot = 0; slot < kSlots; ++slot)
        if (slots_[slot].isLoaded) Silence(slot);
    slots_ = {};
    isMuted_ = false;
    notify_ = nullptr;
}

SamplePlayer::Slot* SamplePlayer::FindSlot(int slot) {
    return slot >= 0 && slot < kSlots ? &slots_[slot] : nullptr;
}

void SamplePlayer::Send(int slot, int status, int data1, int data2) {
    // The low four bits of the status can't hold channels from 16 up, so they are dropped and the
    // channel travels separately. Volume 100 for slot 3 is 0xb0 | 7 << 8 | 100 << 16 = 0x6407b0,
    // on channel 19.
    const auto message = static_cast<uint32_t>((status & 0xf0) | data1 << 8 | data2 << 16);
    HeardSynthesiser::Get().Send(message, kFirstChannel + slot);
}

void SamplePlayer::Silence(int slot) {
    Send(slot, kControlChange, kAllSoundOff);
}

bool SamplePlayer::LoadSlot(int slot, int program, int bank) {
    const std::lock_guard lock(mutex_);
    Slot* const loaded = FindSlot(slot);
    if (!loaded || program < 0 || program >= kPrograms || bank < 0) return false;
    // Notes of the previous sound would otherwise ring on into the new one. The slot's parameters
    // stay as they were.
    Silence(slot);
    HeardSynthesiser::Get().SelectSound(kFirstChannel + slot, bank, program);
    loaded->isLoaded = true;
    return true;
}

bool SamplePlayer::EraseSlot(int slot) {
    const std::lock_guard lock(mutex_);
    Slot* const erased = FindSlot(slot);
    if (!erased) return false;
    Silence(slot);
    *erased = {};
    return true;
}

void SamplePlayer::Mute(bool isOn) {
    const std::lock_guard lock(mutex_);
    isMuted_ = isOn;
    for (int slot = 0; isOn && slot < kSlots; ++slot)
        if (slots_[slot].isLoaded) Silence(slot);
}

bool SamplePlayer::Play(const SamplerSlotMessage& message) {
    const std::lock_guard lock(mutex_);
    const Slot* const slot = FindSlot(message.slot);
    if (!slot || !slot->isLoaded) return false;
    // Only new notes are held back. Note-offs and controllers still pass, so that the channel is
    // up to date when the mute ends.
    if (isMuted_ && (message.status & 0xf0) == kNoteOn) return false;
    Send(message.slot, message.status, message.data1 & 0x7f, message.data2 & 0x7f);
    return true;
}

// Those that the synthesiser doesn't know are kept for who asks.
bool SamplePlayer::SetParameter(int slot, int parameter, int value) {
    const std::lock_guard lock(mutex_);
    Slot* const changed = FindSlot(slot);
    if (!changed) return false;
    // The slot need not be loaded. The raw value is kept, because the controller is coarser: a
    // volume of 5000 is sent as 116 and a pan of 5000 as 63.
    changed->parameters[parameter] = value;
    if (parameter == kSlotVolume) Send(slot, kControlChange, kVolume, FromSlotVolume(value));
    if (parameter == kSlotPan) Send(slot, kControlChange, kPan, FromSlotPan(value));
    if (parameter == kSlotReverb) Send(slot, kControlChange, kReverb, FromSlotReverb(value, 100));
    return true;
}

int SamplePlayer::GetParameter(int slot, int parameter) {
    const std::lock_guard lock(mutex_);
    const Slot* const asked = FindSlot(slot);
    if (!asked) return 0;
    const auto found = asked->parameters.find(parameter);
    return found == asked->parameters.end() ? 0 : found->second;
}

void SamplePlayer::SetNotifyProc(SamplerNotifyProc proc, void* context) {
    const std::lock_guard lock(mutex_);
    notify_ = proc;
    context_ = context;
}

void SamplePlayer::BeginPlayback() {
    const int latency = GetLatency();
    std::unique_lock lock(mutex_);
    if (latency == knownLatency_) return;
    knownLatency_ = latency;
    // Both are copied under the lock, so that they belong together. The mutex is not recursive: a
    // callback that asks for a parameter would hang if the lock were still held.
    const SamplerNotifyProc notify = notify_;
    void* const context = context_;
    lock.unlock(); // whoever hears it will ask
    if (notify) notify(context, static_cast<int32_t>(SamplerNotice::LatencyChanged), 0, 0, 0);
}

// --- Recording ---

bool SamplePlayer::PrepareRecord(const char* path) {
    StopRecord();
    try {
        recording_ = std::make_unique<WaveFile>(OsText::ToString(path),
                                                HeardSynthesiser::Get().GetSampleRate());
    } catch (const Exception&) {
        return false;
    }
    return true;
}

bool SamplePlayer::StartRecord() {
    if (!recording_ || isRecording_) return false;
    isRecording_ = true;
    // Both flags are set before the listener, since frames may arrive as soon as it is in place.
    hasFailed_ = false;
    HeardSynthesiser::Get().SetListener([this](const int16_t* frames, int count) {
        if (hasFailed_) return;
        try {
            recording_->Write(frames, count);
        } catch (const Exception&) {
            // The exception must not escape into the synthesiser. Later frames are skipped, and
            // StopRecord reports the failure.
            hasFailed_ = true;
        }
    });
    return true;
}

bool SamplePlayer::StopRecord() {
    if (!isRecording_) return false;
    HeardSynthesiser::Get().SetListener(nullptr); // waits for the frames at hand
    isRecording_ = false;
    // Taking the file out means that the next start needs a new prepare. It is closed on each way
    // out, but finished only if all writes succeeded.
    const std::unique_ptr<WaveFile> recorded = std::move(recording_);
    if (hasFailed_) return false;
    try {
        recorded->Finish();
    } catch (const Exception&) {
        return false;
    }
    return true;
}
