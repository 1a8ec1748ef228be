#include "platform/sound/audio.h"

#include <SDL.h>
#include <alsa/asoundlib.h>

#include <mutex>

namespace platform {

namespace {

void IgnoreError(const char*, int, const char*, int, const char*, ...) {}

} // namespace

void MuteSoundLibrary() {
    snd_lib_error_set_handler(IgnoreError);
}

bool StartAudio() {
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    MuteSoundLibrary();
    return SDL_WasInit(SDL_INIT_AUDIO) || SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
}

} // namespace platform
