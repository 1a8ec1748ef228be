// The functions that the editor looks up by name. There is one instance, and no window.

#include "sampler/sample_player.h"

#include <atomic>
#include <cstdlib>

namespace {

constexpr uint32_t kVersion = 6 << 24;
constexpr uint32_t kInstance = 1;
std::atomic<bool> isOpen = false;

// Runs the call only for the one open instance. The && narrows the result to a bool, so the editor
// gets 1 or 0 and not a value.
template <typename Call>
int32_t With(uint32_t instance, Call call) {
    return instance == kInstance && isOpen && call(SamplePlayer::Get());
}

} // namespace

extern "C" {

uint32_t SamplerLibGetVersion() {
    return kVersion;
}

int32_t SamplerLibInit(uint32_t* instance, void*) {
    // The null check comes first, since a failed call must not leave the flag set. The exchange
    // tests and sets in one step, so of two calls at once only one opens the player.
    if (!instance || isOpen.exchange(true)) return 0;
    SamplePlayer::Get().Open();
    *instance = kInstance;
    return 1;
}

int32_t SamplerLibDeInit(uint32_t instance) {
    // A wrong number leaves the flag alone. The flag falls before Close, so that calls arriving
    // after it are turned away; a later Init may open the player again.
    if (instance != kInstance || !isOpen.exchange(false)) return 0;
    SamplePlayer::Get().Close();
    return 1;
}

int32_t SamplerLibGetLibInfo(uint32_t, SamplerLibInfo* info) {
    // This needs no open instance. The name is a string literal, so the caller must not free it.
    if (!info) return 0;
    *info = {SamplePlayer::kSlots, 0, static_cast<float>(SamplePlayer::GetLatency()), "Sampler"};
    return 1;
}

// Programs count from 1.
int32_t SamplerLibLoadSlot(uint32_t instance, int32_t slot, int32_t program) {
    // Program 1 becomes 0 and 128 becomes 127, while 0 becomes -1, which LoadSlot refuses.
    return With(instance,
                [=](SamplePlayer& player) { return player.LoadSlot(slot, program - 1, 0); });
}

// The text is the font's bank.
int32_t SamplerLibLoadSlotEx(uint32_t instance, int32_t slot, int32_t program, const char* text) {
    return With(instance, [=](SamplePlayer& player) {
        // Text that doesn't start with a number gives bank 0, as null does. A negative bank is
        // refused by LoadSlot.
        return player.LoadSlot(slot, program - 1, text ? std::atoi(text) : 0);
    });
}

int32_t SamplerLibEraseSlot(uint32_t instance, int32_t slot) {
    return With(instance, [=](SamplePlayer& player) { return player.EraseSlot(slot); });
}

int32_t SamplerLibMuteSlots(uint32_t instance, int32_t isOn) {
    return With(instance, [=](SamplePlayer& player) {
        player.Mute(isOn);
        return true;
    });
}

int32_t SamplerLibPlayMidi(uint32_t instance, const SamplerSlotMessage* message) {
    return With(instance, [=](SamplePlayer& player) { return message && player.Play(*message); });
}

int32_t SamplerLibSetSlotParam(uint32_t instance, int32_t slot, int32_t parameter, int32_t value) {
    return With(instance,
                [=](SamplePlayer& player) { return player.SetParameter(slot, parameter, value); });
}

int32_t SamplerLibGetSlotParam(uint32_t instance, int32_t slot, int32_t parameter) {
    // The check is written out because With would turn a stored value of 5000 into 1. An answer of
    // 0 can mean a closed player, an unknown slot or a parameter that was not set.
    const bool isKnown = instance == kInstance && isOpen;
    return isKnown ? SamplePlayer::Get().GetParameter(slot, parameter) : 0;
}

int32_t SamplerLibSelectSlot(uint32_t instance, int32_t) {
    return With(instance, [](SamplePlayer&) { return true; });
}

int32_t SamplerLibSetNotifyProc(uint32_t instance, SamplerNotifyProc proc, void* context) {
    return With(instance, [=](SamplePlayer& player) {
        player.SetNotifyProc(proc, context);
        return true;
    });
}

int32_t SamplerLibSetPlaybackMode(uint32_t instance, int32_t isPlaying) {
    return With(instance, [=](SamplePlayer& player) {
        // Only the start of playback has work to do; a stop is just acknowledged.
        if (isPlaying) player.BeginPlayback();
        return true;
    });
}

int32_t SamplerLibPrepareRecord(uint32_t instance, const char* path, int32_t) {
    return With(instance, [=](SamplePlayer& player) { return path && player.PrepareRecord(path); });
}

int32_t SamplerLibStartRecord(uint32_t instance) {
    return With(instance, [](SamplePlayer& player) { return player.StartRecord(); });
}

int32_t SamplerLibStopRecord(uint32_t instance) {
    return With(instance, [](SamplePlayer& player) { return player.StopRecord(); });
}

int32_t SamplerLibOpenSamplerWindow(uint32_t, void*, int32_t) {
    return 0;
}

int32_t SamplerLibOpenOptionsDialog(uint32_t, void*) {
    return 0;
}

int32_t SamplerLibMouseEvent(uint32_t, int32_t, int32_t, int32_t) {
    return 0;
}

int32_t SamplerLibSelectSampleCollection(uint32_t, const char*) {
    return 0;
}

} // extern "C"
