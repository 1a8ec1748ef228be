#include "sounds/percussion_maps.h"

#include "score/housestyle/pitch_map.h"
#include "sounds/midi_device_type.h"

namespace {

std::optional<uint8_t> GetKey(const DrumKitSound& sound, const MIDINamedPatch* patch) {
    if (sound.UseHardWiredPitch)
        return static_cast<uint8_t>(sound.HardWiredPitch / 2); // it counts quarter tones
    return patch ? patch->GetDrumKey(sound.Sound) : std::nullopt;
}

// Calls `each` with every notehead and the key that sounds.
template <typename Each>
void ForEachKey(const PitchMap& sounds, const MIDINamedPatch* patch, Each each) {
    for (int place = 0; place < sounds.Count(); ++place)
        for (const DrumKitSound& sound : sounds.At(place))
            if (const std::optional<uint8_t> key = GetKey(sound, patch))
                each(PercussionNote(sound.NoteHead, place), *key);
}

int GetNaturalKey(int diatonicPitch) {
    constexpr int kSteps = 7, kSemitones = 12;
    constexpr int kNaturals[kSteps] = {0, 2, 4, 5, 7, 9, 11};
    return diatonicPitch / kSteps * kSemitones + kNaturals[diatonicPitch % kSteps];
}

const MIDINamedPatch* FindKit(const MIDIDeviceType* type, const MIDIPatch& patch, int channel) {
    return type ? type->FindNamedPatchOrDefault(patch, channel) : nullptr;
}

} // namespace

std::map<PercussionNote, uint8_t> BuildPercussionPlayMap(const PitchMap& sounds,
                                                         const MIDIDeviceType* type,
                                                         const MIDIPatch& patch, int channel) {
    std::map<PercussionNote, uint8_t> keys;
    const MIDINamedPatch* const kit = FindKit(type, patch, channel);
    if (kit)
        ForEachKey(sounds, kit, [&](PercussionNote note, uint8_t key) { keys.emplace(note, key); });
    return keys;
}

std::map<uint8_t, PercussionNote> BuildPercussionInputMap(const PitchMap& sounds,
                                                          const MIDIDeviceType* type,
                                                          const MIDIPatch& patch, int channel) {
    std::map<uint8_t, PercussionNote> notes;
    ForEachKey(sounds, FindKit(type, patch, channel),
               [&](PercussionNote note, uint8_t key) { notes.emplace(key, note); });
    return notes;
}

std::array<uint8_t, 128> BuildPercussionThruMap(const PitchMap& sounds, const MIDIDeviceType* type,
                                                const MIDIPatch& patch, int channel) {
    constexpr int kMiddleLine = 41; // the B above middle C, counted in steps
    std::array<uint8_t, 128> keys;
    keys.fill(kNoDrum);
    const MIDINamedPatch* const kit = FindKit(type, patch, channel);
    for (int place = 0; place < sounds.Count(); ++place) {
        const int pitch = kMiddleLine + place - sounds.GetCentralPosIndex();
        if (pitch < 0) continue;
        const int natural = GetNaturalKey(pitch);
        const bool hasBlackKey = GetNaturalKey(pitch + 1) > natural + 1;
        const PitchMap::SoundList& choices = sounds.At(place);
        for (size_t i = 0; i < choices.size(); ++i) {
            const size_t key = natural + (i == 1 && hasBlackKey);
            if (key < keys.size() && keys[key] == kNoDrum)
                keys[key] = GetKey(choices[i], kit).value_or(kNoDrum);
        }
    }
    return keys;
}
