/*
 * Reads, writes and searches sound sets, each of which describes the patches of one kind of MIDI
 * device and the best ones for each instrument. The constructor builds a set from a tree, and
 * Write turns it back into one of the current version. Patches are owned by patches_, while
 * groups, best sounds and the default patch only point to them; in the tree these pointers become
 * positions in the list of programs. Two indexes, by program and by instrument name, are filled at
 * the first search and dropped when a caller asks to edit what they cover. The loaded sets are
 * held in one list for the whole program.
 */
#include "sounds/midi_device_type.h"

#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "score/instruments/default_instrument_list.h"
#include "texts/sounds.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <utility>

namespace {

// Sets are written in this form; "FileVersion" counts the major version 10000 times.
constexpr uint32_t kVersion = 2 << 16 | 2;
// The minor version takes the lower four decimal digits: 20002 is version 2.2, which becomes 2 <<
// 16 | 2 in memory.
constexpr int kMajorFactor = 10000;

// The position of a name is the value of its SoundLibrary, for reading as for writing, so both
// have to keep the same order.
constexpr const WChar* kLibraryNames[] = {u"None", u"GPO", u"TVQ"};

// The entry of the best sounds that no instrument has; early sets bracket it.
constexpr const WChar* kDefaultEntry = u"Default";
constexpr const WChar* kOldDefaultEntry = u"(default)";

uint32_t VersionFromNumber(int32_t number) {
    return static_cast<uint32_t>(number / kMajorFactor % 1000) << 16 | number % kMajorFactor;
}

int32_t NumberFromVersion(uint32_t version) {
    return static_cast<int32_t>((version >> 16) * kMajorFactor + (version & 0xffff));
}

// False for an empty channel: with no staves there, nothing can clash.
bool HasOtherSound(const std::vector<MIDIPatch>& sounds, const MIDIPatch& sound) {
    return std::ranges::any_of(sounds, [&](const MIDIPatch& each) {
        return each.Compare(sound) != MIDIPatch::Likeness::Same;
    });
}

} // namespace

// Patches are told apart by address, not by content. A repeated one is dropped without notice;
// ReadGroup finds out by the unchanged size.
void PatchGroup::Add(const MIDINamedPatch& patch) {
    if (std::find(patches.begin(), patches.end(), &patch) == patches.end())
        patches.push_back(&patch);
}

const PatchGroup* FindGroup(const std::vector<PatchGroup>& groups, const String& name) {
    const auto found = std::find_if(groups.begin(), groups.end(),
                                    [&](const PatchGroup& group) { return group.name == name; });
    // Points into the vector, so it holds only until groups are added or removed.
    return found == groups.end() ? nullptr : &*found;
}

MIDIDeviceType::MIDIDeviceType(const TreeNode& tree, const String& component)
    : name(tree.GetString(u"MIDIDevice")), component(component),
      version_(VersionFromNumber(tree.GetInt(u"FileVersion"))) {
    const uint32_t major = version_ >> 16;
    if (major < 1 || major > 2)
        throw MIDIDeviceTypeException(ResId(Texts::SoundSetTooNew).GetString() + u": " + name);

    // Sets of version 1 have the header's keys at the top of the tree, later ones in a node of
    // their own. The header comes first, since the patches need countsProgramsFrom0 to read their
    // numbers.
    const TreeNode* const header = major == 1 ? &tree : tree.FindChild(u"Header");
    if (header) ReadHeader(*header);
    TreeNodeIterator patches(tree.FindChild(u"Programs"));
    while (const TreeNode* const patch = patches.Next())
        patches_.push_back(std::make_unique<MIDINamedPatch>(*patch, countsProgramsFrom0));
    // Groups and best sounds name patches by position, so patches_ has to be complete by now.
    TreeNodeIterator groups(tree.FindChild(u"Groups"));
    while (const TreeNode* const group = groups.Next())
        groups_.push_back(ReadGroup(*group));
    ReadBestSounds(tree.FindChild(u"BestSoundsForInstruments"));
    TreeNodeIterator controllers(tree.FindChild(u"Controllers"));
    while (const TreeNode* const controller = controllers.Next())
        SetController(controller->Label(), controller->ValueAsInt());

    if (!isForSampler) return;
    const TreeNode* const info = tree.FindChild(u"SamplerInfo");
    const TreeNode* const banks = info ? info->FindChild(u"BankMap") : nullptr;
    // The names are numbered from 0, and the first one missing ends the list: of 0, 1 and 3 only
    // two are read.
    for (int bank = 0; TreeNode::GetString(banks, String(bank), String()).IsNotEmpty(); ++bank)
        bankMap.push_back(banks->GetString(String(bank)));
}

// Each version has added keys, which mean nothing in sets of earlier ones.
void MIDIDeviceType::ReadHeader(const TreeNode& header) {
    // The version given is excluded: isAfter(2, 0) holds from 2.1 on.
    const auto isAfter = [&](uint32_t major, uint32_t minor) {
        return version_ > (major << 16 | minor);
    };
    countsProgramsFrom0 = header.GetBool(u"ProgramsCountFrom0");
    isDefault = header.GetBool(u"DefaultDevice");
    if (isAfter(1, 0)) sensitivity = std::max(header.GetInt(u"Sensitivity", sensitivity), 1);
    isForSampler = isAfter(1, 1) && header.GetBool(u"SamplerSet");
    isAddOn = isAfter(1, 1) && header.GetBool(u"AddOn");
    if (isAfter(2, 0) && header.GetBool(u"GPOSet")) library = SoundLibrary::GPO;
    // Read after the older GPOSet key, so that a known name overrules it, "None" included. An
    // unknown name leaves what that key has set.
    const String named = isAfter(2, 1) ? header.GetString(u"VellomarSoundsType") : String();
    for (size_t i = 0; i < std::size(kLibraryNames); ++i)
        if (named == kLibraryNames[i]) library = static_cast<SoundLibrary>(i);
    reverbReductionPercent =
        std::clamp(header.GetInt(u"SamplerReverbReductionPercent", reverbReductionPercent), 0, 100);
}

PatchGroup MIDIDeviceType::ReadGroup(const TreeNode& node) const {
    PatchGroup group{node.Value(), {}};
    TreeNodeIterator children(node);
    while (const TreeNode* const child = children.Next()) {
        // A child's label is a position in patches_. One outside it is skipped, as 5 is in a set
        // of three patches, and the rest of the group is still read.
        const int64_t index = child->Label().ToInt64();
        if (index < 0 || index >= static_cast<int64_t>(patches_.size())) continue;
        const size_t count = group.patches.size();
        group.Add(*patches_[index]);
        if (group.patches.size() == count)
            ShowMessage(u"Duplicate entry %s/%s in sounds file", group.name, String(index));
    }
    return group;
}

void MIDIDeviceType::ReadBestSounds(const TreeNode* node) {
    TreeNodeIterator entries(node);
    while (const TreeNode* const entry = entries.Next()) {
        PatchGroup sounds = ReadGroup(*entry);
        // Both spellings are read, but Write uses only the newer one. An empty entry leaves the
        // default patch as it is, and of several filled ones the last counts.
        if (sounds.name == kDefaultEntry || sounds.name == kOldDefaultEntry) {
            // Only the first patch of the entry is used.
            if (!sounds.patches.empty()) defaultPatch_ = sounds.patches[0];
        } else if (bestSoundsByName_.emplace(sounds.name, nullptr).second) {
            bestSounds_.push_back(std::move(sounds));
        }
    }
    // The map has served only to find repeated names, of which the first stays. Its null values
    // must go, because FindBestSounds fills the map only when it is empty and would otherwise find
    // instruments without sounds.
    bestSoundsByName_.clear();
}

void MIDIDeviceType::WriteGroup(TreeNode& parent, const String& groupName,
                                const std::vector<const MIDINamedPatch*>& patches) const {
    TreeNode& node = *parent.AddChild(String(), groupName);
    for (const MIDINamedPatch* const patch : patches) {
        // Turns the pointer back into the position that ReadGroup expects. A patch that is no
        // longer in the set is left out.
        const auto found = std::find_if(patches_.begin(), patches_.end(),
                                        [&](const auto& each) { return each.get() == patch; });
        if (found != patches_.end())
            node.AddChild(String(static_cast<int>(found - patches_.begin())));
    }
}

void MIDIDeviceType::Write(TreeNode& tree) const {
    // Written in the current form whatever version was read, which is why the header always gets
    // its own node.
    tree.AddChild(u"FileVersion", NumberFromVersion(kVersion));
    tree.AddChild(u"MIDIDevice", name);
    TreeNode& header = *tree.AddChild(u"Header");
    header.AddChild(u"DefaultDevice", isDefault);
    header.AddChild(u"ProgramsCountFrom0", countsProgramsFrom0);
    header.AddChild(u"Sensitivity", int32_t{sensitivity});
    header.AddChild(u"SamplerSet", isForSampler);
    header.AddChild(u"AddOn", isAddOn);
    header.AddChild(u"GPOSet", library == SoundLibrary::GPO); // all that early versions read
    header.AddChild(u"VellomarSoundsType", kLibraryNames[static_cast<int>(library)]);
    header.AddChild(u"SamplerReverbReductionPercent", int32_t{reverbReductionPercent});

    TreeNode& controllers = *tree.AddChild(u"Controllers");
    for (const auto& [label, number] : controllers_)
        controllers.AddChild(label, int32_t{number});
    TreeNode& patches = *tree.AddChild(u"Programs");
    // The order must be that of patches_, since the positions written by WriteGroup count in it.
    for (const auto& patch : patches_)
        patch->Write(patches, countsProgramsFrom0);
    TreeNode& groups = *tree.AddChild(u"Groups");
    for (const PatchGroup& group : groups_)
        WriteGroup(groups, group.name, group.patches);
    TreeNode& bestSounds = *tree.AddChild(u"BestSoundsForInstruments");
    if (defaultPatch_) WriteGroup(bestSounds, kDefaultEntry, {defaultPatch_});
    for (const PatchGroup& sounds : bestSounds_)
        WriteGroup(bestSounds, sounds.name, sounds.patches);

    if (!isForSampler || bankMap.empty()) return;
    TreeNode& banks = *tree.AddChild(u"SamplerInfo")->AddChild(u"BankMap");
    for (size_t i = 0; i < bankMap.size(); ++i)
        banks.AddChild(String(static_cast<int>(i)), bankMap[i]);
}

// Call this anew for each round of changes: a search in between builds the index again, and later
// changes through an old reference would go unnoticed. Groups, best sounds and the default patch
// hold plain pointers, so a patch that is removed has to be taken out of them too.
MIDIDeviceType::Patches& MIDIDeviceType::EditPatches() {
    isIndexed_ = false;
    return patches_;
}

std::vector<PatchGroup>& MIDIDeviceType::EditBestSounds() {
    // The map points to elements of this vector, which move when it grows.
    bestSoundsByName_.clear();
    return bestSounds_;
}

int MIDIDeviceType::GetController(const String& label) const {
    for (const auto& [known, number] : controllers_)
        if (known == label) return number;
    // An unknown label gives 0, the same as a controller whose number is 0.
    return 0;
}

// Replaces the number of a known label in place, so Write keeps the order in which labels first
// came. Numbers are stored in one byte and should lie within 0 to 255.
void MIDIDeviceType::SetController(const String& label, int number) {
    const auto found = std::find_if(controllers_.begin(), controllers_.end(),
                                    [&](const auto& each) { return each.first == label; });
    if (found == controllers_.end())
        controllers_.emplace_back(label, static_cast<uint8_t>(number));
    else
        found->second = static_cast<uint8_t>(number);
}

const MIDINamedPatch* MIDIDeviceType::FindNamedPatch(const MIDIPatch& patch, int channel) const {
    // Filled here although the method is const, so the first search after a change must not run on
    // two threads at once.
    if (!isIndexed_) {
        for (auto& patches : byProgram_)
            patches.clear();
        for (const auto& each : patches_)
            if (each->program < byProgram_.size()) byProgram_[each->program].push_back(each.get());
        isIndexed_ = true;
    }
    // A patch that isn't defined stands for the first of the set, whatever the channel.
    if (!patch.defined) return patches_.empty() ? nullptr : patches_[0].get();
    if (patch.program >= byProgram_.size()) return nullptr;
    const MIDINamedPatch* ofOtherBank = nullptr;
    for (const MIDINamedPatch* const each : byProgram_[patch.program]) {
        if (!each->IsOnChannel(channel)) continue;
        if (static_cast<const MIDIPatch&>(*each) == patch) return each;
        // Remembers the first patch with the right program on this channel, in case none has the
        // right bank as well.
        if (!ofOtherBank) ofOtherBank = each;
    }
    return ofOtherBank;
}

const MIDINamedPatch* MIDIDeviceType::FindNamedPatchOrDefault(const MIDIPatch& patch,
                                                              int channel) const {
    const MIDINamedPatch* const found = FindNamedPatch(patch, channel);
    return found ? found : FindNamedPatch(MIDIPatch(), channel);
}

const MIDINamedPatch* MIDIDeviceType::FindByName(const String& text) const {
    const auto find = [&](auto fits) {
        const auto found = std::find_if(patches_.begin(), patches_.end(), fits);
        return found == patches_.end() ? nullptr : found->get();
    };
    if (const auto* const same = find([&](const auto& patch) { return patch->name == text; }))
        return same;
    // "Cor Anglais" is the English horn of most devices.
    const PatchGroup* const best = FindBestSounds(text);
    if (best && !best->patches.empty()) return best->patches.front();
    // Tried last because it is the loosest: several patches may fit, and the first in the set
    // wins.
    return find([&](const auto& patch) {
        return patch->name.Contains(text) || text.Find(patch->name) > 0;
    });
}

const PatchGroup* MIDIDeviceType::FindBestSounds(const String& instrument) const {
    // An empty map means that it isn't built yet. If a name occurs twice, emplace keeps the first.
    if (bestSoundsByName_.empty())
        for (const PatchGroup& sounds : bestSounds_)
            bestSoundsByName_.emplace(sounds.name, &sounds);
    const auto found = bestSoundsByName_.find(instrument);
    return found == bestSoundsByName_.end() ? nullptr : found->second;
}

std::optional<MIDIDeviceType::Choice> MIDIDeviceType::ChooseBestPatch(const String& instrument,
                                                                      const ChannelUse& use) const {
    const PatchGroup* const sounds = FindBestSounds(instrument);
    if (!sounds || sounds->patches.empty()) return std::nullopt;

    const MIDINamedPatch& patch = *sounds->patches[0];
    int channel = -1;
    std::pair<bool, size_t> leastUse; // by staves with other sounds, then by their number
    for (int i = 0; i < static_cast<int>(use.size()); ++i) {
        // Pairs compare by their first part, and false is less than true. For a flute, channel 0
        // with one piano gives (true, 1) and channel 1 with two flutes (false, 2), so 1 wins; an
        // empty channel 2 with (false, 0) beats both. On a tie the lowest channel stays.
        const std::pair<bool, size_t> now{HasOtherSound(use[i], patch), use[i].size()};
        if (!patch.IsOnChannel(i) || (channel >= 0 && now >= leastUse)) continue;
        channel = i;
        leastUse = now;
    }
    // The channel is still -1 if the patch can be played on none; callers have to check before
    // they use it as an index.
    return Choice{patch, channel};
}

MIDIDeviceType::ImportChoice MIDIDeviceType::ChooseBestSoundForImport(
    const MIDIPatch& patch, const std::function<int(const DefaultInstrument&)>& likeness) const {
    // Stays as constructed when no instrument in the catalogue has a fitting sound.
    ImportChoice best;
    // Narrow music is far from the range of every instrument.
    int bestLikeness = std::numeric_limits<int>::min();
    for (const PatchGroup& sounds : bestSounds_) {
        const auto fitting = std::find_if(
            sounds.patches.begin(), sounds.patches.end(), [&](const MIDINamedPatch* each) {
                return each->Compare(patch) != MIDIPatch::Likeness::Different;
            });
        if (fitting == sounds.patches.end()) continue;
        const DefaultInstrument* const instrument = GetDefaultInstruments().FindByName(sounds.name);
        const int like = instrument ? likeness(*instrument) : 0;
        // Only a greater likeness replaces the best, so the earlier entry wins a tie. Names that
        // the catalogue lacks are skipped.
        if (!instrument || like <= bestLikeness) continue;
        bestLikeness = like;
        best = {instrument, **fitting};
    }
    return best;
}

String GetBankName(const std::vector<String>& bankMap, const MIDIPatch& sound) {
    const auto given = [](uint8_t bank) { return bank == MIDIPatch::kNoBank ? 0 : bank; };
    // The high byte counts 256 banks: high 1 and low 2 make 258. A missing half counts as 0, so a
    // sound without any bank gets the name of bank 0.
    const auto bank = static_cast<size_t>(given(sound.bankHigh) << 8 | given(sound.bankLow));
    return bank < bankMap.size() ? bankMap[bank] : String();
}

MIDIDeviceType& MIDIDeviceTypes::Add(std::unique_ptr<MIDIDeviceType> type) {
    // The reference outlives later additions, because the vector moves only the pointers and not
    // the types.
    return *types_.emplace_back(std::move(type));
}

// Destroys the type with its patches, so pointers to either must be given up before.
void MIDIDeviceTypes::Remove(const MIDIDeviceType& type) {
    std::erase_if(types_, [&](const auto& each) { return each.get() == &type; });
}

const MIDIDeviceType* MIDIDeviceTypes::Find(const String& name) const {
    const auto found = std::find_if(types_.begin(), types_.end(),
                                    [&](const auto& type) { return type->name == name; });
    return found == types_.end() ? nullptr : found->get();
}

const MIDIDeviceType* MIDIDeviceTypes::GetDefault() const {
    const auto found = std::find_if(types_.begin(), types_.end(),
                                    [](const auto& type) { return type->isDefault; });
    return found == types_.end() ? nullptr : found->get();
}

MIDIDeviceTypes& GetMIDIDeviceTypes() {
    // Made at the first call, so it can be used even while other static objects are being set up.
    static MIDIDeviceTypes types;
    return types;
}

bool HasSoundsOf(SoundLibrary library) {
    const auto& types = GetMIDIDeviceTypes().GetAll();
    return std::any_of(types.begin(), types.end(),
                       [&](const auto& type) { return type->library == library; });
}
