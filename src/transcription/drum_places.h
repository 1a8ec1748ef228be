#pragma once

#include "score/notes/note.h"
#include "sounds/percussion_maps.h"

#include <map>
#include <memory>

class MIDIDeviceType;
class PitchMap;
class Stave;
class StaveState;

// Where the drums of a percussion stave are written: by the keys of the sound that the stave plays,
// else by the places that pitches have there.
class DrumPlaces {
public:
    // Null for a stave that has no drums at its start. Without a device the keys that the stave
    // itself names count.
    static std::unique_ptr<DrumPlaces> OfStave(const Stave& stave, const MIDIDeviceType* type);

    // The place of a pitch in quarter tones, from the bottom up, and its notehead.
    PercussionNote Find(int pitch) const;
    // Drums below the middle of the stave belong to the feet.
    bool IsLow(int pitch) const;
    // As it is written where that is in force, and back.
    void Write(Note& note, const StaveState& state) const;
    void Read(Note& note, const StaveState& state) const;

private:
    explicit DrumPlaces(const PitchMap& sounds) : sounds_(sounds) {}

    const PitchMap& sounds_;
    std::map<uint8_t, PercussionNote> byKey_;
};
