#pragma once

#include "score/notes/note.h"
#include "sounds/percussion_maps.h"

#include <map>
#include <memory>

class EditContext;
class MIDIDeviceType;
class PitchMap;
class Stave;
class StaveState;
class StaveType;
struct MIDINamedPatch;

// Where the drums of a percussion stave are written.
class DrumPlaces {
public:
    enum class Keys {
        AreSounds, // a key means the drum that it plays
        ArePlaces, // a key means what is written where its pitch stands
    };
    // Null when the stave's type, as it is in force, has no drums. Without a device the keys that
    // the type itself names count.
    static std::unique_ptr<DrumPlaces> Of(const Stave& stave, const StaveType* type,
                                          const MIDIDeviceType* device, Keys keys);

    bool AreOf(const StaveType* type) const { return type == &type_; }

    // Finds a place for a sound that the stave doesn't have, with a notehead that is free there.
    void Learn(int pitch, const EditContext& edit);

    // The place of a pitch in quarter tones, from the bottom up, and its notehead.
    PercussionNote Find(int pitch) const;
    // Drums below the middle of the stave belong to the feet.
    bool IsLow(int pitch) const;
    // As it is written where that is in force.
    void Write(Note& note, const StaveState& state) const;

private:
    DrumPlaces(const Stave& stave, const StaveType& type, Keys keys)
        : stave_(stave), type_(type), keys_(keys) {}

    const PitchMap& GetSounds() const;

    const Stave& stave_;
    const StaveType& type_;
    Keys keys_;
    const MIDINamedPatch* kit_ = nullptr; // of the device
    std::map<uint8_t, PercussionNote> byKey_;
};
