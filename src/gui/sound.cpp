#include "gui/sound.h"

#include "platform/base.h"
#include "platform/sound.h"

void Sound::Play() const {
    if (!isResource_) {
        PlaySound(file_.ToString().Chars(), nullptr, SND_FILENAME | SND_NODEFAULT | SND_ASYNC);
        return;
    }
    const int name = resource_.Number();
    constexpr DWORD kFlags = SND_RESOURCE | SND_NODEFAULT | SND_ASYNC;
    if (!PlaySound(name, static_cast<HMODULE>(resource_.Module()), kFlags))
        PlaySound(name, GetModuleHandle(nullptr), kFlags);
}
