#include "platform/sound/audio.h"

#include <SDL.h>
#include <alsa/asoundlib.h>

#include <mutex>

namespace platform {
namespace {

std::mutex mutex; // SDL counts without one

void IgnoreError(const char*, int, const char*, int, const char*, ...) {}

} // namespace

void MuteSoundLibrary() {
    snd_lib_error_set_handler(IgnoreError);
}

bool StartAudio() {
    const std::lock_guard lock(mutex);
    MuteSoundLibrary();
    return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
}

void StopAudio() {
    const std::lock_guard lock(mutex);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

} // namespace platform
