#pragma once

#include "playback/libraries/key_switch_table.h"
#include "playback/libraries/playback_overlay.h"
#include "playback/libraries/played_times.h"
#include "playback/states/stave_play_state.h"
#include "score/playback/midi_patch.h"
#include "score/playback/playback_dictionary.h"

#include <optional>

class Bar;
class Line;
class MIDIDeviceType;
class PlayingOptions;
enum class VolumeType : int32_t;

// How a stave of a sample library sounds at one place of the score: the techniques in force, and
// its volume. Processors read and change it while the score is gone through, and tell the library
// through it.
//
// Times are ticks since the start of the order.
class StaveSoundState {
public:
    using Edge = PlayedTimes::Edge;

    // All of these have to outlive it.
    StaveSoundState(const Stave& stave, const StaveOutputs& outputs, const KeySwitchTables& tables,
                    const PlaybackDictionary& words, const PlayedTimes& times,
                    PlaybackOverlay& overlay);

    const Stave& GetStave() const { return play_.GetStave(); }
    const PlayingOptions& GetOptions() const;
    const MIDIDeviceType& GetDeviceType() const { return device_; }
    const PlaybackDictionary& GetWords() const { return words_; }
    const PlayedTimes& GetTimes() const { return times_; }

    // The place that was reached. Going back to a bar takes back how it was played.
    void EnterBar(int playedBar, const Bar& bar);
    const Bar& GetBar() const { return *bar_; }
    int GetPlayedBar() const { return playedBar_; }
    int32_t GetTick(int16_t position) const;
    int32_t GetTick(const Item& item) const;
    int32_t GetNoteEnd(const NoteRest& chord) const;
    // Notes that were recorded can begin before their place.
    int32_t GetKeySwitchStart(const NoteRest& chord) const;
    // The bar that is played then. Null when the stave lacks it.
    const Bar* GetBarAt(int playedBar) const;
    // The one whose notes are played then: a sign can repeat those of a bar before.
    const Bar* GetNotesAt(int playedBar) const;
    // Null when there is none.
    const NoteRest* FindChordAt(int16_t position) const;       // that begins there
    const NoteRest* FindSoundingChord(int16_t position) const; // the latest that does
    // The next one that its voice plays.
    const NoteRest* FindNextChord(const NoteRest& chord, int32_t& tick) const;
    // Whether all that stands between the times is in one and the same voice: the sound of a stave
    // changes for all of them.
    bool IsSingleVoice(int32_t start, int32_t end) const;

    // Sounds
    KeySwitchType GetKeySwitchType() const { return keySwitchType_; }
    VolumeType GetVolumeType() const { return volumeType_; }
    const KeySwitchTable* GetKeySwitchTable() const; // null when the type has none
    void SetProgram(int program);                    // -1: that of the stave
    // Texts can switch the library's ways off. Then it is told nothing.
    void SetActive(bool on) { isActive_ = on; }
    // The drum that a note stands for.
    int GetKey(const Note& note, int16_t position);

    // Up to 127. A controller makes sustained sounds louder, the attack is their velocity.
    int GetVolume() const { return volume_; }
    int GetAttack() const { return attack_; }
    void SetLevels(int volume, int attack) {
        volume_ = volume;
        attack_ = attack;
    }
    bool IsSustained() const;

    // Techniques
    const Techniques& GetTechniques() const { return techniques_; }
    bool HasTechnique(Technique technique) const;
    void SetTechnique(Technique technique, bool on);
    // For a while.
    void AddTechnique(Technique technique, int32_t start, int32_t end);
    void EndTechniques(int32_t until);

    // Messages
    void AddMessage(LibraryMessage::Kind kind, int number, int value, int32_t tick,
                    Edge edge = Edge::Start);
    void AddAction(const KeySwitchAction& action, int32_t tick, Edge edge = Edge::Start);
    void AddVolume(int value, int32_t tick, Edge edge = Edge::Start);
    void AddVolumeRamp(int from, int to, int32_t start, int32_t length);
    void AddPedal(int controller, int32_t start, int32_t end);
    void RemovePedalEnd(int controller, int32_t end);
    // The sound for the techniques in force, when it isn't there yet. Answers whether it changes.
    bool SelectKeySwitch(int32_t tick, Edge edge = Edge::Start);
    void ResendSound(int32_t tick); // after the library was told nothing for a while
    struct Switch {
        KeySwitchAction there;
        KeySwitchAction back;
    };
    // What adds a technique to those in force. Nothing when the library has no sound of its own.
    std::optional<Switch> FindSwitch(Technique technique) const;
    // The same, but older techniques give way where they don't go together with it.
    std::optional<Switch> ChooseSwitch(Technique technique) const;
    // Plays one chord with a technique.
    bool PlayChordWith(Technique technique, const NoteRest& chord);
    // Where a line ends: with the note that begins there, or so many units earlier.
    int32_t GetLineEnd(const Line& line, int32_t earlier, bool includesNote) const;

    // What the music at the place that was reached plays differently. Nothing is noted down while
    // the library's ways are off.
    void Silence(const Item& item);
    PlayedBarChanges* GetChanges() { return isActive_ ? &changes_[playedBar_] : nullptr; }

    // Lines that processors have met.
    int32_t legatoEnd = 0;
    int32_t trillEnd = 0;
    bool hasLiveVolume = false; // that of a recorded note was sent

private:
    struct End {
        int32_t tick;
        Technique technique;
    };

    // What dynamics and techniques have said so far.
    struct Expression {
        int program;
        std::optional<int> programBefore;
        int volume;
        int attack;
        Techniques techniques;
    };
    Expression GetExpression() const;
    void GoBackTo(const Expression& before);

    using Lookup = const KeySwitchAction* (KeySwitchTable::*)(const Techniques&,
                                                              KeySwitchAction::Kind) const;

    void UpdateNamedPatch();
    void AddProgram(int program, int32_t tick, Edge edge = Edge::Start); // -1: that of the stave
    std::optional<Switch> MakeSwitch(Technique technique, Lookup lookup) const;

    const MIDIDeviceType& device_;
    const StaveOutputs& outputs_;
    const KeySwitchTables& tables_;
    const PlaybackDictionary& words_;
    const PlayedTimes& times_;
    PlaybackOverlay::StaveChanges& changes_;
    StavePlayState play_; // for the keys of drums

    int playedBar_ = 0;
    const Bar* bar_ = nullptr;
    int32_t barStart_ = 0;
    int barLength_ = 0;

    KeySwitchType keySwitchType_{};
    VolumeType volumeType_{};
    int program_ = -1;
    int keySwitch_ = -1;               // the key that was pressed last
    std::optional<int> programBefore_; // a technique has chosen the program
    bool isActive_ = true;

    int volume_ = 64;
    int attack_ = 64;
    Techniques techniques_;
    std::vector<End> ends_;                 // in time
    std::map<int, Expression> expressions_; // at the start of the bars that the music comes back to
    const Expression first_ = GetExpression(); // what every song begins with
};
