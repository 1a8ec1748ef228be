// What the editor's window has to do with playback; the rest lies with its play controller.

#include "app/application/vellomar_application.h"
#include "app/files/score_films.h"
#include "app/mainwindow/tool_window_list.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/audio_export_command.h"
#include "app/playback/vellomar_main_window_play.h"
#include "commands/command.h"
#include "core/resources/res_id.h"
#include "core/settings/settings.h"
#include "core/tree/tree_node.h"
#include "dialogs/sounds/gpo_playback_settings_dialog.h"
#include "midi/sampler/sampler_manager.h"
#include "midi/system/win_midi_sys.h"
#include "sounds/midi_equipment.h"
#include "texts/midi.h"
#include "texts/midi_devices.h"
#include "texts/sample_player.h"
#include "toolwindows/video_window.h"

#include <utility>

// The order matters: LoadEquipment uses samplePlayer_, and play_ and films_ come after the MIDI
// system and the equipment. Until this has run, play_ and films_ are null, so the methods below
// that use them unchecked may be called only afterwards.
void VellomarMainWindow::StartPlayback() {
    VellomarApplication::StartupLog(u"Initialising MIDI system");
    CreateMIDISystem();
    VellomarApplication::StartupLog(u"Initialising Sampler");
    samplePlayer_ = std::make_unique<SamplerManager>(preferences_.playback, GetHandle());
    LoadEquipment();
    LoadSynthesiser();
    VellomarApplication::StartupLog(u"Creating Vellomar Play manager");
    play_ = std::make_unique<VellomarMainWindowPlay>(*this);
    films_ = std::make_unique<ScoreFilms>(*this);
    const TreeNode* const preferences =
        VellomarApplication::Get().GetSettings().FindUser(u"Preferences");
    // Without stored preferences it gets an empty node, so that loading always runs.
    play_->Load(preferences ? *preferences : TreeNode());
}

// The editor plays on without it.
void VellomarMainWindow::CheckSamplePlayer() {
    switch (samplePlayer_->GetStatus()) {
    case SamplerManager::Status::LoadFailed:
        return notAgainMessages_.ShowNotAgainMessage(ResId(Texts::CannotStartSampler).GetString());
    case SamplerManager::Status::WrongVersion:
        return notAgainMessages_.ShowNotAgainMessage(
            ResId(Texts::SamplerVersionUnsuitable).GetString());
    // Any other status passes without a message.
    default:
        return;
    }
}

// At the first start everybody sees them, later those who have a new one or miss one that they
// chose.
void VellomarMainWindow::CheckDevices() {
    // Reads the flag and clears it in one step, so that once the preferences are saved the next
    // start no longer counts as the first.
    const bool isFirstStart = std::exchange(preferences_.equipmentShownAtStart, false);
    // Evaluated from left to right: the first start shows the devices without a question, and
    // without news nobody is asked.
    if (isFirstStart || (GetEquipment().HasNews() &&
                         notAgainMessages_.AskYesNoNotAgain(
                             ResId(Texts::DevicesHaveChanged).GetString(), u"MIDIDevices", true)))
        play_->ShowDevices();
}

// RefreshViews calls this for each score; without play_ there is no line to show and nothing
// happens.
void VellomarMainWindow::ShowPlaybackLine(OpenScore& score) const {
    if (play_) play_->ShowLineOf(score);
}

// Counterpart of OnAppDeactivated. Both check play_, as the program may be activated or left
// before StartPlayback has made it.
void VellomarMainWindow::OnAppActivated() {
    if (play_) play_->AcquireDevices();
}

void VellomarMainWindow::OnAppDeactivated() {
    if (play_) play_->ReleaseDevices();
}

bool VellomarMainWindow::IsPlaybackActive() const {
    return play_ && play_->IsPlaying();
}

// Unlike IsPlaybackActive, this needs play_ to exist.
const ScoreView* VellomarMainWindow::GetPlayedView() const {
    return play_->GetPlayedView();
}

// The last argument has no influence on what is played.
void VellomarMainWindow::PlayNotes(const NoteRest& chord, const Music& music, const Stave& stave,
                                   int bar, bool) {
    play_->PlayNotes(chord, music, stave, bar);
}

void VellomarMainWindow::PlayDrum(int stave, uint8_t key) {
    play_->PlayDrum(stave, key);
}

void VellomarMainWindow::ExportAudio() {
    if (currentScore_) ExportAudioOf(*currentScore_, *play_, folders_.GetScores(), *this);
}

void VellomarMainWindow::ShowMIDIDevices() {
    play_->ShowDevices();
}

void VellomarMainWindow::ShowSoundSets() {
    play_->ShowSoundSets();
}

void VellomarMainWindow::ShowSampleLibrarySettings() {
    PlaybackPreferences& preferences = preferences_.playback;
    GPOPlaybackSettingsDialog dialog(this, preferences.gpo);
    // Cancelling leaves the stored settings as they were.
    if (!dialog.DoModal()) return;
    preferences.gpo = dialog.GetSettings();
    // The settings are kept even while library playback is off; the message tells users why they
    // hear no difference.
    if (!preferences.usesLibraryPlayback)
        ShowMessage(ResId(Texts::LibrariesAreNotPlayed).GetString());
}

// --- Films ---

VideoClip* VellomarMainWindow::GetFilm(const OpenScore& score) const {
    // Null when the score has no film; HasFilm relies on that.
    return films_->Find(score);
}

bool VellomarMainWindow::HasFilm() const {
    return currentScore_ && GetFilm(*currentScore_);
}

// The list must hold a window under Command::Video, and it must be a VideoWindow: neither the
// pointer nor the cast is checked.
static VideoWindow& GetVideoWindow(const ToolWindowList& windows) {
    return static_cast<VideoWindow&>(*windows.Find(Command::Video));
}

void VellomarMainWindow::ShowVideoWindow() {
    VideoWindow& window = GetVideoWindow(*toolWindows_);
    // A window that is already visible is left alone.
    if (!window.IsVisible()) toolWindows_->SetShown(window, true);
}

void VellomarMainWindow::AddOrRemoveFilm() {
    if (currentScore_) films_->AddOrRemove(*currentScore_);
}

// With the zoom as a template argument, each size becomes a member function without parameters.
template <VideoClip::Zoom zoom>
void VellomarMainWindow::ShowFilmAt() {
    ShowVideoWindow();
    GetVideoWindow(*toolWindows_).SetSizeMode(zoom);
}
// The template is defined in this source file only, so each zoom used elsewhere must be
// instantiated here; one that is not fails at link time.
template void VellomarMainWindow::ShowFilmAt<VideoClip::kHalf>();
template void VellomarMainWindow::ShowFilmAt<VideoClip::kFull>();
template void VellomarMainWindow::ShowFilmAt<VideoClip::kDouble>();

void VellomarMainWindow::ShowFilmOnFullScreen() {
    // The window is shown first, so that full screen starts from a visible one.
    ShowVideoWindow();
    GetVideoWindow(*toolWindows_).EnterFullScreen();
}
