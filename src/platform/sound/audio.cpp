#include "platform/sound/audio.h"

#include <SDL.h>
#include <alsa/asoundlib.h>

#include <mutex>
#include <utility>

namespace platform {
namespace {

std::mutex mutex; // SDL counts without one

SDL_AudioDeviceID soundDevice = 0; // of a sound that ends by itself

void CloseSound() { // with the lock held
    if (!soundDevice) return;
    SDL_CloseAudioDevice(std::exchange(soundDevice, 0)); // waits for two blocks, so they are short
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void IgnoreError(const char*, int, const char*, int, const char*, ...) {}

} // namespace

void MuteSoundLibrary() {
    snd_lib_error_set_handler(IgnoreError);
}

bool StartAudio() {
    const std::lock_guard lock(mutex);
    MuteSoundLibrary();
    // The thread that fills the card's buffers goes before all others where the system allows it.
    SDL_SetHint(SDL_HINT_THREAD_FORCE_REALTIME_TIME_CRITICAL, "1");
    if (soundDevice && SDL_GetQueuedAudioSize(soundDevice) == 0) CloseSound();
    return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
}

void LeaveOpenUntilSilent(unsigned device) {
    const std::lock_guard lock(mutex);
    soundDevice = device;
}

void CloseLastSound() {
    const std::lock_guard lock(mutex);
    CloseSound();
}

bool CanBeHeard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return true;
    if (!StartAudio()) return false;
    const int devices = SDL_GetNumAudioDevices(0); // negative: not known
    StopAudio();
    return devices != 0;
}

void StopAudio() {
    const std::lock_guard lock(mutex);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

} // namespace platform
