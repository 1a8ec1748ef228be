#pragma once

#include "core/logging/exceptions.h"
#include "sounds/midi_named_patch.h"

#include <array>
#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

class DefaultInstrument;
class TreeNode;

class MIDIDeviceTypeException : public Exception {
public:
    using Exception::Exception;
};

// Sounds of a device under one name: a family of sounds, or those that suit an instrument, best
// first. The device's list owns them.
struct PatchGroup {
    String name;
    std::vector<const MIDINamedPatch*> patches;

    void Add(const MIDINamedPatch& patch); // once
};
const PatchGroup* FindGroup(const std::vector<PatchGroup>& groups, const String& name);

// The sample library that a set of sounds belongs to.
enum class SoundLibrary : int32_t { None, GPO, TVQ };

// A kind of device and its sounds: what a file of the folder "Sounds" describes.
class MIDIDeviceType {
public:
    explicit MIDIDeviceType(const String& name) : name(name) {}
    // Throws a MIDIDeviceTypeException when the set is damaged or too new.
    explicit MIDIDeviceType(const TreeNode& tree, const String& component = String());
    // Its lists point at its sounds, so it can be moved but not copied.
    MIDIDeviceType(MIDIDeviceType&&) = default;
    MIDIDeviceType& operator=(MIDIDeviceType&&) = default;

    void Write(TreeNode& tree) const;

    String name;                      // scores name their devices' sounds by it
    String component;                 // the name of its file; empty: built in, or never saved
    bool isStoredAsText = false;      // for people and other programs to read
    bool countsProgramsFrom0 = false; // as shown and stored
    bool isDefault = false;           // serves devices that no other set is meant for
    bool isForSampler = false;
    bool isAddOn = false;
    SoundLibrary library = SoundLibrary::None;
    int sensitivity = 5;
    int reverbReductionPercent = 40; // of a score's reverb, that the sampler gets
    std::vector<String> bankMap;     // of the sampler: the names of its banks by number

    using Patches = std::vector<std::unique_ptr<MIDINamedPatch>>;
    const Patches& GetPatches() const { return patches_; }
    const std::vector<PatchGroup>& GetGroups() const { return groups_; }
    const std::vector<PatchGroup>& GetBestSounds() const { return bestSounds_; } // by instrument
    const MIDINamedPatch* GetDefaultPatch() const { return defaultPatch_; }
    // These forget what was worked out from them.
    Patches& EditPatches();
    std::vector<PatchGroup>& EditGroups() { return groups_; }
    std::vector<PatchGroup>& EditBestSounds();
    void SetDefaultPatch(const MIDINamedPatch* patch) { defaultPatch_ = patch; }

    int GetController(const String& name) const;        // 0: it has none of that name
    void SetController(const String& name, int number); // adds what it lacks
    const std::vector<std::pair<String, uint8_t>>& GetControllers() const { return controllers_; }

    // The sound that a patch has on a channel: the very one, else that of another bank. Null when
    // there is none.
    const MIDINamedPatch* FindNamedPatch(const MIDIPatch& patch, int channel) const;
    // Else the device's first program.
    const MIDINamedPatch* FindNamedPatchOrDefault(const MIDIPatch& patch, int channel) const;
    // By its name, the instrument that it is for, or a part of its name.
    const MIDINamedPatch* FindByName(const String& text) const;

    const PatchGroup* FindBestSounds(const String& instrument) const;
    struct Choice {
        MIDIPatch patch;
        // Of those that can play the sound: a free one, else one that plays it already, else the
        // least used. -1: none can.
        int channel;
    };
    using ChannelUse = std::array<std::vector<MIDIPatch>, 16>; // the sounds of their staves
    std::optional<Choice> ChooseBestPatch(const String& instrument, const ChannelUse& use) const;

    // The instrument that a MIDI file's sound most likely stands for; `likeness` judges how well
    // one fits, 0 for not at all.
    struct ImportChoice {
        const DefaultInstrument* instrument = nullptr;
        MIDIPatch patch;
    };
    ImportChoice
    ChooseBestSoundForImport(const MIDIPatch& patch,
                             const std::function<int(const DefaultInstrument&)>& likeness) const;

private:
    void ReadHeader(const TreeNode& header);
    PatchGroup ReadGroup(const TreeNode& node) const;
    void ReadBestSounds(const TreeNode* node);
    void WriteGroup(TreeNode& parent, const String& name,
                    const std::vector<const MIDINamedPatch*>& patches) const;

    uint32_t version_ = 0; // major version in the upper half
    Patches patches_;
    std::vector<PatchGroup> groups_;
    std::vector<PatchGroup> bestSounds_;
    const MIDINamedPatch* defaultPatch_ = nullptr;
    std::vector<std::pair<String, uint8_t>> controllers_;

    mutable std::array<std::vector<const MIDINamedPatch*>, 128> byProgram_;
    mutable bool isIndexed_ = false;
    mutable std::unordered_map<String, const PatchGroup*> bestSoundsByName_;
};

// What a sampler calls the bank of a sound; empty when the set doesn't say.
String GetBankName(const std::vector<String>& bankMap, const MIDIPatch& sound);

// The kinds of devices that the program knows.
class MIDIDeviceTypes {
public:
    MIDIDeviceType& Add(std::unique_ptr<MIDIDeviceType> type);
    void Remove(const MIDIDeviceType& type);
    void Clear() { types_.clear(); }

    const MIDIDeviceType* Find(const String& name) const;
    const MIDIDeviceType* GetDefault() const; // null when none is
    const std::vector<std::unique_ptr<MIDIDeviceType>>& GetAll() const { return types_; }

private:
    std::vector<std::unique_ptr<MIDIDeviceType>> types_;
};
MIDIDeviceTypes& GetMIDIDeviceTypes();
bool HasSoundsOf(SoundLibrary library); // whether one of them has
