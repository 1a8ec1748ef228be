#pragma once

#include "playback/libraries/library_playback.h"
#include "playback/order/performance_order.h"
#include "playback/player/equipment_outputs.h"
#include "playback/player/held_keys.h"
#include "playback/player/midi_play_callback.h"
#include "playback/player/play_output.h"
#include "playback/player/time_code_sender.h"
#include "playback/states/traced_bars.h"

#include <array>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <vector>

class MIDIRenderer;
class Music;
class NoteRest;
class StavePlayState;

// Plays a score: renders it bar by bar, a few bars ahead of the sound, and gives the bars as blocks
// of events to an output.
class MIDIPlay : public PlayOutputListener {
public:
    explicit MIDIPlay(const PlaybackPreferences& preferences); // they have to outlive it
    MIDIPlay(const MIDIPlay&) = delete;
    MIDIPlay& operator=(const MIDIPlay&) = delete;
    ~MIDIPlay() override;

    // Has to be set before anything is played, and to outlive the player.
    void SetOutput(PlayOutput& output) { output_ = &output; }
    PlayOutput& GetOutput() const { return *output_; }

    // The score has to stay until it is detached or another one is attached; both stop the player.
    void AttachScore(const Music* music);
    const Music* GetScore() const { return music_; }
    const TracedBars& GetTraces() { // of the attached score
        traces_->Update();
        return *traces_;
    }
    // After every edit. Those of what playback has interpreted end playing, since the music at hand
    // may have gone.
    void ScoreChanged(const ChangedBars& changes);

    struct Range {
        PlayPosition from;
        std::optional<PlayPosition> until;   // without one, to the end of the order
        std::optional<uint32_t> endTime;     // ms, as if played at speed 100
        std::vector<int> staves;             // that sound; none: all of them
        std::map<int, uint8_t> silentVoices; // by stave
        int64_t startTime = 0;               // on the score's clock, in 10 microseconds
        int64_t framePeriod = 0;             // how often OnPlayTime comes; 0: never
        int countInBars = 0;                 // of clicks, before the music begins
        std::optional<bool> hasClick;        // without a value, the mixer tells whether it is heard
    };
    // False when there is nothing to play from there on.
    bool Play(const PerformanceOrder& order, const Range& range, int speedPercent);
    void Stop();
    void Pause();
    void Resume();
    // While it plays. Backwards, whole bars are played one before the other.
    void SetDirection(bool isReverse);
    void SetSpeed(int percent);
    int GetSpeed() const { return speedPercent_; }

    // What is heard at a time of the precise clock, in milliseconds: the place where the music
    // starts, as long as it is counted in.
    bool IsCountingIn(uint32_t time) const { return GetTicksAt(time) < countIn_; }
    PlayPosition GetPositionAt(uint32_t time) const;
    PlayPosition GetPositionAfter(PlayPosition place, int32_t ticks) const; // as it is played
    int32_t GetTicksAt(uint32_t time) const { return output_->TicksAt(time) + firstTime_; }

    // Sends again which staves sound, after somebody muted one or changed what is selected.
    void UpdateStaveOutputs();
    // And the volume and place of one, or of the click (-1).
    void SendStaveMix(int staveIndex);
    // When the score has stopped to send any: the devices would keep what they have.
    void EndReverb();
    // Lets the sound of a stave, or that of the click (-1), be heard: alone, or in the music that
    // plays.
    static constexpr uint8_t kMiddleC = 60;
    void PreviewSound(int staveIndex, uint8_t key = kMiddleC);
    void SetStaves(std::vector<int> staves);

    // Lets a chord be heard at once, with the sound that its stave has come to.
    void PlayNoteRestNow(const NoteRest& chord, StavePlayState state);

    void AddCallback(MIDIPlayCallback& callback) { callbacks_.push_back(&callback); }
    void RemoveCallback(MIDIPlayCallback& callback);
    TimeCodeSender& GetTimeCodeSender() { return timeCode_; }

    PlayerState GetState() const override { return state_; }
    void OnBlockPlayed(const EventBlock::Label& block) override;
    void OnPosition(int playedBar, int bar, int position, bool isLate) override;
    void OnEndOfRange() override { Stop(); }
    void OnTimeCode(int64_t time, bool isLate) override;
    void ReportTempo(float beatsPerMinute) override;
    void OnStaveLevel(int staveIndex, int level) override;
    void OnBarStart(int32_t) override {}
    void OnBarEnd(int32_t) override {}

private:
    static constexpr int kRingSize = 10;
    static constexpr int kBlocksAhead = 5;

    // A played bar whose events wait until later ones can bring no more.
    struct RenderedBar {
        int entry;
        int32_t end; // tick
    };

    // What the mixer has told the devices about a stave.
    struct SentMix {
        int volume = 0;
        int pan = 0; // as a controller has it
        OutputAddress address;
    };

    template <typename Call>
    void Tell(Call call);
    void SetState(PlayerState state);

    void Start(int firstEntry);
    void StartRendering(const std::vector<PerformanceOrderEntry>& order, int first,
                        int16_t position, int countInBars = 0);
    void SendEarlyMessages();
    void ReleaseKeys(const HeldKeys& keys);
    bool RenderNextBar(int16_t startPosition = kBarStart);
    bool IsFirstBarComplete() const;
    void MakeBlock(EventBlock& block);
    void SubmitBlocks();
    void ReachEnd();
    StaveOutput GetStaveOutput(int staveIndex) const;
    bool HasClick() const;
    SentMix GetMix(int staveIndex) const;

    const PlaybackPreferences& preferences_;
    PlayOutput* output_ = nullptr;
    const Music* music_ = nullptr;
    std::unique_ptr<EquipmentOutputs> outputs_;
    std::unique_ptr<TracedBars> traces_;
    const LibraryPlayback libraries_;
    std::unique_ptr<PreparedLibraries> preparedLibraries_; // while the score plays
    std::unique_ptr<MIDIRenderer> renderer_;

    PerformanceOrder order_;
    Range range_;
    std::vector<int> entries_; // of the order, as the renderer counts them: backwards in reverse

    struct RingSlot {
        EventBlock block;
        int32_t rest = 0; // ticks from its last event to the end of its bar
        HeldKeys keys;    // that are down after it
    };
    std::array<RingSlot, kRingSize> ring_;
    int blocksMade_ = 0;
    int blocksPlayed_ = 0;
    std::deque<RenderedBar> rendered_;
    int32_t countIn_ = 0;   // ticks
    int32_t firstTime_ = 0; // tick at which the output began: grace notes can come before 0
    int32_t lastTime_ = 0;  // tick of the last event that went into a block
    HeldKeys keys_;         // that are down after it
    std::map<int, SentMix> sentMixes_; // by stave: what the devices know already
    PlayPosition place_;               // that was heard last

    PlayerState state_ = PlayerState::Stopped;
    PlayerState pausedState_ = PlayerState::Playing;
    int speedPercent_ = 100;
    int tempo_ = 0; // as it was told last

    std::vector<MIDIPlayCallback*> callbacks_;
    TimeCodeSender timeCode_;
};
