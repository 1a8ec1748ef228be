/*
 * Wraps the C functions of a sample player's module and the one instance that is opened in it. The
 * entry points are looked up by name into a table, and the calls go through that table, so
 * ResolveEntryPoints has to run before OpenInstance can find its function. The version is the
 * exception: it is looked up directly and can be read beforehand to decide whether the module
 * fits.
 */
#include "midi/sampler/kontakt_library.h"

#include "core/disk_file.h"
#include "core/floating_point.h"
#include "core/os_text.h"

#include <algorithm>

// The order is part of the code: an Entry value is the index into this table, and entries_ is
// filled in the same order. A name out of place would call another function with the wrong
// arguments.
const char* const KontaktLibrary::kNames[] = {
    "NIKontaktLibDeInit",
    "NIKontaktLibEraseSlot",
    "NIKontaktLibGetVersion",
    "NIKontaktLibInit",
    "NIKontaktLibLoadSlot",
    "NIKontaktLibLoadSlotEx",
    "NIKontaktLibMuteSlots",
    "NIKontaktLibOpenKontaktWindow",
    "NIKontaktLibOpenOptionsDialog",
    "NIKontaktLibPlayMidi",
    "NIKontaktLibPrepareRecord",
    "NIKontaktLibSelectSlot",
    "NIKontaktLibSetNotifyProc",
    "NIKontaktLibGetSlotParam",
    "NIKontaktLibSetSlotParam",
    "NIKontaktLibStartRecord",
    "NIKontaktLibStopRecord",
    "NIKontaktLibGetLibInfo",
    "NIKontaktLibSelectSampleCollection",
    "NIKontaktLibSetPlaybackMode",
    "NIKontaktLibMouseEvent",
};

KontaktLibrary::KontaktLibrary(const DiskFile& file) : library_(file) {}

KontaktLibrary::~KontaktLibrary() {
    CloseInstance();
}

// The major version in the highest byte, the minor one in the next.
uint32_t KontaktLibrary::GetVersion() const {
    const char* const name = kNames[static_cast<size_t>(Entry::GetVersion)];
    const auto getVersion = reinterpret_cast<uint32_t (*)()>(library_.GetEntryPoint(name));
    // A module without this function counts as version 0.
    return getVersion ? getVersion() : 0;
}

int KontaktLibrary::GetMajorVersion() const {
    // A version of 0x06020000 gives major 6 here and minor 2 below.
    return static_cast<int>(GetVersion() >> 24);
}

int KontaktLibrary::GetMinorVersion() const {
    return static_cast<int>(GetVersion() >> 16 & 0xFF);
}

bool KontaktLibrary::ResolveEntryPoints() {
    std::transform(std::begin(kNames), std::end(kNames), entries_.begin(),
                   [&](const char* name) { return library_.GetEntryPoint(name); });
    // The search comes after the whole table is filled, so one missing name does not keep the
    // others from being found.
    return std::find(entries_.begin(), entries_.end(), nullptr) == entries_.end();
}

bool KontaktLibrary::OpenInstance(void* window) {
    const auto init = Find<int32_t (*)(uint32_t*, void*)>(Entry::Init);
    // An instance that is already open also gives false, and stays as it is.
    if (isInstanceOpen_ || !init) return false;
    FloatingPointReset();
    isInstanceOpen_ = init(&instance_, window) == 1;
    return isInstanceOpen_;
}

void KontaktLibrary::CloseInstance() {
    // DeInit goes first, while the flag and the instance number still hold.
    Succeeds(Entry::DeInit);
    isInstanceOpen_ = false;
    instance_ = 0;
}

bool KontaktLibrary::LoadSlot(int slot, int program) const {
    FloatingPointReset();
    return Succeeds(Entry::LoadSlot, slot, program);
}

bool KontaktLibrary::LoadSlotEx(int slot, int program, const String& text) const {
    FloatingPointReset();
    // The converted text is a named local so that it lasts until the call has returned.
    const OsText bytes{TextRef(text)};
    return Succeeds(Entry::LoadSlotEx, slot, program, bytes.Chars());
}

bool KontaktLibrary::PlayMidi(const KontaktSlotMessage& message) const {
    return Succeeds(Entry::PlayMidi, &message);
}

bool KontaktLibrary::PrepareRecord(const String& path) const {
    const OsText bytes{TextRef(path)};
    return Succeeds(Entry::PrepareRecord, bytes.Chars(), int32_t{0});
}

KontaktLibInfo KontaktLibrary::GetInfo() const {
    constexpr int kUsualSlots = 8;
    // These values stand when the function is missing or fills in nothing: eight slots, no
    // latency, an empty name.
    KontaktLibInfo info{kUsualSlots, 0, 0, ""};
    if (const auto getInfo = Find<int32_t (*)(uint32_t, KontaktLibInfo*)>(Entry::GetLibInfo))
        getInfo(instance_, &info);
    return info;
}

String KontaktLibrary::GetLibraryName() const {
    return OsText::ToString(GetInfo().name);
}
