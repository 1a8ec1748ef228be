#pragma once

#include "gui/application/message_poster.h"
#include "midi/system/windows_midi_in_device.h"
#include "playback/player/play_output.h"
#include "sounds/midi_in_event.h"
#include "sounds/midi_in_play_callback.h"
#include "sounds/percussion_maps.h"

#include <array>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

// A MIDI keyboard that plays with the sound of a stave. The notes sound at once, from the thread on
// which they come in; listeners hear of them a little later.
class MIDIInPlay : private MIDIInCallback, private PostReceiver {
public:
    using KeyMap = std::array<uint8_t, 128>;
    static constexpr uint8_t kNoKey = kNoDrum;

    // What is known of the stave. It is a copy, since the score may change while somebody plays.
    struct Target {
        OutputAddress address; // port -1: the keys are silent
        SoundRequest sound;
        int transposition = 0;        // semitones, sounding minus played
        std::optional<KeyMap> keys{}; // that play the drums of the stave
        bool needsVolume = false;     // the wheel tells how loud a note is, not its velocity
    };

    // Two instruments at once: keys below one play the lower. Listeners tell them by the channel.
    struct Split {
        int key = 0;
        Target lower;
    };
    static constexpr int kUpperChannel = 0;
    static constexpr int kLowerChannel = 1;

    explicit MIDIInPlay(PlayOutput& output);
    ~MIDIInPlay() override;

    // In place of what was open; -1 for none. Throws a MIDIException.
    void Open(int input);
    void Close();
    bool IsOpen() const { return device_ != nullptr; }

    uint32_t GetStartTime() const { return startTime_; } // from which events count, in ms

    // Keys that are down go on with the sound that they began with.
    void SetTarget(const Target& target, const std::optional<Split>& split = {});
    void SetThru(bool isOn); // whether the keys sound here

    void AddListener(MIDIInPlayCallback& listener) { listeners_.push_back(&listener); }
    void RemoveListener(MIDIInPlayCallback& listener);

private:
    struct HeldKey {
        Target target;
        uint8_t key = kNoKey;         // that it sounds as
        bool isHeard = true;          // else the keyboard is silent here
        std::optional<int> channel{}; // for listeners; none: as it came
    };

    void OnMIDIIn(WindowsMIDIInDevice& device, ShortMessage message, uint32_t time) override;
    void OnPost(int code, void* data, intptr_t value) override;

    // With the lock held.
    static uint8_t MapKey(const Target& target, int key);
    HeldKey Press(int key) const;
    void PlayNote(MIDIInEvent& event);
    void PlayPedal(ShortMessage message);
    void PlaySound(const Target& target, int velocity);
    void Play(ShortMessage message, const Target& target);

    PlayOutput& output_;
    MessagePoster poster_;
    std::vector<MIDIInPlayCallback*> listeners_;
    std::unique_ptr<WindowsMIDIInDevice> device_;
    uint32_t startTime_ = 0;

    std::mutex mutex_; // of the rest
    Target target_;
    std::optional<Split> split_;
    bool isThru_ = true;
    std::array<HeldKey, 128> heldKeys_;
    std::map<int, Target> pedals_;    // that are down, by their controllers, and where
    std::deque<MIDIInEvent> waiting_; // for the listeners
    bool isPosted_ = false;
};
