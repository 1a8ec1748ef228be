/*
 * Keeps what the sounding of one stave depends on while playing moves along: volume and length by
 * voice, the sound and stave type in force, and the notes still held. Reset puts these back to the
 * start of the stave, while GetExpression and SetExpression carry the expressive part away and
 * back. MapNotePitch turns a note on a percussion stave into a key through a map that it keeps in
 * drumKeys_, and FindOtherSound tells it which patch and channel to build that map for. Grace
 * notes are gathered into lists by voice, each with the longest time it may take.
 */
#include "playback/states/stave_play_state.h"

#include "playback/render/midi_renderer.h"
#include "score/bars/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "sounds/midi_connections.h"
#include "sounds/midi_device_type.h"
#include "sounds/percussion_maps.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <cstdlib>

namespace {

constexpr float kLoudest = 100;

bool IsSwell(const PlayEffect& effect) {
    return effect.SortKey() == EffectOrder::Hairpin;
}

// The last one before the position, in these voices.
const NoteRest* FindChordBefore(const Bar& bar, int position, uint8_t voices) {
    // The walk stops at the first item that does not lie before the position, so it counts on
    // items in order of position. Rests and grace notes are passed over, and null means that no
    // chord was found.
    const NoteRest* last = nullptr;
    for (const Item* item : bar.Items()) {
        if (item->Position() >= position) break;
        const auto* noteRest = As<NoteRest>(item);
        if (!noteRest || !item->SharesVoice(voices)) continue;
        if (noteRest->HasNotes() && !noteRest->IsGraceNote()) last = noteRest;
    }
    return last;
}

// Half of the note before is left to it, however many come and however wide they are drawn.
int FindLongestTime(const NoteRest& graceNote, const Bar& bar, const Bar* before) {
    // With a chord at 64 and the grace note at 192, the limit is (192 - 64) / 2 = 64 ticks.
    const int end = graceNote.Position();
    if (const NoteRest* const chord = FindChordBefore(bar, end, graceNote.Voices()))
        return (end - chord->Position()) / 2;
    // Positions start again in each bar, so the length of the bar before is added: with 1024
    // ticks, a chord at 768 and a grace note at 0, the limit is (0 + 1024 - 768) / 2 = 128.
    const NoteRest* const chord =
        before ? FindChordBefore(*before, kBarEnd, graceNote.Voices()) : nullptr;
    // Without a chord to take time from there is no limit, and callers must reckon with INT_MAX
    // before they add to it.
    return chord ? (end + before->GetLength() - chord->Position()) / 2 : INT_MAX;
}

} // namespace

StavePlayState::StavePlayState(const Stave& stave) : PlayState(stave.GetMusic()), stave_(stave) {
    // A virtual call in a constructor reaches the version of this class, so a derived class would
    // have to reset its own part itself.
    Reset();
}

void StavePlayState::Reset() {
    PlayState::Reset();
    // Fields not named here take their defaults: length goes back to 100 percent and the last top
    // pitch to 0.
    voices_.fill({.volume = GetMusic().GetPlaybackData().options.GetDefaultVoiceVolume()});
    ownSound_ = sound_ = stave_.GetChannel().GetMIDIPatch();
    staveType_ = stave_.GetStaveTypeAt(1, kBarStart, PartSelection());
    ClearGraceNotes();
    heldNotes_.clear();
    controllers_.clear();
    libraryChanges_ = nullptr;
    keySwitch_ = -1;
}

void StavePlayState::SetVolume(int voice, float volume) {
    // 115 is kept as 100 and -5 as 0. The voice is not checked and must lie from 0 to 3.
    voices_[voice].volume = std::clamp(volume, 0.0F, kLoudest);
}

StavePlayState::Expression StavePlayState::GetExpression() {
    Expression expression{.volumes = {},
                          .lengthPercents = {},
                          .sound = sound_,
                          .staveType = staveType_,
                          .swells = GetActiveEffects()};
    expression.swells.RemoveIf([](const auto& effect) { return !IsSwell(*effect); });
    for (int voice = 0; voice < kVoiceCount; ++voice) {
        expression.volumes[voice] = voices_[voice].volume;
        expression.lengthPercents[voice] = voices_[voice].lengthPercent;
    }
    return expression;
}

void StavePlayState::SetExpression(const Expression& expression) {
    for (int voice = 0; voice < kVoiceCount; ++voice) {
        voices_[voice].volume = expression.volumes[voice];
        voices_[voice].lengthPercent = expression.lengthPercents[voice];
    }
    sound_ = expression.sound;
    staveType_ = expression.staveType;
    // Hairpins active here go first, or they would swell together with those brought back. Other
    // effects stay. Clones go in, so the expression keeps its own and can be set again.
    GetActiveEffects().RemoveIf([](const auto& effect) { return IsSwell(*effect); });
    for (const auto& swell : expression.swells)
        GetActiveEffects().Insert(swell->Clone());
}

OtherSound StavePlayState::FindOtherSound(const StaveOutputs& outputs) const {
    const auto hasDrums = [](const StaveType* type) { return type && type->GetPitchMap(); };
    const bool beganWithDrums = hasDrums(stave_.GetInitialStaveType());
    // Only a change between drums and pitches calls for another sound. A stave type that is null
    // counts as one without drums.
    if (hasDrums(staveType_) == beganWithDrums) return {};
    const StaveChannel& channel = stave_.GetChannel();
    const MIDIDeviceType* const device = outputs.GetDeviceType(channel);
    const auto drums = device ? device->ChooseBestPatch(u"Drum Set", {}) : std::nullopt;
    if (!drums) return {};
    if (!beganWithDrums) return {drums->patch, drums->channel};

    // Unless its sound can play pitches as it is.
    if (channel.GetChannelNumber() != drums->channel) return {};
    // The device is not null here, since drums has a value only when there is one.
    const auto mallets =
        device->ChooseBestPatch(u"Marimba", CountChannelsBeside(stave_.GetMusic(), channel));
    if (!mallets) return {};
    // A sound selected since the beginning is kept and just moves to the other channel; the
    // stave's own gives way to the mallets.
    return {sound_ == ownSound_ ? mallets->patch : sound_, mallets->channel};
}

uint8_t StavePlayState::MapNotePitch(const Note& note, const StaveOutputs& outputs) {
    const PitchMap* const drums = staveType_ ? staveType_->GetPitchMap() : nullptr;
    if (!drums) return note.Chrom2();

    // Building the map for each note would be wasteful, so it is kept until the stave type or the
    // sound differs from those it was built for.
    if (drumKeys_.type != staveType_ || !(drumKeys_.sound == sound_)) {
        const StaveChannel& channel = stave_.GetChannel();
        const OtherSound other = FindOtherSound(outputs);
        drumKeys_ = {
            staveType_, sound_,
            BuildPercussionPlayMap(*drums, outputs.GetDeviceType(channel),
                                   other.IsUsed() ? other.patch : sound_,
                                   other.IsUsed() ? other.channel : channel.GetChannelNumber())};
    }
    const int height = stave_.GetPartStateAtBar(PartSelection(), GetBarNumber(), GetPosition())
                           .GetNoteStavePosition(note);
    const int place = drums->GetCentralPosIndex() + height;
    // A head without a sound of its own means the drum at its height, with the plainest one; a
    // height without a drum means the nearest.
    const auto distance = [&](const auto& drum) {
        // Pairs compare by distance first and then by head, where false comes before true. For
        // place 5, a drum at 5 with another head (0, true) beats one at 6 with the right head (1,
        // false). Among equals the first in the map wins, which has the lowest head.
        const auto [head, drumPlace] = drum.first;
        return std::pair(std::abs(drumPlace - place), head != note.NoteStyle());
    };
    const auto drum = std::ranges::min_element(drumKeys_.keys, {}, distance);
    // The map holds semitones and the caller wants quarter tones, so key 38 becomes 76. An empty
    // map leaves the note its own pitch.
    return drum == drumKeys_.keys.end() ? note.Chrom2() : static_cast<uint8_t>(2 * drum->second);
}

void StavePlayState::ClearGraceNotes() {
    for (auto& notes : graceNotes_)
        notes.clear();
}

void StavePlayState::GatherGraceNotes(const Bar& bar, const Bar* before, int16_t from, int16_t to,
                                      int offset) {
    // The start of the range counts and its end does not. The offset moves just the stored
    // position: with 1024, a grace note at 0 of the next bar stands at 1024.
    for (const Item* item : bar.Items()) {
        if (item->Position() >= to) break;
        const auto* noteRest = As<NoteRest>(item);
        if (!noteRest || item->Position() < from || !noteRest->IsGraceNote()) continue;
        graceNotes_[FirstVoice(item->Voices())].push_back(
            {item->Position() + offset, item->GetDx(PartSelection()),
             FindLongestTime(*noteRest, bar, before)});
    }
}

void StavePlayState::EndHeldNotes(MIDIRenderer& renderer, int32_t before) {
    std::erase_if(heldNotes_, [&](const HeldNote& held) {
        // A note that ends exactly at the given time stays, as another can still take it over.
        if (held.end >= before) return false;
        renderer.AddNoteOff(held.pitch, held.end - renderer.GetBarStartTick(), held.sound);
        return true;
    });
}

void StavePlayState::ResumeEffects(MIDIRenderer& renderer) {
    for (const auto& effect : GetActiveEffects())
        effect->ResumeOnStave(*this, renderer);
}

int FirstVoice(uint8_t voices) {
    // The lowest bit set is the voice: 0b0110 gives 1. Without this test, countr_zero would give 8
    // for no voice at all, beyond the end of the arrays by voice.
    return voices & kAllVoices ? std::countr_zero(voices) : 0;
}
