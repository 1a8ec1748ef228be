#pragma once

#include "app/playback/played_controls.h"
#include "playback/player/midi_play.h"
#include "playback/player/midi_play_callback.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "sounds/midi_in_play_callback.h"
#include "transcription/midi_notation_converter.h"
#include "transcription/tempo_follower.h"

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <vector>

struct KeyboardPreferences;
class MIDIInPlay;
class Score;
class ScoreView;

// Writes down what somebody plays on the MIDI keyboard to the sound of the score: the bars fill
// behind the player, and the tempo follows. All of it is one step to undo.
class FlexiTimeInput : private MIDIInPlayCallback, private MIDIPlayCallback {
public:
    FlexiTimeInput(MIDIPlay& player, MIDIInPlay& input, const KeyboardPreferences& preferences,
                   const MIDIImportOptions& options);
    ~FlexiTimeInput();
    FlexiTimeInput(const FlexiTimeInput&) = delete;
    FlexiTimeInput& operator=(const FlexiTimeInput&) = delete;

    // On the staves that it would write, keys reach the ear too late to play to them, or not at
    // all.
    bool IsHeardLate(const ScoreView& view);
    // Where it writes: from the first selected place on, on that stave and the next selected one;
    // with nothing selected, from the start on, on the staves of the first instrument.
    // Adds the bars that a recording needs. The player begins there, with the bars of the count-in.
    BarPlace Begin(const ScoreView& view);
    void Finish();
    bool IsRecording() const { return converter_ != nullptr; }
    const std::vector<int>& GetStaves() const { return staves_; }
    bool HasTwoInstruments() const;
    // By stave. The player leaves them out.
    std::map<int, uint8_t> GetReplacedVoices() const;

private:
    // A key that is meant for where playing jumps to, and when it was struck.
    struct EarlyKey {
        MIDIInEvent event;
        int32_t ticks;
    };

    void FindStaves(const ScoreView& view);
    std::vector<int> FindFirstHands(const ScoreView& view) const;
    void OnMIDIIn(const MIDIInEvent& event) override;
    void OnPlayPosition(const PlayPosition& place, bool isLate) override;
    void OnTempoChanged(int beatsPerMinute) override;
    uint32_t GetTime(const MIDIInEvent& event) const; // of the precise clock
    std::optional<int32_t> FindPosition(uint32_t time) const;
    bool IsBeforeJump(uint32_t time) const;
    void WriteBarsBehind(int32_t position);
    void Take(const MIDIInEvent& event, int32_t position);
    void ShowWrittenBars();

    MIDIPlay& player_;
    MIDIInPlay& input_;
    const KeyboardPreferences& preferences_;
    const MIDIImportOptions& options_;
    Music* music_ = nullptr;
    std::vector<int> staves_;
    BarPlace start_;
    int32_t startPosition_ = 0;  // of the whole score
    int32_t lastPosition_ = 0;   // of a key
    int32_t meantPosition_ = 0;  // where the player was heading with it
    int32_t playedPosition_ = 0; // of the player
    PlayPosition played_;
    std::vector<EarlyKey> earlyKeys_;
    std::array<int32_t, 128> struckTimes_{}; // by key, in ms
    std::optional<PlayedControls> controls_;
    std::unique_ptr<EditContext> edit_;
    std::unique_ptr<MIDINotationConverter> converter_;
    std::unique_ptr<TempoFollower> tempo_;
};
