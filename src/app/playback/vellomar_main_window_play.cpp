/*
 * Runs playback for the main window: it ties one score and one view of it to the player, the
 * devices and the live input. Commands, buttons and edits come in here; the player does the work
 * and reports back through OnPlayStateChanged, where the transport, the observers and the recorder
 * are brought into line. TakeView must have set the score before anything plays, and it stops the
 * old one first. Playing and recording both start through StartPlayer, which undoes its
 * preparations when the player does not start. state_ holds what the listeners are shown, the
 * speed included.
 */
#include "app/playback/vellomar_main_window_play.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "commands/command.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "document/open_score.h"
#include "document/score.h"
#include "midi/streamer/midi_device_streamer.h"
#include "midi/system/midi_exceptions.h"
#include "platform/sound/audio.h"
#include "platform/synth/heard_synthesiser.h"
#include "playback/player/stave_mix.h"
#include "playback/states/play_state_cache.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "sounds/midi_connections.h"
#include "sounds/midi_equipment.h"
#include "sounds/sound_settings.h"
#include "texts/application.h"
#include "texts/midi_devices.h"
#include "texts/sounds.h"
#include "view/score_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// Of the score's time code, rounded up: a frame is never told before it begins.
int64_t GetFramePeriod(const MusicOptions& rules) {
    const auto type = static_cast<TimecodeFrameType>(rules.GetTimeCodeFrameRate());
    return static_cast<int64_t>(std::ceil(kTimePerSecond / FrameRateOf(type)));
}

// Only of sounds that the program makes itself is the latency known.
bool OwnSynthesiserPlays() {
    return std::ranges::any_of(GetEquipment().GetOutputs(), [](const auto& output) {
        return output->isAudible && output->latency > 0;
    });
}

// Once: the usual sounds play in its place, if the machine has them.
void TellOfMissingFont(VellomarMainWindow& window) {
    static bool hasTold = false;
    platform::HeardSynthesiser& synthesiser = platform::HeardSynthesiser::Get();
    const bool isSilent = synthesiser.LacksSounds();
    // The flag is set only when something was told, so a font that goes missing later is still
    // reported once.
    if (hasTold || (!isSilent && !synthesiser.LacksChosenFont())) return;
    hasTold = true;
    window.ShowMessage(isSilent
                           ? ResId(Texts::NoSoundsForPlayback).GetString()
                           : String(ResId(Texts::CannotLoadSounds), GetSoundFontSetting().path));
}

// Once: a machine without a sound device seldom gets one.
void TellOfSilence(VellomarMainWindow& window) {
    static bool hasTold = false;
    if (hasTold || platform::CanBeHeard()) return;
    hasTold = true;
    window.ShowMessage(ResId(Texts::NoSoundDevice).GetString());
}

} // namespace

// The members are built in the order of the class: the player, then the streamer that is given it,
// then the live input that uses the streamer, then the recorder that uses the player and the live
// input. Moving them in the header would hand out references to objects not yet built.
VellomarMainWindowPlay::VellomarMainWindowPlay(VellomarMainWindow& window)
    : window_(window), preferences_(window.GetPreferences().playback), player_(preferences_),
      streamer_(std::make_unique<MIDIDeviceStreamer>(player_)),
      liveInput_(window, window.GetObservers(), *streamer_, window.GetPreferences().keyboard,
                 window.GetPreferences().midi.notation),
      recorder_(player_, liveInput_.GetInput(), window.GetPreferences().keyboard,
                window.GetPreferences().midi) {
    remote_.AddRemoteListener(*this);
    player_.SetOutput(*streamer_);
    player_.AddCallback(window_.GetSamplePlayer());
    window_.GetSamplePlayer().SetParent(this);
    player_.AddCallback(*this);
}

// The callback is removed before TakeView stops the music, so OnPlayStateChanged does not run in a
// controller that is going away. The devices stay open until the player has stopped.
VellomarMainWindowPlay::~VellomarMainWindowPlay() {
    timer_.Stop();
    window_.GetSamplePlayer().SetParent(nullptr);
    liveInput_.Close();
    player_.RemoveCallback(*this);
    TakeView(nullptr);
    streamer_->CloseDevices();
}

// --- Commands -----------------------------------------------------------------------------------

const VellomarMainWindowPlay::CommandHandler VellomarMainWindowPlay::kHandlers[] = {
    {Command::Play, &VellomarMainWindowPlay::PlayOrStop},
    {Command::PlayOrStop, &VellomarMainWindowPlay::PlayOrStop},
    {Command::Stop, &VellomarMainWindowPlay::Stop},
    {Command::Rewind, &VellomarMainWindowPlay::Rewind},
    {Command::FastForward, &VellomarMainWindowPlay::FastForward},
    {Command::RecordInFlexiTime, &VellomarMainWindowPlay::Record},
    {Command::FlexiTimeOptions, &VellomarMainWindowPlay::ChooseFlexiTimeOptions},
    {Command::StopRewinding, &VellomarMainWindowPlay::StopWinding},
    {Command::StopFastForward, &VellomarMainWindowPlay::StopWinding},
    {Command::GoToStart, &VellomarMainWindowPlay::GoToStart},
    {Command::GoToEnd, &VellomarMainWindowPlay::GoToEnd},
    {Command::StepForwardInTime, &VellomarMainWindowPlay::StepForward},
    {Command::StepBackInTime, &VellomarMainWindowPlay::StepBack},
    {Command::PlayFromPlaybackLine, &VellomarMainWindowPlay::PlayFromLine},
    {Command::PlayFromSelection, &VellomarMainWindowPlay::PlayFromSelection},
    {Command::MovePlaybackLineToSelection, &VellomarMainWindowPlay::MoveLineToSelection},
    {Command::ResetSounds, &VellomarMainWindowPlay::ResetSounds},
};

bool VellomarMainWindowPlay::IsPlayCommand(int command) {
    return std::any_of(std::begin(kHandlers), std::end(kHandlers),
                       [&](const CommandHandler& each) { return each.command == command; });
}

// True means that the command belongs to this menu, even if its handler had nothing to do. There
// may still be no score after TakeView; a handler must cope with that.
bool VellomarMainWindowPlay::DoCommand(int command) {
    for (const CommandHandler& each : kHandlers) {
        if (each.command != command) continue;
        if (!score_) TakeView(window_.GetCurrentView());
        (this->*each.handler)();
        return true;
    }
    return false;
}

// Only forward playing is stopped. From a pause Play resumes, and in a rewind it turns back to
// playing forward.
void VellomarMainWindowPlay::PlayOrStop() {
    if (player_.GetState() == PlayerState::Playing)
        Stop();
    else
        Play();
}

// --- The played score ---------------------------------------------------------------------------

void VellomarMainWindowPlay::TakeView(ScoreView* view) {
    // Another view of the same score changes only view_; the music plays on.
    if (view == view_) return;
    OpenScore* const score = view ? window_.GetScores().FindOf(*view) : nullptr;
    if (score != score_) {
        // Stopped while score_ and view_ still name the old score, so that the observers told of
        // the end get the right view. view_ changes last for the same reason.
        Stop();
        player_.AttachScore(nullptr);
        if (score_) score_->GetScore().RemoveListener(*this);
        score_ = score;
        if (score_) {
            score_->GetScore().AddListener(*this);
            player_.AttachScore(&score_->GetMusic());
            UpdateReverb();
        }
        SwitchSamplePlayer();
        ShowSpeedOfScore();
    }
    view_ = view;
}

// The speed is kept with the score, so it changes when another one is taken; without a score 100
// is shown.
void VellomarMainWindowPlay::ShowSpeedOfScore() {
    constexpr int kAsWritten = 100;
    const int speed = score_
                          ? score_->GetMusic().GetPlaybackData().options.GetPlaybackTempoPercent()
                          : kAsWritten;
    SetTransportState({state_.isPlaying, state_.wind, speed});
}

void VellomarMainWindowPlay::SwitchSamplePlayer() {
    SamplerManager& sampler = window_.GetSamplePlayer();
    sampler.ScoreSwitched();
    if (score_) SamplerManager::UseSoundsOf(score_->GetMusic());
    const bool isUsed = score_ && SamplerManager::IsUsedBy(score_->GetMusic());
    if (isUsed && sampler.GetOptions().loadsSoundsWithScore) LoadSamples({});
}

void VellomarMainWindowPlay::LoadSamples(const std::vector<int>& staves) {
    const PerformanceOrder& order = score_->GetScoreDataCache()->GetOrder();
    window_.GetSamplePlayer().PrepareSounds(score_->GetMusic(), order, player_.GetTraces(), staves);
}

// While a score plays, going to another of its views leaves the played view as it is. Going to a
// view of another score stops the music, by way of TakeView.
void VellomarMainWindowPlay::ActiveViewChanged(ScoreView* view) {
    if (!view) return;
    const bool isSameScore = score_ && window_.GetScores().FindOf(*view) == score_;
    if (!isSameScore || !IsPlaying()) TakeView(view);
}

void VellomarMainWindowPlay::ViewClosing(const ScoreView& view) {
    if (&view != view_) return;
    Stop();
    TakeView(nullptr);
}

void VellomarMainWindowPlay::ScoreClosing(const OpenScore& score) {
    if (&score == score_) TakeView(nullptr);
}

// Edits of the music end its playing; those in the mixer are heard at once.
void VellomarMainWindowPlay::ScoreChanged(const EditContext& edit) {
    if (recorder_.IsRecording()) return; // its bars are played already
    const ChangedBars& changes = edit.Changes();
    // New staves get their connections before the player and the mix look at them.
    ConnectNewStaves(score_->GetMusic());
    player_.ScoreChanged(changes);
    // An edit that leaves the played music alone may still come from the mixer, so its settings
    // are sent again.
    if (!changes.PlaybackChanged()) UpdateMix();
    UpdateReverb();
    if (!changes.StavePlaybackChanged() || !SamplerManager::IsUsedBy(score_->GetMusic())) return;
    LoadSamples({});
    window_.GetObservers().OutputsChanged(); // staves may have other slots
}

void VellomarMainWindowPlay::OnSlotChanged(int slot, int parameter, int value) {
    SamplerManager& sampler = window_.GetSamplePlayer();
    if (!score_ || !sampler.StoreSlotChange(score_->GetMusic(), slot, parameter, value)) return;
    score_->GetScore().SetModified(true);
    window_.GetObservers().OutputsChanged(); // the mixer shows it
}

void VellomarMainWindowPlay::UpdateReverb() {
    const bool sendsReverb = score_->GetMusic().GetPlaybackData().options.GetSendReverbData();
    // Only the step from sending to not sending ends the reverb: true to false calls EndReverb,
    // false to false does not. As sendsReverb_ starts true, a first score without reverb data ends
    // it once.
    if (std::exchange(sendsReverb_, sendsReverb) && !sendsReverb) player_.EndReverb();
}

void VellomarMainWindowPlay::UpdateMix() {
    player_.UpdateStaveOutputs();
    for (int i = kClickStave; i < score_->GetMusic().GetNumStaves(); ++i)
        player_.SendStaveMix(i);
    liveInput_.Update();
    window_.GetSamplePlayer().ApplyStaveMix(score_->GetMusic());
}

// --- Playing ------------------------------------------------------------------------------------

PlayPosition VellomarMainWindowPlay::GetPlayPosition() const {
    if (!score_) return {1, 1, 0};
    PlayPosition place = score_->GetCurrentPosition()->position;
    const PerformanceOrder& order = score_->GetScoreDataCache()->GetOrder();
    if (place.playedBar <= 0) return order.GetStart();
    // Since then, edits can have brought repeats or taken bars away.
    const bool isThere =
        place.playedBar < order.GetCount() && order[place.playedBar].bar == place.bar;
    // If place 12 was bar 8 and a repeat is taken out, order[12] may be another bar; then bar 8 is
    // looked up anew. If it is gone as well, the start is used.
    if (!isThere) place.playedBar = order.Find(place.bar);
    return place.playedBar > 0 ? place : order.GetStart();
}

// While it already plays forward, nothing happens. Reversed is a rewind of playing music:
// SetWindMode turns the direction and restores the speed.
void VellomarMainWindowPlay::Play() {
    switch (player_.GetState()) {
    case PlayerState::Paused:
        return player_.Resume();
    case PlayerState::Reversed:
        return SetWindMode(WindMode::Normal);
    case PlayerState::Stopped:
        return StartPlaying();
    default:
        return;
    }
}

void VellomarMainWindowPlay::StartPlaying() {
    if (ScoreView* const current = window_.GetCurrentView()) TakeView(current);
    if (!score_ || score_->GetMusic().GetNumStaves() == 0) return;
    if (view_ && !window_.GetObservers().MayStartPlayback(*view_)) return;
    OpenDevices(); // without any, the line moves on in silence
    if (OwnSynthesiserPlays()) {
        TellOfSilence(window_);
        TellOfMissingFont(window_);
    }

    ScoreDataCache& times = *score_->GetScoreDataCache();
    MIDIPlay::Range range;
    range.from = GetPlayPosition();
    const bool isPastEnd = range.from.playedBar >= times.GetOrder().GetCount() ||
                           times.TimeOfPosition(range.from) >= times.EndTime();
    if (isPastEnd) range.from = times.GetOrder().GetStart();
    range.staves = GetPlayedStaves();
    StartPlayer(range);
}

// The caller sets where to begin and which staves; this adds the start time and the frame period.
// The transport state has to be set before the player starts, because the speed handed to it is
// read from there.
void VellomarMainWindowPlay::StartPlayer(MIDIPlay::Range range) {
    const PlayingOptions& options = score_->GetMusic().GetPlaybackData().options;
    ScoreDataCache& times = *score_->GetScoreDataCache();
    range.startTime = times.TimeOfPosition(range.from);
    range.framePeriod = GetFramePeriod(score_->GetMusic().GetEngravingRules());
    SetPosition(range.from, range.startTime);

    SetTransportState({true, state_.wind, options.GetPlaybackTempoPercent()});
    LoadSamples(range.staves);
    BeginFollowing();
    bool hasStarted = false;
    try {
        hasStarted = player_.Play(times.GetOrder(), range, state_.speedPercent);
    } catch (const InterruptException&) {
        window_.ShowMessage(ResId(Texts::CannotOpenMIDIOutput).GetString());
    }
    // An exception and a plain false end the same way. FinishRecording runs here for ordinary
    // playing too, so it must do no harm when nothing was recorded.
    if (hasStarted) return;
    FinishRecording();
    EndFollowing();
    SetTransportState({false, WindMode::Normal, state_.speedPercent});
}

// A passage that is selected plays alone, and a part with its own staves.
std::vector<int> VellomarMainWindowPlay::GetPlayedStaves() const {
    // An empty list means all staves. Of four staves with 0 and 1 in the part, the result is {0,
    // 1}; with a range on stave 1 it is {1}. In a view of all four without a range the list has
    // four entries and is cleared.
    const Music& music = score_->GetMusic();
    const PartSelection& part = view_->GetPart();
    const MusicSelectionList& selection = music.GetSelectionList();
    std::vector<int> staves, selected;
    for (int i = 0; i < music.GetNumStaves(); ++i) {
        if (!music.GetParts().IsStaveInPart(part.part, music.GetStaveAt(i))) continue;
        staves.push_back(i);
        if (selection.IsRange() && selection.GetRange().ContainsStave(i, music, part))
            selected.push_back(i);
    }
    if (!selected.empty()) staves = selected; // else it is in other parts
    if (static_cast<int>(staves.size()) == music.GetNumStaves()) staves.clear();
    return staves;
}

void VellomarMainWindowPlay::Stop() {
    // The timer stops first, so that no tick winds on. The state is set here too, since a player
    // that was not running may have no change to report; if OnPlayStateChanged has done it
    // already, the equal state ends in SetTransportState.
    timer_.Stop();
    player_.Stop();
    SetTransportState({false, WindMode::Normal, state_.speedPercent});
}

void VellomarMainWindowPlay::PlayNotes(const NoteRest& chord, const Music& music,
                                       const Stave& stave, int bar) {
    // A pause does not count as playing, so notes can sound in it.
    if (!window_.GetCurrentView() || IsPlaying()) return;
    TakeView(window_.GetCurrentView());
    if (player_.GetScore() != &music || !OpenDevices()) return;
    // A text at the same place counts too.
    const auto behind = static_cast<int16_t>(chord.Position() + 1);
    const int index = music.GetStaveNumber(stave);
    player_.PlayNoteRestNow(chord, score_->GetPlayStateCache()->GetPlayState(index, bar, behind));
}

void VellomarMainWindowPlay::PlayDrum(int stave, uint8_t key) {
    if (!window_.GetCurrentView() || IsPlaying()) return;
    TakeView(window_.GetCurrentView());
    if (OpenDevices()) player_.PreviewSound(stave, key);
}

void VellomarMainWindowPlay::PreviewSound(int staveIndex) {
    if (IsPlaying() || OpenDevices()) player_.PreviewSound(staveIndex);
}

void VellomarMainWindowPlay::ResetSounds() {
    streamer_->ResetSounds();
}

// Starting suspends the step-time input, and it resumes only at Stopped, not in a pause. Observers
// get a finish at the pause and another when the paused music is stopped, so they must bear two in
// a row.
void VellomarMainWindowPlay::OnPlayStateChanged(PlayerState before, PlayerState now) {
    if (before == PlayerState::Stopped) window_.GetStepTimeInput().Suspend();
    if (before == PlayerState::Stopped && view_) window_.GetObservers().PlaybackStarted(*view_);
    // In a pause the score can be looked at and edited; an edit ends the playing.
    if (now == PlayerState::Paused) {
        SetTransportState({false, WindMode::Normal, state_.speedPercent});
        EndFollowing();
        if (view_) window_.GetObservers().PlaybackFinished(*view_);
        return;
    }
    // Resuming also clears a wind mode that was set during the pause, as SetWindMode then changed
    // only the state.
    if (before == PlayerState::Paused && now != PlayerState::Stopped) {
        SetTransportState({true, WindMode::Normal, state_.speedPercent});
        BeginFollowing();
        window_.GetObservers().PlaybackStarted(*view_);
    }
    if (now != PlayerState::Stopped) return;
    if (recorder_.IsRecording()) {
        FinishRecording();
        if (view_) window_.GetObservers().RecordingFinished(*view_);
    }
    window_.GetStepTimeInput().Resume();
    // The music can also end by itself, without Stop, so the timer and the state are put right
    // here as well.
    timer_.Stop();
    SetTransportState({false, WindMode::Normal, state_.speedPercent});
    EndFollowing();
    GoBackToLine();
    if (view_) window_.GetObservers().PlaybackFinished(*view_);
    // Last, because a change of devices was held back while the music played.
    if (hasDevicesToCheck_) DevicesChanged();
}
