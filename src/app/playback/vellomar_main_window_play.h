#pragma once

#include "app/playback/flexi_time_input.h"
#include "app/playback/live_input.h"
#include "app/playback/transport_timer.h"
#include "dialogs/sounds/midi_setup_host.h"
#include "document/score_callback.h"
#include "document/time_text.h"
#include "midi/input/midi_in_remote.h"
#include "midi/sampler/sampler_manager.h"
#include "midi/system/device_watcher.h"
#include "playback/player/midi_play.h"
#include "toolwindows/transport_host.h"
#include "view/geometry/view_transform.h"

#include <memory>
#include <optional>
#include <vector>

class MIDIDeviceStreamer;
class NoteRest;
class ScoreView;
class Stave;
class TreeNode;
class VellomarMainWindow;

// The main window's play controller: menus, keys and the transport start, stop, wind and position
// the music through it. It owns the player and the devices that are heard.
class VellomarMainWindowPlay : public TransportHost,
                               public MIDISetupHost,
                               private TransportTimerCallback,
                               private MIDIPlayCallback,
                               private MIDIInRemoteCallback,
                               private SamplerManagerParent,
                               private ScoreCallback {
public:
    explicit VellomarMainWindowPlay(VellomarMainWindow& window);
    ~VellomarMainWindowPlay() override;

    void Load(const TreeNode& preferences);
    void Store(TreeNode& preferences) const;
    void AcquireDevices(); // at the start, and when the editor comes to the front
    void ReleaseDevices(); // when another program does
    void TellOfFailedDevice();
    void ShowDevices(); // the dialog
    void ShowSoundSets();
    // Gives the staves of a score that comes to this machine sounds that it has. Asks before it
    // changes what somebody chose.
    void ChooseSoundsOf(OpenScore& score, bool mayAsk);

    void TestOutput(int32_t port, const MIDIPatch& patch, uint16_t channels) override;
    void TestSound(int32_t port, int channel, const MIDIPatch& sound) override;
    bool RescanDevices() override;
    bool OpenInput() override;
    void AddInputListener(MIDIInPlayCallback& listener) override {
        liveInput_.GetInput().AddListener(listener);
    }
    void RemoveInputListener(MIDIInPlayCallback& listener) override {
        liveInput_.GetInput().RemoveListener(listener);
    }
    bool IsThru() const override { return liveInput_.IsThru(); }
    void SetThru(bool isOn) override { liveInput_.SetThru(isOn); }
    DeviceOwnership GetOwnership() const override { return ownership_; }
    bool PlaysInBackground() const override { return playsInBackground_; }
    void SetOwnership(DeviceOwnership ownership, bool playsInBackground) override;

    PlaybackPreferences& GetPlaybackPreferences() override { return preferences_; }
    KeyboardPreferences& GetKeyboardPreferences() override;
    SamplerOptions GetSamplePlayerOptions() const override;
    void SetSamplePlayerOptions(const SamplerOptions& options) override;
    int CountSamplePlayerSlots() const override;

    const TransportState& GetTransportState() const override { return state_; }
    OpenScore* GetPlayedScore() const override { return score_; }
    ScoreView* GetPlayedView() const { return view_; }
    bool IsPlaying() const override { return !IsStopped() && !IsPaused(); }
    bool IsStopped() const { return player_.GetState() == PlayerState::Stopped; }
    bool IsPaused() const { return player_.GetState() == PlayerState::Paused; }
    PlayPosition GetPlayPosition() const override;

    void Play() override;
    void Stop() override;
    void SetWindMode(WindMode mode) override;
    void SetSpeed(int percent) override;
    void SetTime(int64_t time) override;
    void MoveTo(const PlayPosition& place) override;
    void GoToStart() override;
    void GoToEnd() override;
    void PreviewSound(int staveIndex) override;

    // Of the menu Play. False: it is another command.
    bool DoCommand(int command);
    static bool IsPlayCommand(int command);

    // In all its views. While nothing plays, only if the user wants to see it.
    void ShowLineOf(OpenScore& score) const;
    void PlayNotes(const NoteRest& chord, const Music& music, const Stave& stave, int bar);
    void PlayDrum(int stave, uint8_t key); // of the current view's score; -1: the click's
    MIDIPlay& GetPlayer() override { return player_; }
    MIDIInPlay& GetKeyboard() override { return liveInput_.GetInput(); }
    MIDIInRemote& GetRemoteControl() override { return remote_; }
    LiveInput& GetLiveInput() { return liveInput_; }

    void ActiveViewChanged(ScoreView* view);
    void ViewPartChanged(const ScoreView& view);
    void ViewClosing(const ScoreView& view);
    void ScoreClosing(const OpenScore& score);

    void AddTransportListener(TransportHostCallback& listener) override;
    void RemoveTransportListener(TransportHostCallback& listener) override;

private:
    void OnWinding(int milliseconds) override;
    bool OnRemoteCommand(const RemoteCommand& command) override;
    bool OnTransportCommand(const RemoteCommand& command);
    void OnPlayStateChanged(PlayerState before, PlayerState now) override;
    void OnPlayPosition(const PlayPosition& place, bool isLate) override;
    void OnPlayTime(int64_t time) override;
    void OnSlotChanged(int slot, int parameter, int value) override;
    void ScoreChanged(const EditContext& edit) override;
    void UpdateMix();
    void UpdateReverb();

    struct CommandHandler {
        int command;
        void (VellomarMainWindowPlay::*handler)();
    };
    static const CommandHandler kHandlers[];
    void PlayOrStop();
    void Record(); // or ends it
    void FinishRecording();
    void ChooseFlexiTimeOptions();
    bool MayRecord() const;
    bool MayBeHeardLate();
    void Rewind() { SetWindMode(WindMode::Rewind); }
    void FastForward() { SetWindMode(WindMode::FastForward); }
    void StopWinding() { SetWindMode(WindMode::Normal); }
    void StepForward() { Step(kStep); }
    void StepBack() { Step(-kStep); }
    // From the line, wherever playing stands now; and from what is selected.
    void PlayFromLine();
    void PlayFromSelection();
    void MoveLineToSelection();
    bool FollowSelection(); // false: nothing that is played is selected
    void ResetSounds();

    static constexpr int64_t kStep = kTimePerSecond / 5;
    int64_t GetLineTime() const;
    void Step(int64_t time);
    void SetTransportState(const TransportState& state);
    void TakeView(ScoreView* view);
    void ShowSpeedOfScore();
    void SwitchSamplePlayer();
    void LoadSamples(const std::vector<int>& staves); // all of them without a list
    void StartPlaying();
    void StartPlayer(MIDIPlay::Range range);
    std::vector<int> GetPlayedStaves() const;
    bool FindSelectionStart(PlayPosition& place) const;
    void SetPosition(const PlayPosition& place, int64_t time);
    void ShowLine(bool follows);
    BarPlace GetPlaceToShow(const BarPlace& line) const;
    void BeginFollowing();
    void EndFollowing();
    void GoBackToLine();
    bool OpenDevices(int32_t testedPort = -1); // tells the user when it can't
    bool OpenOutputs(int32_t testedPort = -1);
    void TellOfFailure(int message);
    void OpenKeyboard();   // and what it is heard on; tells the user, too
    void DevicesChanged(); // some have come or gone
    void OutputsChanged(); // or their sounds: tells the scores and those who show them
    // The user is asked only where nobody has answered yet.
    void ChooseSoundsOf(const OpenScore& score, std::optional<bool>& isWanted);

    VellomarMainWindow& window_;
    PlaybackPreferences& preferences_;
    MIDIPlay player_;
    std::unique_ptr<MIDIDeviceStreamer> streamer_;
    LiveInput liveInput_;
    FlexiTimeInput recorder_;
    MIDIInRemote remote_{liveInput_.GetInput()};
    DeviceWatcher watcher_{[this] { DevicesChanged(); }};
    bool hasSilentOutput_ = false;   // one that is to be heard could not be opened
    bool hasDevicesToCheck_ = false; // when the music has ended, or the dialog
    bool isShowingDevices_ = false;
    bool isInFront_ = false; // before other programs, as far as devices are concerned
    TransportTimer timer_{*this};

    TransportState state_;
    std::vector<TransportHostCallback*> listeners_;
    OpenScore* score_ = nullptr; // that is played or was played last
    ScoreView* view_ = nullptr;  // of it
    ZoomSetting zoomBefore_;     // of the part in the view, while that follows the music
    PartSelection followedPart_;
    bool sendsReverb_ = true; // the score, to its devices

    DeviceOwnership ownership_ = DeviceOwnership::Foreground;
    bool playsInBackground_ = false;
    bool hasToldOfFailure_ = false;
};
