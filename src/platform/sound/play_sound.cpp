/*
 * Plays short sounds by queueing all samples at once and returning while they sound. Files and
 * resources are read as WAV, the beep is computed, and both ways end in the same Play, which first
 * ends the sound before. The open device is then left to the audio functions, which close it
 * later.
 */
#include "platform/sound.h"

#include "platform/base.h"
#include "platform/base/native_text.h"
#include "platform/sound/audio.h"

#include <SDL.h>

#include <array>
#include <cmath>
#include <numbers>

namespace {

BOOL Play(SDL_AudioSpec format, const void* samples, Uint32 size) {
    platform::CloseLastSound();
    // Closing waits for blocks to end, so they stay short at low rates too: 1024 samples at 44100
    // Hz last 23 ms, 256 at 8000 Hz 32 ms.
    format.samples = format.freq > 16000 ? 1024 : 256;
    const bool hasAudio = platform::StartAudio();
    const SDL_AudioDeviceID device =
        hasAudio ? SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0) : 0;
    const bool isQueued = device && SDL_QueueAudio(device, samples, size) == 0;
    // Devices open paused, so playing starts with the samples already there.
    if (isQueued) SDL_PauseAudioDevice(device, 0);
    // A successful StartAudio needs one stop. The device takes it along, even if queueing failed;
    // without a device it is made up for here.
    if (device)
        platform::LeaveOpenUntilSilent(device);
    else if (hasAudio)
        platform::StopAudio();
    return isQueued;
}

// Takes over `source`.
BOOL Play(SDL_RWops* source) {
    SDL_AudioSpec format{};
    Uint8* samples = nullptr;
    Uint32 size = 0;
    // The 1 lets SDL close the source, also when loading fails.
    if (!source || !SDL_LoadWAV_RW(source, 1, &format, &samples, &size)) return FALSE;
    const BOOL isStarted = Play(format, samples, size);
    // SDL has copied the queued samples, so they can go while the sound still plays.
    SDL_FreeWAV(samples);
    return isStarted;
}

} // namespace

BOOL PlaySound(const WCHAR* file, HMODULE, DWORD) {
    return file && Play(SDL_RWFromFile(ToNative(file).c_str(), "rb"));
}

BOOL PlaySound(int waveResource, HMODULE module, DWORD) {
    const HRSRC found = FindResource(module, waveResource, RT_WAVE);
    if (!found) return FALSE;
    return Play(SDL_RWFromConstMem(LockResource(LoadResource(module, found)),
                                   static_cast<int>(SizeofResource(module, found))));
}

BOOL MessageBeep() {
    constexpr int rate = 22050;
    constexpr double pitch = 660; // Hz
    constexpr double loudest = 8000;
    // An eighth of a second: 22050 / 8 gives 2756 samples.
    std::array<Sint16, rate / 8> samples;
    for (size_t i = 0; i < samples.size(); ++i) {
        // Falls evenly from 1 to nearly 0, so the tone does not break off with a click.
        const double fading = 1 - static_cast<double>(i) / samples.size();
        const double angle = 2 * std::numbers::pi * pitch * static_cast<double>(i) / rate;
        samples[i] = static_cast<Sint16>(loudest * fading * std::sin(angle));
    }
    SDL_AudioSpec format{};
    format.freq = rate;
    format.format = AUDIO_S16SYS;
    format.channels = 1;
    return Play(format, samples.data(), sizeof samples);
}
