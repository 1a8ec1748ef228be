/*
 * Runs the sample player: it loads the module, opens its instance when first needed, puts the
 * sounds of a score into slots and routes messages to them. Load only registers a function that
 * opens the device; EnsureStarted then creates slots_, whose presence marks the player as started.
 * LoadSounds fills assignments_, which says which sound request plays in which slot, and the
 * sending methods search it for each message. The mutex guards the slots, assignments, pedals and
 * held keys, and methods that take it must not be called with it held.
 */
#include "midi/sampler/sampler_manager.h"

#include "core/tree/tree_node.h"
#include "midi/sampler/sampler_midi_out_device.h"
#include "midi/sampler/sampler_sound_allocation.h"
#include "midi/system/midi_sys.h"
#include "midi/system/win_midi_sys.h"
#include "sampler/slot_values.h"
#include "sounds/midi_device_type.h"
#include "sounds/midi_equipment.h"

#include <algorithm>

namespace {

// Scores number the parameters that users change in their own way. The reverb is the mixer's.
constexpr int kCustomParameters[] = {13, 14, 15, kSlotReverb, 17, 18, 19, 20, 21, 22, 8, 10};

// A number outside the table gives the reverb parameter, which callers treat as not to be set. So
// 0 gives 13 and 10 gives 8, while 12 is past the end.
int GetSlotParameter(size_t customParameter) {
    return customParameter < std::size(kCustomParameters) ? kCustomParameters[customParameter]
                                                          : kSlotReverb;
}

} // namespace

// The way back through the same table: 17 gives 4 and 8 gives 10. The reverb has a place in the
// table but counts as not found.
std::optional<size_t> SamplerManager::FindCustomParameter(int slotParameter) {
    const auto* const found = std::ranges::find(kCustomParameters, slotParameter);
    if (found == std::end(kCustomParameters) || slotParameter == kSlotReverb) return std::nullopt;
    return found - kCustomParameters;
}

MIDIEquipment* SamplerManager::FindSampler() {
    const auto& outputs = GetEquipment().GetOutputs();
    const auto found = std::find_if(outputs.begin(), outputs.end(), [](const auto& output) {
        return output->kind == MIDIEquipment::Kind::Sampler;
    });
    return found == outputs.end() ? nullptr : found->get();
}

SamplerManager::~SamplerManager() {
    // The registered function holds a pointer to this object, so it is withdrawn before anything
    // is torn down.
    if (library_ && MIDISys::Get()) MIDISys::Get()->SetSamplePlayer({});
    library_.reset(); // which could still call
    poster_.Forget(this);
}

// --- The player -------------------------------------------------------------------------------

void SamplerManager::Load(const TreeNode* node, bool isWanted) {
    options_.Read(node);
    location_.Read(node);
    const DiskFile file = location_.Find();
    // The status is set before each test, so that an early return leaves the reason behind.
    // library_ is set only once every test has passed.
    status_ = Status::FileNotFound;
    if (!isWanted || !file.Exists()) return;
    auto library = std::make_unique<SamplerLibrary>(file);
    status_ = Status::LoadFailed;
    if (!library->IsLoaded()) return;
    status_ = Status::WrongVersion;
    if (library->GetMajorVersion() != SamplerLibrary::kSupportedVersion) return;
    status_ = Status::Loaded;

    // The result is not needed: a function that is missing makes its own calls return false.
    library->ResolveEntryPoints();
    library_ = std::move(library);
    // The instance is opened when this function is called, not while loading; a null device tells
    // that it failed.
    const auto open = [this]() -> std::unique_ptr<MIDIOutputDevice> {
        SetUpSynthesiser();
        if (!EnsureStarted()) return nullptr;
        return std::make_unique<SamplerMIDIOutDevice>(*this);
    };
    MIDISys::Get()->SetSamplePlayer(open, library_->GetLibraryName());
}

String SamplerManager::GetVersionText() const {
    if (!library_) return {};
    return String(library_->GetMajorVersion()) + u'.' + String(library_->GetMinorVersion());
}

void SamplerManager::Store(TreeNode& node) const {
    options_.Write(node);
    location_.Write(node);
}

void SamplerManager::SetOptions(const SamplerOptions& options) {
    options_ = options;
    const std::lock_guard lock(mutex_);
    if (!slots_) return;
    // With another number of slots the old assignments no longer hold, so they are dropped before
    // the table changes size.
    if (slots_->GetSlotCount() != GetUsableSlots()) assignments_.clear();
    slots_->SetSlotCount(GetUsableSlots());
    // This covers every slot of the player, also those beyond the limit in the options.
    for (int slot = 0; !options_.usesReverb && slot < library_->GetSlotCount(); ++slot)
        library_->SetSlotParam(slot, kSlotReverb, 0);
}

int SamplerManager::CountSlots() {
    constexpr int kLeast = 8; // that any player has
    // Asking for the count starts the player if it can; only when that fails does the fixed number
    // stand in.
    if (!EnsureStarted()) return kLeast;
    const std::lock_guard lock(mutex_);
    return slots_->GetSlotCount();
}

void SamplerManager::SelectEdition() {
    if (library_) SelectEdition(library_->GetLibraryName());
}

void SamplerManager::SelectEdition(const String& edition) {
    MIDIEquipment* const sampler = FindSampler();
    // Only this one step is made, from Sampler Silver to Sampler Gold; any other pairing keeps the
    // type that was chosen.
    const bool isBehind = sampler && sampler->GetTypeName() == String(u"Sampler Silver") &&
                          edition == String(u"Sampler Gold");
    const MIDIDeviceType* const type = isBehind ? GetMIDIDeviceTypes().Find(edition) : nullptr;
    if (type) sampler->type = type;
}

int SamplerManager::GetUsableSlots() const {
    const int count = std::max(library_->GetSlotCount(), 0);
    // A negative limit means none. Of 16 slots, a limit of 4 leaves 4, while -1 or 32 leaves 16.
    return options_.maxSlots < 0 ? count : std::min(count, options_.maxSlots);
}

bool SamplerManager::EnsureStarted() {
    if (slots_) return true;
    if (!library_ || !library_->OpenInstance(window_)) return false;
    library_->SetNotifyProc(&OnNotification, this);
    UpdateLatency();
    // Locked only now, after the calls into the library: a notice that resets the slots takes the
    // same lock in ResetSlots.
    const std::lock_guard lock(mutex_);
    slots_.emplace(static_cast<SlotLoader&>(*this), GetUsableSlots());
    // Sized by all slots of the player and not by the usable ones, so that raising the limit later
    // keeps every slot number within range.
    isPedalDown_.assign(library_->GetSlotCount(), false);
    heldKeys_.assign(library_->GetSlotCount(), {});
    return true;
}

void SamplerManager::OnNotification(void* manager, int32_t notice, int32_t slot, int32_t parameter,
                                    int32_t value) {
    // The pointer is the context that was given to SetNotifyProc.
    auto& self = *static_cast<SamplerManager*>(manager);
    if (notice == static_cast<int32_t>(SamplerNotice::LatencyChanged)) self.UpdateLatency();
    if (notice == static_cast<int32_t>(SamplerNotice::SlotsReset)) self.ResetSlots();
    // Slot changes go through a post to reach the parent, while the other notices are dealt with
    // on the calling thread. The slot number travels in the pointer argument and is turned back
    // into a number by OnPost.
    if (notice == static_cast<int32_t>(SamplerNotice::SlotChanged))
        self.poster_.Post(&self, parameter, reinterpret_cast<void*>(intptr_t{slot}), value);
}

void SamplerManager::OnPost(int parameter, void* slot, intptr_t value) {
    if (parent_)
        parent_->OnSlotChanged(static_cast<int>(reinterpret_cast<intptr_t>(slot)), parameter,
                               static_cast<int>(value));
}

void SamplerManager::UpdateLatency() const {
    if (MIDIEquipment* const sampler = FindSampler()) sampler->latency = library_->GetLatency();
}

void SamplerManager::OnPlayStateChanged(PlayerState, PlayerState now) {
    const bool isStopped = now == PlayerState::Stopped;
    // Other states in between change nothing, so the player keeps its mode until playback really
    // stops or starts.
    if (!slots_ || (!isStopped && now != PlayerState::Playing)) return;
    library_->SetPlaybackMode(!isStopped);
    const std::lock_guard lock(mutex_);
    isPlaying_ = !isStopped;
}

// --- Slots ------------------------------------------------------------------------------------

// The sounds of another set are others under the same numbers.
const MIDIDeviceType* SamplerManager::TakeSoundSet() {
    const MIDIEquipment* const sampler = FindSampler();
    const MIDIDeviceType* const type = sampler ? sampler->type : nullptr;
    // ResetSlots takes the lock itself, so it has to run before the lock below.
    if (type != soundSet_) ResetSlots();
    soundSet_ = type;
    if (!type) return nullptr;
    const std::lock_guard lock(mutex_);
    // Copied here so that loading slots and sending messages need not look up the equipment again.
    bankNames_ = type->bankMap;
    reverbController_ = type->GetController(u"Reverb");
    reverbPercent_ = type->reverbReductionPercent;
    pedalController_ = type->GetController(u"SustainPedal");
    return type;
}

void SamplerManager::ResetSlots() {
    const std::lock_guard lock(mutex_);
    if (slots_) slots_->ClearAll();
    assignments_.clear();
}

void SamplerManager::ScoreSwitched() {
    if (options_.unloadsWhenSwitching) ResetSlots();
}

void SamplerManager::LoadSounds(const std::vector<SoundRequest>& requests,
                                const std::vector<int>& stavePriorities) {
    if (!EnsureStarted()) return;
    // Called before the lock is taken, as it locks for itself.
    const MIDIDeviceType* const type = TakeSoundSet();
    if (!type) return;
    SamplerSoundAllocation allocation(requests, *type, stavePriorities);
    if (options_.sharesSlots) allocation.MergeAllDuplicates();

    const std::lock_guard lock(mutex_);
    // The sounds have to fit the slots before they are assigned.
    allocation.ReduceToSlots(slots_->GetSlotCount());
    const std::vector<SamplerSoundAllocation::Entry> entries = allocation.ListSounds();
    std::vector<MIDIPatch> sounds;
    for (const SamplerSoundAllocation::Entry& entry : entries)
        sounds.push_back(entry.sound);
    const std::vector<int> slots = slots_->AssignSounds(sounds);
    assignments_.clear();
    // slots runs parallel to entries. An entry may stand for several requests, and each of them
    // gets its own assignment to the shared slot.
    for (size_t i = 0; i < entries.size(); ++i)
        for (const SoundRequest& request : entries[i].requests)
            assignments_.push_back({request, slots[i]});
}

bool SamplerManager::LoadSlot(int slot, const MIDIPatch& sound) {
    const String name = GetBankName(bankNames_, sound);
    // Programs count from 0 here and from 1 in the player: 3 is loaded as 4, and a sound without a
    // program as 1.
    const int program = sound.program == kNoProgram ? 1 : sound.program + 1;
    const bool isLoaded = name.IsEmpty() ? library_->LoadSlot(slot, program)
                                         : library_->LoadSlotEx(slot, program, name);
    const auto custom = customSounds_.find(sound.program);
    // Parameters are set only after a successful load, and the result tells of the load alone.
    if (!isLoaded || custom == customSounds_.end()) return isLoaded;
    for (const auto& [parameter, value] : custom->second)
        if (GetSlotParameter(parameter) != kSlotReverb)
            library_->SetSlotParam(slot, GetSlotParameter(parameter), value);
    return true;
}

int SamplerManager::FindSlot(const SoundRequest& sound) const {
    const std::lock_guard lock(mutex_);
    // Callers that already hold the lock use FindSlotOf directly.
    return FindSlotOf(sound);
}

int SamplerManager::FindSlotOf(const SoundRequest& sound) const {
    const auto find = [&](auto fits) {
        const auto found = std::find_if(assignments_.begin(), assignments_.end(), fits);
        return found == assignments_.end() ? SamplerSlotTable::kNoSlot : found->slot;
    };
    // The match gets looser step by step: the very same request, then any sound of the same stave,
    // then the same patch on any stave. If all fail, the result is negative and SendToSlot refuses
    // the message.
    int slot = find([&](const Assignment& each) { return each.sound == sound; });
    if (slot < 0)
        slot =
            find([&](const Assignment& each) { return each.sound.staveIndex == sound.staveIndex; });
    if (slot < 0)
        slot = find([&](const Assignment& each) { return each.sound.patch == sound.patch; });
    return slot;
}

int SamplerManager::FindSlotForChannel(int channel) const {
    const MIDIPatch& patch = channelPatches_[channel];
    const auto find = [&](auto fits) {
        return std::find_if(assignments_.begin(), assignments_.end(), fits);
    };
    // Only the program is compared, not the banks, and only once the channel has been sent a bank
    // or program change.
    auto found = find([&](const Assignment& each) {
        return patch.defined && each.sound.patch.program == patch.program;
    });
    if (found == assignments_.end())
        found = find([&](const Assignment& each) { return each.sound.channel == channel; });
    // Slot 0 is the last resort, so a channel without an assignment is still heard there, for
    // instance with the sound of LoadPlaceholder.
    return found == assignments_.end() ? 0 : found->slot;
}

void SamplerManager::AssignSlot(const SoundRequest& sound) {
    const bool isKnown = std::any_of(assignments_.begin(), assignments_.end(),
                                     [&](const Assignment& each) { return each.sound == sound; });
    // While playing, the slots stay as they were loaded; a new sound then has to make do with what
    // FindSlotOf finds.
    if (isPlaying_ || isKnown) return;
    const int slot = slots_->SlotFor(sound.patch);
    // Whatever was assigned to this slot before is forgotten, or its notes would be sent to a slot
    // that now belongs to the new request.
    std::erase_if(assignments_, [&](const Assignment& each) { return each.slot == slot; });
    assignments_.push_back({sound, slot});
}

// --- Messages ---------------------------------------------------------------------------------

bool SamplerManager::SendForStaveSound(ShortMessage message, const SoundRequest& sound) {
    const std::lock_guard lock(mutex_);
    if (!slots_) return false;
    // Only a real note on may load a sound. One with velocity 0 is a release and must not claim a
    // slot.
    if ((message & 0xf0) == kNoteOn && message >> 16 & 0x7f) AssignSlot(sound);
    return SendToSlot(message, FindSlotOf(sound));
}

bool SamplerManager::SendToChannel(ShortMessage message) {
    const std::lock_guard lock(mutex_);
    return slots_ && SendToSlot(message, FindSlotForChannel(message & 15));
}

void SamplerManager::TrackChannelPatch(ShortMessage message) {
    const std::lock_guard lock(mutex_);
    MIDIPatch& patch = channelPatches_[message & 15];
    const auto data1 = static_cast<uint8_t>(message >> 8 & 0x7f);
    const auto data2 = static_cast<uint8_t>(message >> 16 & 0x7f);
    // Bank and program arrive in separate messages, and any one of them marks the patch as known.
    patch.defined = true;
    // What is neither a program change nor the high bank is taken for the low bank, so callers
    // must pass only these three kinds.
    if ((message & 0xf0) == kProgramChange)
        patch.program = data1;
    else if (data1 == kBankHighController)
        patch.bankHigh = data2;
    else
        patch.bankLow = data2;
}

// Staves that share a slot can play in unison, and one of them go on.
bool SamplerManager::EndsTooEarly(ShortMessage message, int slot) {
    const int status = message & 0xf0;
    if (status != kNoteOn && status != kNoteOff) return false;
    // Counts how often the key is down in this slot. If two staves hold key 60, the count is 2;
    // the first release lowers it to 1 and is held back, the second reaches 0 and goes through.
    uint8_t& count = heldKeys_[slot][message >> 8 & 0x7f];
    const bool isNoteOn = status == kNoteOn && message >> 16 & 0x7f;
    // The count stops at 255 and at 0, as a wrap in either direction would leave notes hanging. A
    // release without a press stays at 0 and is passed on.
    if (isNoteOn && count < UINT8_MAX) ++count;
    if (!isNoteOn && count > 0) --count;
    return !isNoteOn && count > 0;
}

bool SamplerManager::SendToSlot(ShortMessage message, int slot) {
    if (slot < 0) return false;
    // A release that is held back counts as dealt with, so it returns true.
    if (EndsTooEarly(message, slot)) return true;
    const auto status = static_cast<uint8_t>(message & 0xf0);
    const auto data1 = static_cast<uint8_t>(message >> 8 & 0x7f);
    const auto data2 = static_cast<uint8_t>(message >> 16 & 0x7f);
    if (status == kControlChange) {
        // Its own measure of reverb stands for the controller.
        if (data1 == reverbController_) {
            const int reverb = options_.usesReverb ? ToSlotReverb(data2, reverbPercent_) : 0;
            // Returns here, so the controller itself never reaches the slot as a MIDI message.
            // With reverb switched off the parameter is set to 0 whatever the value was.
            return library_->SetSlotParam(slot, kSlotReverb, reverb);
        }
        // Unlike reverb, the volume is set as a parameter and also sent on as a controller below.
        if (data1 == kVolumeController)
            library_->SetSlotParam(slot, kSlotVolume, ToSlotVolume(data2));
        // 64 and above is down, as usual for a MIDI pedal; Silence reads this to know which slots
        // to release.
        if (data1 == pedalController_) isPedalDown_[slot] = data2 > 63;
    }
    return library_->PlayMidi({slot, status, data1, data2});
}

void SamplerManager::Silence() {
    const std::lock_guard lock(mutex_);
    if (!slots_) return;
    for (int slot = 0; slot < static_cast<int>(isPedalDown_.size()); ++slot)
        if (isPedalDown_[slot]) SendToSlot(PackMessage(kControlChange, pedalController_, 0), slot);
    // Muting ends the notes without releases, so the counts must start afresh; a leftover 1 would
    // swallow the next release of that key.
    heldKeys_.assign(heldKeys_.size(), {});
    // On and off again: the slots fall silent and can play at once afterwards.
    library_->MuteSlots(true);
    library_->MuteSlots(false);
}

void SamplerManager::LoadPlaceholder() {
    constexpr MIDIPatch kPiano{.program = 3};
    const std::lock_guard lock(mutex_);
    if (!slots_ || slots_->GetSlotCount() == 0) return;
    // One occupied slot is enough to leave everything alone, so a sound that is already loaded is
    // not replaced.
    for (int slot = 0; slot < slots_->GetSlotCount(); ++slot)
        if (!slots_->IsSlotFree(slot)) return;
    // No assignment is recorded. The sound is reached through the fallback to slot 0 in
    // FindSlotForChannel.
    slots_->LoadIntoSlot(0, kPiano);
}
