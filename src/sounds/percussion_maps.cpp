/*
 * Builds lookup tables between the noteheads of a percussion stave and the keys of a device. Each
 * table first finds the device's sound for the channel, then lets GetKey settle the key of a drum.
 * The play and input maps run over the same pairs in opposite directions, while the thru map
 * starts from the pitch at which a drum is written.
 */
#include "sounds/percussion_maps.h"

#include "score/housestyle/pitch_map.h"
#include "sounds/midi_device_type.h"

namespace {

// A hard-wired pitch wins and needs no patch: 76 gives key 38. Otherwise the patch is asked for
// the drum by name, and without a patch there is no key.
std::optional<uint8_t> GetKey(const DrumKitSound& sound, const MIDINamedPatch* patch) {
    if (sound.UseHardWiredPitch)
        return static_cast<uint8_t>(sound.HardWiredPitch / 2); // it counts quarter tones
    return patch ? patch->GetDrumKey(sound.Sound) : std::nullopt;
}

// Calls `each` with every notehead and the key that sounds.
template <typename Each>
void ForEachKey(const PitchMap& sounds, const MIDINamedPatch* patch, Each each) {
    // The order matters: both callers use emplace, which keeps the first entry, so lower places
    // and earlier sounds win.
    for (int place = 0; place < sounds.Count(); ++place)
        for (const DrumKitSound& sound : sounds.At(place))
            if (const std::optional<uint8_t> key = GetKey(sound, patch))
                each(PercussionNote(sound.NoteHead, place), *key);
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
    // Without a kit the map stays empty, even for hard-wired sounds.
    if (kit)
        ForEachKey(sounds, kit, [&](PercussionNote note, uint8_t key) { keys.emplace(note, key); });
    return keys;
}

std::map<uint8_t, PercussionNote> BuildPercussionInputMap(const PitchMap& sounds,
                                                          const MIDIDeviceType* type,
                                                          const MIDIPatch& patch, int channel) {
    std::map<uint8_t, PercussionNote> notes;
    // Here a null kit is passed on, so hard-wired sounds still get their entries.
    ForEachKey(sounds, FindKit(type, patch, channel),
               [&](PercussionNote note, uint8_t key) { notes.emplace(key, note); });
    return notes;
}

std::array<uint8_t, 128> BuildPercussionThruMap(const PitchMap& sounds, const MIDIDeviceType* type,
                                                const MIDIPatch& patch, int channel) {
    constexpr int kQuarterTones = 2;
    const MIDINamedPatch* const kit = FindKit(type, patch, channel);
    std::array<uint8_t, 128> keys;
    for (size_t key = 0; key < keys.size(); ++key) {
        // Key 38 looks for a drum written at quarter tone 76. A drum without a key gives the same
        // result as no drum.
        const DrumKitSound* const sound =
            sounds.FindSound(static_cast<int>(key) * kQuarterTones).sound;
        keys[key] = sound ? GetKey(*sound, kit).value_or(kNoDrum) : kNoDrum;
    }
    return keys;
}
