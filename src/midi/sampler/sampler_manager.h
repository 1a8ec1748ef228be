#pragma once

#include "gui/application/message_poster.h"
#include "midi/sampler/sampler_library.h"
#include "midi/sampler/sampler_location.h"
#include "midi/sampler/sampler_slot_table.h"
#include "playback/player/midi_play_callback.h"
#include "sounds/midi_message.h"
#include "sounds/sampler_options.h"

#include <array>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

class MIDIDeviceType;
struct MIDIEquipment;
class Music;
class PerformanceOrder;
struct PlaybackPreferences;
class TracedBars;

// Hears what is changed in the sample player itself, on the thread of the windows.
class SamplerManagerParent {
public:
    virtual void OnSlotChanged(int slot, int parameter, int value) = 0;

protected:
    ~SamplerManagerParent() = default;
};

// The sample player, which the staves of scores can be heard through like through any output. It
// has a slot for each sound: this loads what a score needs, and finds the slot for each of its
// notes. Calls named "any thread" also come from the streamer; the others belong to the thread of
// the windows.
class SamplerManager : public MIDIPlayCallback, private SlotLoader, private PostReceiver {
public:
    enum class Status { Loaded = 1, FileNotFound, LoadFailed, WrongVersion };

    // The preferences have to outlive it.
    explicit SamplerManager(const PlaybackPreferences& preferences, void* window = nullptr)
        : preferences_(preferences), window_(window) {}
    ~SamplerManager() override;

    // From the "Sampler" of the settings, which can be null. The player is an output of the MIDI
    // system afterwards, if it is wanted and could be loaded.
    void Load(const TreeNode* node, bool isWanted = true);
    Status GetStatus() const { return status_; }
    String GetVersionText() const; // "6.0"; empty without the player
    void Store(TreeNode& node) const;
    const SamplerOptions& GetOptions() const { return options_; }
    void SetOptions(const SamplerOptions& options);
    int CountSlots(); // that sounds are loaded into
    // Sets of sounds bear the name of the player's edition. After the settings have been read, the
    // full edition takes its own set in place of the small one's.
    void SelectEdition();
    static void SelectEdition(const String& edition);
    // What a score has changed in sounds of another set than the one in use would be heard in
    // others. For the current one, when it or the outputs may be others.
    static void UseSoundsOf(Music& music);

    // --- The sounds of scores ---

    static bool IsUsedBy(const Music& music);
    static bool Plays(const Music& music, int staveIndex); // -1: the click
    // Takes the set of sounds that a score was written for, when it is one for sample players.
    void OnScoreOpened(Music& music);
    // Loads what the staves need that are played through it; without a list, all of them.
    void PrepareSounds(const Music& music, const PerformanceOrder& order, const TracedBars& traces,
                       const std::vector<int>& staves);
    // A greater priority makes a stave's sounds more important; without any, all are alike.
    void LoadSounds(const std::vector<SoundRequest>& requests,
                    const std::vector<int>& stavePriorities = {});
    // As the mixer has them: volume, place and reverb.
    void ApplyStaveMix(const Music& music);
    // Has the score keep what somebody changed in the player: of a sound, or of the staves that are
    // heard through the slot. False when it means nothing there.
    bool StoreSlotChange(Music& music, int slot, int parameter, int value);
    void SetParent(SamplerManagerParent* parent) { parent_ = parent; } // null: nobody listens
    void ScoreSwitched();                                              // to another one
    void ResetSlots();

    void OnPlayStateChanged(PlayerState before, PlayerState now) override;

    // --- Messages (any thread) ---

    // Every note comes with its sound. Between plays, sounds are loaded as they are asked for.
    bool SendForStaveSound(ShortMessage message, const SoundRequest& sound);
    // Others go by what their channel was told.
    bool SendToChannel(ShortMessage message);
    void TrackChannelPatch(ShortMessage message);
    void Silence();
    void LoadPlaceholder(); // for a test, when there is no sound yet

    int FindSlot(const SoundRequest& sound) const; // -1: there is none
    int FindSlotOfStave(const Music& music, int staveIndex) const;
    // Its slot is the one that the player's own controls then act on.
    void SelectStave(const Music& music, int staveIndex) const;
    // The sound that a stave is heard with, which is another one when the slots don't suffice.
    String GetSoundNameOfStave(const Music& music, int staveIndex) const;

private:
    static constexpr int kChannels = 16;

    static MIDIEquipment* FindSampler(); // null: it is not one of the outputs
    static void TakeSetOf(Music& music);
    static std::optional<size_t> FindCustomParameter(int slotParameter); // as scores number them
    bool EnsureStarted();
    int GetUsableSlots() const;
    const MIDIDeviceType* TakeSoundSet();
    std::vector<SoundRequest> CollectSounds(const Music& music, const PerformanceOrder& order,
                                            const TracedBars& traces,
                                            const std::vector<int>& staves) const;

    bool LoadSlot(int slot, const MIDIPatch& sound) override;
    void EraseSlot(int slot) override {
        library_->EraseSlot(slot);
        heldKeys_[slot] = {};
    }

    // With the lock held.
    int FindSlotOf(const SoundRequest& sound) const;
    int FindSlotForChannel(int channel) const;
    void AssignSlot(const SoundRequest& sound);
    bool SendToSlot(ShortMessage message, int slot);
    bool EndsTooEarly(ShortMessage message, int slot); // counts the notes, too

    static void OnNotification(void* manager, int32_t notice, int32_t slot, int32_t parameter,
                               int32_t value);
    void OnPost(int parameter, void* slot, intptr_t value) override;
    void UpdateLatency() const;

    const PlaybackPreferences& preferences_;
    void* const window_;
    SamplerManagerParent* parent_ = nullptr;
    MessagePoster poster_{64};
    SamplerOptions options_;
    SamplerLocation location_;
    Status status_ = Status::FileNotFound;
    std::unique_ptr<SamplerLibrary> library_;
    const MIDIDeviceType* soundSet_ = nullptr; // that the loaded sounds are from

    mutable std::mutex mutex_;              // of all below
    std::optional<SamplerSlotTable> slots_; // while the player runs
    struct Assignment {
        SoundRequest sound;
        int slot;
    };
    std::vector<Assignment> assignments_;
    std::vector<String> bankNames_;
    using Parameters = std::vector<std::pair<size_t, int32_t>>;
    std::map<uint32_t, Parameters> customSounds_; // by program; of the score
    int reverbController_ = 91;
    int reverbPercent_ = 40;
    int pedalController_ = kPedalController;
    std::array<MIDIPatch, kChannels> channelPatches_;
    std::vector<bool> isPedalDown_; // by slot
    using KeyCounts = std::array<uint8_t, 128>;
    std::vector<KeyCounts> heldKeys_; // by slot: how many staves hold each key
    bool isPlaying_ = false;
};
