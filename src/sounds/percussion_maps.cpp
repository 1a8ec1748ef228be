#include "sounds/percussion_maps.h"

#include "score/housestyle/pitch_map.h"
#include "sounds/midi_device_type.h"

namespace {

// Calls `each` with every notehead and the key that sounds.
template <typename Each>
void ForEachKey(const PitchMap& sounds, const MIDINamedPatch* patch, Each each) {
    for (int place = 0; place < sounds.Count(); ++place)
        for (const DrumKitSound& sound : sounds.At(place)) {
            std::optional<uint8_t> key;
            if (sound.UseHardWiredPitch)
                key = static_cast<uint8_t>(sound.HardWiredPitch / 2); // it counts quarter tones
            else if (patch)
                key = patch->GetDrumKey(sound.Sound);
            if (key) each(PercussionNote(sound.NoteHead, place), *key);
        }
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
