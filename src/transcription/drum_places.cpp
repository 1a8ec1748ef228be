#include "transcription/drum_places.h"

#include "score/housestyle/stave_type.h"
#include "score/instruments/stave_channel.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

#include <algorithm>

std::unique_ptr<DrumPlaces> DrumPlaces::OfStave(const Stave& stave, const MIDIDeviceType* type) {
    const StaveType* const staveType = stave.GetInitialStaveType();
    const PitchMap* const sounds = staveType ? staveType->GetPitchMap() : nullptr;
    if (!sounds) return nullptr;
    std::unique_ptr<DrumPlaces> places(new DrumPlaces(*sounds));
    const StaveChannel& channel = stave.GetChannel();
    places->byKey_ =
        BuildPercussionInputMap(*sounds, type, channel.GetMIDIPatch(), channel.GetChannelNumber());
    return places;
}

PercussionNote DrumPlaces::Find(int pitch) const {
    if (const auto drum = byKey_.find(static_cast<uint8_t>(pitch / 2)); drum != byKey_.end())
        return drum->second;
    const PitchMap::WrittenNote written = sounds_.WritePitch(pitch);
    return {written.notehead, written.position};
}

bool DrumPlaces::IsLow(int pitch) const {
    constexpr int kMiddle = 8;
    return Find(pitch).second < kMiddle;
}

void DrumPlaces::Write(Note& note, const StaveState& state) const {
    const auto [notehead, place] = Find(note.Chrom2());
    const Note middle(PitchMap::kMiddleStep, NaturalPitch(PitchMap::kMiddleStep));
    const int height = place - sounds_.GetCentralPosIndex();
    const int step = FoldStep(middle.Diat() + height - state.GetNoteStavePosition(middle));
    note.SetPitch(step, NaturalPitch(step));
    note.SetNoteStyle(notehead);
}

void DrumPlaces::Read(Note& note, const StaveState& state) const {
    const PercussionNote written(note.NoteStyle(),
                                 sounds_.GetCentralPosIndex() + state.GetNoteStavePosition(note));
    const auto drum =
        std::ranges::find(byKey_, written, [](const auto& each) { return each.second; });
    if (drum != byKey_.end()) note.SetPitch(StepOfPitch(2 * drum->first), 2 * drum->first);
}
