// What a score needs of the sample player.

#include "midi/sampler/sampler_manager.h"
#include "playback/player/equipment_outputs.h"
#include "playback/player/stave_mix.h"
#include "playback/render/stave_sounds.h"
#include "sampler/slot_values.h"
#include "score/edit_context.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "sounds/midi_connections.h"
#include "sounds/midi_device_type.h"

#include "score/playback/drum_channel.h"

#include <algorithm>

namespace {

// A channel for which FindEquipment answers null counts as not played here.
bool IsOnSampler(const Music& music, const StaveChannel& channel) {
    const MIDIEquipment* const equipment = FindEquipment(music, channel);
    return equipment && equipment->kind == MIDIEquipment::Kind::Sampler;
}

// Other devices have drums on a channel of their own; here they are a sound like any other.
MIDIPatch GetClickSound(const Music& music, const StaveChannel& click) {
    const MIDIPatch& own = click.GetMIDIPatch();
    // The result is used below without a test for null, so a caller has to ask IsOnSampler about
    // the click first, as CollectSounds does.
    const MIDIEquipment* const equipment = FindEquipment(music, click);
    // The click keeps its own patch if that has a bank, if it is not on the drum channel or if the
    // output has no type. Otherwise it gets the first of the drum kits, or its own again when
    // there are none.
    if (own.HasBank() || click.GetChannelNumber() != kDrumChannel || !equipment->type) return own;
    const PatchGroup* const kits = FindGroup(equipment->type->GetGroups(), u"Drum Kits");
    return kits && !kits->patches.empty() ? *kits->patches.front() : own;
}

// 0 for ordinary staves.
std::vector<int> ListPriorities(const Music& music) {
    // Each stave has an entry, in the order of the score, even if it is heard elsewhere; the click
    // has none.
    std::vector<int> priorities;
    for (const auto& stave : music.Staves())
        priorities.push_back(static_cast<int>(stave->GetChannel().GetPriority()) -
                             static_cast<int>(SoundPriority::Normal));
    return priorities;
}

} // namespace

bool SamplerManager::Plays(const Music& music, int staveIndex) {
    return IsOnSampler(music, GetMixChannel(music, staveIndex));
}

int SamplerManager::FindSlotOfStave(const Music& music, int staveIndex) const {
    if (!Plays(music, staveIndex)) return SamplerSlotTable::kNoSlot;
    const StaveChannel& channel = GetMixChannel(music, staveIndex);
    // Only the patch set on the channel is looked up, not the further sounds that CollectSounds
    // may request for the same stave.
    return FindSlot({channel.GetChannelNumber(), staveIndex, channel.GetMIDIPatch()});
}

void SamplerManager::SelectStave(const Music& music, int staveIndex) const {
    const int slot = Plays(music, staveIndex) ? FindSlotOfStave(music, staveIndex) : -1;
    // A stave that is played elsewhere or has no slot leaves the selection as it is, and library_
    // is not touched.
    if (slot >= 0) library_->SelectSlot(slot);
}

String SamplerManager::GetSoundNameOfStave(const Music& music, int staveIndex) const {
    const int slot = FindSlotOfStave(music, staveIndex);
    // The lock is taken after the slot was looked up, so the table is asked under it whether the
    // slot has a sound.
    const std::lock_guard lock(mutex_);
    const MIDIEquipment* const sampler = FindSampler();
    const bool isLoaded = slots_ && slot >= 0 && !slots_->IsSlotFree(slot);
    if (!isLoaded || !sampler || !sampler->type) return String();
    const int channel = GetMixChannel(music, staveIndex).GetChannelNumber();
    // The name is that of the sound in the slot, not of the stave's own patch, so a stave that has
    // to share a slot shows what is really heard.
    const MIDINamedPatch* const sound =
        sampler->type->FindNamedPatch(slots_->SoundOf(slot), channel);
    return sound ? sound->name : String();
}

bool SamplerManager::IsUsedBy(const Music& music) {
    // Only staves count: a click that is heard through the player is not enough.
    return std::any_of(music.Staves().begin(), music.Staves().end(),
                       [&](const auto& stave) { return IsOnSampler(music, stave->GetChannel()); });
}

// The slots follow when sounds are loaded next.
void SamplerManager::OnScoreOpened(Music& music) {
    // The set comes first: TakeSetOf may change the type of the output, and UseSoundsOf then hands
    // the name of that type to the score.
    TakeSetOf(music);
    UseSoundsOf(music);
}

void SamplerManager::TakeSetOf(Music& music) {
    const MIDIConnectionList& connections = music.GetPlaybackData().connections;
    const auto found =
        std::find_if(connections.begin(), connections.end(), [](const auto& connection) {
            return connection->DeviceTypeName.StartsWith(u"GPO");
        });
    MIDIEquipment* const sampler = FindSampler();
    // The set stays as it is when no connection asks for one, or when the player is not an audible
    // output.
    if (found == connections.end() || !sampler || !sampler->isAudible) return;
    MIDIConnection& connection = **found;
    const MIDIDeviceType* const type = GetMIDIDeviceTypes().Find(connection.DeviceTypeName);
    if (!type || type == sampler->type) return;
    // This changes the output itself, not a copy for this score, and the connection is given its
    // model as the equipment name along with it.
    sampler->type = type;
    connection.EquipmentName = sampler->model;
}

void SamplerManager::UseSoundsOf(Music& music) {
    const MIDIEquipment* const sampler = FindSampler();
    if (sampler && sampler->type)
        music.GetPlaybackData().samplerSounds.UseLibrary(sampler->type->name);
}

std::vector<SoundRequest> SamplerManager::CollectSounds(const Music& music,
                                                        const PerformanceOrder& order,
                                                        const TracedBars& traces,
                                                        const std::vector<int>& staves) const {
    std::vector<SoundRequest> requests;
    const EquipmentOutputs outputs(music);
    std::optional<StaveSounds> sounds; // only scores that are played here need them
    for (int i = 0; i < music.GetNumStaves(); ++i) {
        const StaveChannel& channel = music.GetStaveAt(i).GetChannel();
        const bool isChosen =
            staves.empty() || std::find(staves.begin(), staves.end(), i) != staves.end();
        if (!isChosen || !IsOnSampler(music, channel)) continue;
        if (!sounds) sounds.emplace(music, outputs, order, traces, preferences_);
        // A stave can need several sounds; each becomes a request of its own with the same channel
        // and stave index.
        for (const MIDIPatch& sound : sounds->Find(i))
            requests.push_back({channel.GetChannelNumber(), i, sound});
    }
    // Last, so that it is the first to go without a slot.
    const StaveChannel& click = music.GetSystemStave().GetClick();
    // The list of staves does not hold the click back: it is requested whenever it is heard
    // through the player.
    if (IsOnSampler(music, click))
        requests.push_back({click.GetChannelNumber(), kClickStave, GetClickSound(music, click)});
    return requests;
}

void SamplerManager::PrepareSounds(const Music& music, const PerformanceOrder& order,
                                   const TracedBars& traces, const std::vector<int>& staves) {
    const std::vector<SoundRequest> requests = CollectSounds(music, order, traces, staves);
    // With nothing to play here, this leaves the slots and customSounds_ as they were.
    if (requests.empty()) return;
    {
        // The block gives the lock back before the calls below, because ApplyStaveMix takes the
        // same mutex and one thread must not lock a std::mutex twice.
        const std::lock_guard lock(mutex_);
        customSounds_.clear();
        const SamplerCustomSounds& custom = music.GetPlaybackData().samplerSounds;
        for (const SamplerCustomSound& sound : custom.Sounds())
            customSounds_[sound.SoundNum] = custom.GetChangedParams(sound.SoundNum);
    }
    LoadSounds(requests, ListPriorities(music));
    // The mix is sent to slots, so the sounds must have been given theirs before.
    ApplyStaveMix(music);
}

// Staves that share a slot are heard as the first of them.
void SamplerManager::ApplyStaveMix(const Music& music) {
    constexpr int kHighest = 127;
    constexpr int kPercent = 100;
    const PlayingOptions& options = music.GetPlaybackData().options;
    const std::lock_guard lock(mutex_);
    std::vector<bool> isDone(isPedalDown_.size());
    for (const auto& [sound, slot] : assignments_) {
        // Passes over sounds without a slot, slots that an earlier stave has set, and stave
        // indices beyond the end of this score.
        if (slot < 0 || isDone[slot] || sound.staveIndex >= music.GetNumStaves()) continue;
        isDone[slot] = true;
        const StaveChannel& channel = GetMixChannel(music, sound.staveIndex);
        // Maps -100 to 100 onto 0 to 127 in whole numbers: -100 gives 0, the centre 100 * 127 /
        // 200 = 63, and 100 gives 127.
        const int pan = (channel.GetPan() + kPercent) * kHighest / (2 * kPercent);
        // The distance is a percentage of the score's average reverb: 50 with an average of 40
        // gives 20. It may exceed 100, so the result needs the clamp below.
        const int reverb = channel.GetDistance() * options.GetAverageReverb() / kPercent;
        const auto control = [&](int controller, int value) {
            SendToSlot(PackMessage(kControlChange, controller, std::clamp(value, 0, kHighest)),
                       slot);
        };
        control(kVolumeController, channel.GetVolume());
        control(kPanController, pan);
        control(reverbController_, reverb);
    }
}

bool SamplerManager::StoreSlotChange(Music& music, int slot, int parameter, int value) {
    constexpr int kPercent = 100, kFarthest = 255;
    const std::lock_guard lock(mutex_);
    if (!slots_ || slot < 0 || slot >= slots_->GetSlotCount() || slots_->IsSlotFree(slot))
        return false;
    PlaybackData& playback = music.GetPlaybackData();
    // Such a parameter belongs to the sound, not to a stave. It is kept by program alone, and the
    // copy in customSounds_ is renewed with it, so that both agree.
    if (const std::optional<size_t> custom = FindCustomParameter(parameter)) {
        const uint32_t program = slots_->SoundOf(slot).program;
        playback.samplerSounds.SetParam(program, *custom, value);
        customSounds_[program] = playback.samplerSounds.GetChangedParams(program);
        return true;
    }
    const int reverb = playback.options.GetAverageReverb();
    const auto store = [&](StaveChannel& channel) {
        const EditContext own; // there are no steps to undo between the places of a knob
        if (parameter == kSlotVolume) channel.SetVolume(FromSlotVolume(value), own);
        // The reverse of the pan in ApplyStaveMix: 0 gives -100, half of kFullSlotValue the
        // centre, and the full value 100.
        if (parameter == kSlotPan)
            channel.SetPan(value * 2 * kPercent / kFullSlotValue - kPercent, own);
        // Turns the level back into a distance: 20 with an average reverb of 40 gives 20 * 100 /
        // 40 = 50. A small average makes this large, so it ends at kFarthest.
        if (parameter == kSlotReverb)
            channel.SetDistance(
                std::min(FromSlotReverb(value, reverbPercent_) * kPercent / reverb, kFarthest),
                own);
    };
    // The test for reverb > 0 also guards the division in store, which is not called for this
    // parameter otherwise.
    const bool isOfStaves = parameter == kSlotVolume || parameter == kSlotPan ||
                            (parameter == kSlotReverb && options_.usesReverb && reverb > 0);
    bool isHeard = false;
    for (const Assignment& each : assignments_) {
        if (each.slot != slot || each.sound.staveIndex >= music.GetNumStaves()) continue;
        isHeard = true;
        // Unlike ApplyStaveMix, which heeds the first stave of a slot, this writes to all that
        // share it, so they keep the same value.
        if (isOfStaves) store(GetMixChannel(music, each.sound.staveIndex));
    }
    return isHeard && isOfStaves;
}
