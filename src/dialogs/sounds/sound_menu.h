#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <vector>

class DefaultInstrument;
class MIDIDeviceType;
struct MIDINamedPatch;
class StaveChannel;

// How the sounds of a device are listed; the preferences hold the number.
enum class SoundListMode : int32_t { ByGroup, ByBank, ByProgram, ByInstrument };
struct SoundListing {
    SoundListMode mode = SoundListMode::ByGroup;
    bool countsProgramsFrom0 = true;
};

struct SoundMenuItem {
    String text;
    const MIDINamedPatch* sound = nullptr;         // null: the one that suits the instrument best
    const DefaultInstrument* instrument = nullptr; // null: the sound says it all
    bool isInUse = false;
};

struct SoundMenuGroup {
    String name; // empty: its items need no sub-menu
    std::vector<SoundMenuItem> items;

    bool HasSoundInUse() const;
};

// The one that a stave plays with; null when it isn't the device's.
const MIDINamedPatch* FindSoundOf(const MIDIDeviceType& type, const StaveChannel& stave);

// What a menu of a device's sounds offers. The sound of a stave is marked.
std::vector<SoundMenuGroup> ListSounds(const MIDIDeviceType& type, const SoundListing& listing,
                                       const StaveChannel* stave);
