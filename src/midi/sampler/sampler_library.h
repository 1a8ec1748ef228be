/*
 * Declares a typed front for a module whose functions are known only by name. Most methods forward
 * to Succeeds, which picks the function by its Entry, puts the instance number in front of the
 * arguments and turns the result into a bool. The table of names, the enumeration and the resolved
 * pointers share one order and must change together.
 */
#pragma once

#include "core/system/dynamic_library.h"
#include "core/text/text.h"
#include "sampler/sampler_interface.h"

#include <array>
#include <cstdint>

class DiskFile;

// The sample player's module, and its one instance. What it lacks, or cannot do before an instance
// is open, answers false or 0.
class SamplerLibrary {
public:
    static constexpr int kSupportedVersion = 6;

    explicit SamplerLibrary(const DiskFile& file);
    ~SamplerLibrary();

    bool IsLoaded() const { return library_.IsLoaded(); }
    int GetMajorVersion() const;
    int GetMinorVersion() const;
    // False when some function is missing; the others can be used all the same.
    bool ResolveEntryPoints();

    bool OpenInstance(void* window);
    void CloseInstance();

    bool EraseSlot(int slot) const { return Succeeds(Entry::EraseSlot, slot); }
    bool LoadSlot(int slot, int program) const; // programs count from 1
    bool LoadSlotEx(int slot, int program, const String& text) const;
    // The bool is widened first; passed as it is, it would make Succeeds call a function that
    // takes a bool and not a 32-bit integer.
    bool MuteSlots(bool on) const { return Succeeds(Entry::MuteSlots, int32_t{on}); }
    bool PlayMidi(const SamplerSlotMessage& message) const;
    bool SelectSlot(int slot) const { return Succeeds(Entry::SelectSlot, slot); }
    bool SetSlotParam(int slot, int parameter, int value) const {
        return Succeeds(Entry::SetSlotParam, slot, parameter, value);
    }
    bool SetNotifyProc(SamplerNotifyProc proc, void* context) const {
        return Succeeds(Entry::SetNotifyProc, proc, context);
    }
    void SetPlaybackMode(bool isPlaying) const {
        Succeeds(Entry::SetPlaybackMode, int32_t{isPlaying});
    }
    bool PrepareRecord(const String& path) const;
    bool StartRecord() const { return Succeeds(Entry::StartRecord); }
    bool StopRecord() const { return Succeeds(Entry::StopRecord); }

    // Also without an instance.
    String GetLibraryName() const;
    // This and the latency ask the module anew each time, so a changed value is seen at once.
    // Without an answer the count is the default of GetInfo, 8.
    int GetSlotCount() const { return GetInfo().slotCount; }
    int GetLatency() const { return static_cast<int>(GetInfo().latency); } // ms

private:
    uint32_t GetVersion() const;

    // As the table of their names has them.
    enum class Entry {
        DeInit,
        EraseSlot,
        GetVersion,
        Init,
        LoadSlot,
        LoadSlotEx,
        MuteSlots,
        OpenSamplerWindow,
        OpenOptionsDialog,
        PlayMidi,
        PrepareRecord,
        SelectSlot,
        SetNotifyProc,
        GetSlotParam,
        SetSlotParam,
        StartRecord,
        StopRecord,
        GetLibInfo,
        SelectSampleCollection,
        SetPlaybackMode,
        MouseEvent,
        // Not a function but the size of both tables; it must stay last.
        Count,
    };
    static const char* const kNames[static_cast<size_t>(Entry::Count)];

    template <typename Function>
    Function Find(Entry entry) const {
        // Nothing checks the cast: the caller has to name the exact signature of the entry, and
        // gets null for one that was not resolved.
        return reinterpret_cast<Function>(entries_[static_cast<size_t>(entry)]);
    }
    template <typename... Arguments>
    bool Succeeds(Entry entry, Arguments... arguments) const {
        // The function type follows from the arguments as passed: two ints give a function of the
        // instance number and two ints. Only a result of 1 counts as success.
        const auto call = Find<int32_t (*)(uint32_t, Arguments...)>(entry);
        return isInstanceOpen_ && call && call(instance_, arguments...) == 1;
    }
    SamplerLibInfo GetInfo() const;

    // Declared before the pointers into it and destroyed after them.
    DynamicLibrary library_;
    std::array<void*, static_cast<size_t>(Entry::Count)> entries_{};
    bool isInstanceOpen_ = false;
    uint32_t instance_ = 0;
};
