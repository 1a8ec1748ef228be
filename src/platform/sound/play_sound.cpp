#include "platform/sound.h"

#include "platform/base.h"
#include "platform/base/native_text.h"
#include "platform/sound/audio.h"

#include <SDL.h>

namespace {

// Takes over `source`.
BOOL Play(SDL_RWops* source) {
    SDL_AudioSpec format{};
    Uint8* samples = nullptr;
    Uint32 size = 0;
    if (!source || !SDL_LoadWAV_RW(source, 1, &format, &samples, &size)) return FALSE;
    platform::CloseLastSound();
    format.samples = format.freq > 16000 ? 1024 : 256;
    const bool hasAudio = platform::StartAudio();
    const SDL_AudioDeviceID device =
        hasAudio ? SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0) : 0;
    const bool isQueued = device && SDL_QueueAudio(device, samples, size) == 0;
    if (isQueued) SDL_PauseAudioDevice(device, 0);
    SDL_FreeWAV(samples);
    if (device)
        platform::LeaveOpenUntilSilent(device);
    else if (hasAudio)
        platform::StopAudio();
    return isQueued;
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
