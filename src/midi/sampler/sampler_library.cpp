/*
 * Implements the calls into the sample player's module that need more than one line. The order of
 * use is to resolve the entry points, open the instance, and then load slots and play; a call made
 * too early returns false through Succeeds. Version and library information do not pass through
 * Succeeds and so can be had without an instance.
 */
#include "midi/sampler/sampler_library.h"

#include "core/files/disk_file.h"
#include "core/text/floating_point.h"
#include "core/text/os_text.h"

#include <algorithm>

// Each name must stand at the index of its Entry value, as both GetVersion and the entries_ table
// rely on it. Too many names would not compile, but a forgotten one would leave a null pointer at
// the end.
const char* const SamplerLibrary::kNames[] = {
    "SamplerLibDeInit",
    "SamplerLibEraseSlot",
    "SamplerLibGetVersion",
    "SamplerLibInit",
    "SamplerLibLoadSlot",
    "SamplerLibLoadSlotEx",
    "SamplerLibMuteSlots",
    "SamplerLibOpenSamplerWindow",
    "SamplerLibOpenOptionsDialog",
    "SamplerLibPlayMidi",
    "SamplerLibPrepareRecord",
    "SamplerLibSelectSlot",
    "SamplerLibSetNotifyProc",
    "SamplerLibGetSlotParam",
    "SamplerLibSetSlotParam",
    "SamplerLibStartRecord",
    "SamplerLibStopRecord",
    "SamplerLibGetLibInfo",
    "SamplerLibSelectSampleCollection",
    "SamplerLibSetPlaybackMode",
    "SamplerLibMouseEvent",
};

SamplerLibrary::SamplerLibrary(const DiskFile& file) : library_(file) {}

SamplerLibrary::~SamplerLibrary() {
    // The module is still loaded here, since library_ is destroyed only after this body.
    CloseInstance();
}

// The major version in the highest byte, the minor one in the next.
uint32_t SamplerLibrary::GetVersion() const {
    // Looked up by name, not in entries_, which is still empty when the version is checked before
    // ResolveEntryPoints.
    const char* const name = kNames[static_cast<size_t>(Entry::GetVersion)];
    const auto getVersion = reinterpret_cast<uint32_t (*)()>(library_.GetEntryPoint(name));
    return getVersion ? getVersion() : 0;
}

int SamplerLibrary::GetMajorVersion() const {
    return static_cast<int>(GetVersion() >> 24);
}

int SamplerLibrary::GetMinorVersion() const {
    return static_cast<int>(GetVersion() >> 16 & 0xFF);
}

bool SamplerLibrary::ResolveEntryPoints() {
    std::transform(std::begin(kNames), std::end(kNames), entries_.begin(),
                   [&](const char* name) { return library_.GetEntryPoint(name); });
    return std::find(entries_.begin(), entries_.end(), nullptr) == entries_.end();
}

bool SamplerLibrary::OpenInstance(void* window) {
    const auto init = Find<int32_t (*)(uint32_t*, void*)>(Entry::Init);
    // Without this check a second call would overwrite the number of the open instance, which
    // could then no longer be closed.
    if (isInstanceOpen_ || !init) return false;
    FloatingPointReset();
    isInstanceOpen_ = init(&instance_, window) == 1;
    return isInstanceOpen_;
}

void SamplerLibrary::CloseInstance() {
    // Succeeds needs both the flag and the instance number, so they are cleared afterwards. With
    // no instance open this calls nothing, which lets the destructor follow an earlier close.
    Succeeds(Entry::DeInit);
    isInstanceOpen_ = false;
    instance_ = 0;
}

bool SamplerLibrary::LoadSlot(int slot, int program) const {
    FloatingPointReset();
    return Succeeds(Entry::LoadSlot, slot, program);
}

bool SamplerLibrary::LoadSlotEx(int slot, int program, const String& text) const {
    FloatingPointReset();
    const OsText bytes{TextRef(text)};
    return Succeeds(Entry::LoadSlotEx, slot, program, bytes.Chars());
}

bool SamplerLibrary::PlayMidi(const SamplerSlotMessage& message) const {
    return Succeeds(Entry::PlayMidi, &message);
}

bool SamplerLibrary::PrepareRecord(const String& path) const {
    const OsText bytes{TextRef(path)};
    // The zero has its type spelled out because Succeeds derives the signature of the called
    // function from its arguments.
    return Succeeds(Entry::PrepareRecord, bytes.Chars(), int32_t{0});
}

SamplerLibInfo SamplerLibrary::GetInfo() const {
    constexpr int kUsualSlots = 8;
    SamplerLibInfo info{kUsualSlots, 0, 0, ""};
    // Before an instance is open, instance_ is 0 and is passed as such.
    if (const auto getInfo = Find<int32_t (*)(uint32_t, SamplerLibInfo*)>(Entry::GetLibInfo))
        getInfo(instance_, &info);
    return info;
}

String SamplerLibrary::GetLibraryName() const {
    return OsText::ToString(GetInfo().name);
}
