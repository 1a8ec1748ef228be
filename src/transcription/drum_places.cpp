/*
 * Finds the place and notehead for a played pitch on a percussion stave. Of builds a map from keys
 * to places, Learn adds a key to it and to the stave type in the house style, and Find reads it or
 * falls back on the written pitch. IsLow and Write build on Find. Stave and type are held by
 * reference and must outlive the object.
 */
#include "transcription/drum_places.h"

#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_edits.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "sounds/drum_notes.h"
#include "sounds/midi_device_type.h"

#include <algorithm>

std::unique_ptr<DrumPlaces> DrumPlaces::Of(const Stave& stave, const StaveType* type,
                                           const MIDIDeviceType* device, Keys keys) {
    // GetSounds dereferences the pitch map without a test and relies on this one.
    if (!type || !type->GetPitchMap()) return nullptr;
    std::unique_ptr<DrumPlaces> places(new DrumPlaces(stave, *type, keys));
    const StaveChannel& channel = stave.GetChannel();
    const MIDIPatch& patch = channel.GetMIDIPatch();
    if (device) places->kit_ = device->FindNamedPatchOrDefault(patch, channel.GetChannelNumber());
    places->byKey_ =
        BuildPercussionInputMap(*type->GetPitchMap(), device, patch, channel.GetChannelNumber());
    return places;
}

const PitchMap& DrumPlaces::GetSounds() const {
    return *type_.GetPitchMap();
}

void DrumPlaces::Learn(int pitch, const EditContext& edit) {
    constexpr uint16_t kNoteheads[] = {0, 1, 2, 4, 5};
    // Two quarter tones make a key, so pitches 120 and 121 are both key 60.
    const auto key = static_cast<uint8_t>(pitch / 2);
    if (keys_ == Keys::ArePlaces || byKey_.contains(key)) return;
    // A copy to work on; the style gets it through ChangeStyle below.
    PitchMap sounds = GetSounds();
    // Each notehead is tried at every place before the next one, so notehead 1 is only used when 0
    // is taken everywhere. When all are taken, nothing is learnt.
    for (const uint16_t notehead : kNoteheads)
        for (int place = 0; place < sounds.Count(); ++place) {
            PitchMap::SoundList& here = sounds.At(place);
            if (std::ranges::count(here, notehead, &DrumKitSound::NoteHead)) continue;
            const String name = FindDrumName(GetDefaultDrumNotes(), key);
            // The name is used only if the kit has this very key under it. Otherwise, or without a
            // kit, the sound is tied to the played pitch.
            const bool isNamed = kit_ && name.IsNotEmpty() && kit_->GetDrumKey(name) == key;
            DrumKitSound& drum = here.emplace_back();
            drum.NoteHead = notehead;
            drum.Sound = isNamed ? name : String();
            drum.UseHardWiredPitch = !isNamed;
            drum.HardWiredPitch = static_cast<uint8_t>(pitch);
            drum.MIDIInputPitch = static_cast<uint8_t>(NaturalPitch(sounds.PositionToPitch(place)));
            // Find knows the key from now on, and a second Learn of it returns early.
            byKey_.emplace(key, PercussionNote(notehead, place));

            StyleTable<StaveType>& types = stave_.GetMusic().GetHouseStyle().StaveTypes();
            StaveType changed = type_;
            changed.SetPitchMap(sounds);
            if (StaveType* const type = types.Find(type_.GetId()))
                ChangeStyle(types, *type, changed, edit);
            return;
        }
}

PercussionNote DrumPlaces::Find(int pitch) const {
    const auto drum = byKey_.find(static_cast<uint8_t>(pitch / 2));
    // A key that isn't in the map is treated as a written pitch, so there is an answer in either
    // mode.
    if (keys_ == Keys::AreSounds && drum != byKey_.end()) return drum->second;
    const PitchMap::WrittenNote written = GetSounds().WritePitch(pitch);
    return {written.notehead, written.position};
}

bool DrumPlaces::IsLow(int pitch) const {
    constexpr int kMiddle = 8;
    // Place 7 is low, place 8 is not.
    return Find(pitch).second < kMiddle;
}

void DrumPlaces::Write(Note& note, const StaveState& state) const {
    // Has to come before SetPitch, which replaces the played pitch that the search needs.
    const auto [notehead, place] = Find(note.Chrom2());
    const Note middle(PitchMap::kMiddleStep, NaturalPitch(PitchMap::kMiddleStep));
    const int height = place - GetSounds().GetCentralPosIndex();
    // Subtracting where the middle note stands under this state makes up for the clef. With the
    // centre at 8, place 10 is 2 up; if the middle note stands at 3, the step is one below it.
    const int step = FoldStep(middle.Diat() + height - state.GetNoteStavePosition(middle));
    note.SetPitch(step, NaturalPitch(step));
    note.SetNoteStyle(notehead);
}
