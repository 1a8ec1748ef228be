// The devices that are heard, and what the user chose for them.

#include "app/playback/vellomar_main_window_play.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "dialogs/sounds/edit_sound_sets_dialog.h"
#include "dialogs/sounds/midi_equipment_dialog.h"
#include "dialogs/sounds/midi_failure_dialog.h"
#include "document/open_score.h"
#include "document/score.h"
#include "gui/application/gui_application.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"
#include "midi/sampler/sampler_manager.h"
#include "midi/streamer/midi_device_streamer.h"
#include "midi/system/midi_exceptions.h"
#include "midi/system/system_equipment.h"
#include "playback/playback_preferences.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "sounds/midi_connections.h"
#include "texts/midi_devices.h"
#include "texts/sample_player.h"
#include "texts/sounds.h"

#include <algorithm>
#include <utility>

namespace {

// Whether one that is to be heard isn't connected.
bool LacksOutput(SystemEquipment& machine) {
    const std::vector<MIDIEquipment> connected = machine.ListOutputs();
    // Compared by model, because port numbers can change when devices come or go. Outputs that
    // aren't to be heard may be absent.
    return std::ranges::any_of(GetEquipment().GetOutputs(), [&](const auto& output) {
        return output->isAudible && std::ranges::find(connected, output->model,
                                                      &MIDIEquipment::model) == connected.end();
    });
}

} // namespace

void VellomarMainWindowPlay::Load(const TreeNode& preferences) {
    const TreeNode* const node = preferences.FindChild(u"Device_Ownership");
    // Always wins if both flags are set. With neither stored, the defaults lead to Foreground.
    if (TreeNode::GetBool(node, u"Always", false))
        ownership_ = DeviceOwnership::Always;
    else if (TreeNode::GetBool(node, u"Foreground", true))
        ownership_ = DeviceOwnership::Foreground;
    else
        ownership_ = DeviceOwnership::Never;
    playsInBackground_ = TreeNode::GetBool(node, u"PlayInBackground", false);
    liveInput_.Load(preferences);
}

void VellomarMainWindowPlay::Store(TreeNode& preferences) const {
    auto node = std::make_unique<TreeNode>(u"Device_Ownership");
    node->AddChild(u"Always", ownership_ == DeviceOwnership::Always);
    node->AddChild(u"Foreground", ownership_ == DeviceOwnership::Foreground);
    // Load doesn't read this one: Never follows from the other two being false.
    node->AddChild(u"Never", ownership_ == DeviceOwnership::Never);
    node->AddChild(u"PlayInBackground", playsInBackground_);
    preferences.SetChild(std::move(node));
    liveInput_.Store(preferences);
}

void VellomarMainWindowPlay::AcquireDevices() {
    // The exchange makes a second call do nothing. While the device dialog is shown, isInFront_
    // isn't touched at all, so the order of the two conditions matters.
    if (isShowingDevices_ || std::exchange(isInFront_, true)) return;
    streamer_->SetOutputEnabled(true);
    if (ownership_ != DeviceOwnership::Never) OpenKeyboard();
}

// Other programs may want them while the editor is in the background.
void VellomarMainWindowPlay::ReleaseDevices() {
    if (isShowingDevices_ || !std::exchange(isInFront_, false)) return;
    // isInFront_ is already false here, although the devices stay open for the music.
    // AcquireDevices therefore still does its work when the window comes back.
    if (playsInBackground_ && IsPlaying()) return;
    Stop();
    // Output is silenced under every kind of ownership, but with Always the connections themselves
    // stay open.
    if (!playsInBackground_) streamer_->SetOutputEnabled(false);
    if (ownership_ == DeviceOwnership::Always) return;
    liveInput_.Close();
    streamer_->CloseDevices();
}

// The keys are to sound at once. Without a keyboard, outputs wait for the first music.
bool VellomarMainWindowPlay::OpenInput() {
    if (GetEquipment().GetInputPort() >= 0) OpenOutputs();
    try {
        liveInput_.Open();
        return true;
    } catch (const MIDIException& error) {
        LogErrorf(u"MIDI input: %s", error.GetMessage());
        return false;
    }
}

void VellomarMainWindowPlay::OpenKeyboard() {
    const bool hasInput = OpenInput();
    // Without an input port OpenInput hasn't tried the outputs, so closed ones don't count as a
    // failure.
    const bool hasOutputs = GetEquipment().GetInputPort() < 0 || streamer_->AreDevicesOpen();
    if (!hasInput)
        return TellOfFailure(hasOutputs ? Texts::CannotOpenMIDIInput : Texts::CannotOpenMIDIAtAll);
    if (!hasOutputs) return TellOfFailure(Texts::CannotOpenMIDIOutput);
    // Some outputs opened and some didn't. That is no reason for a message here, but neither does
    // it count as everything working, so the warnings aren't reset.
    if (hasSilentOutput_) return;
    hasToldOfFailure_ = false;
    // Even a user who has turned the warnings off gets them again after a full success.
    preferences_.warnsOfFailure = true;
}

// Outputs change their numbers when others come or go, and one that was away for a moment has lost
// its connection, so all are opened anew. While music plays, those that are left go on.
void VellomarMainWindowPlay::DevicesChanged() {
    // Put off while music plays or the dialog is shown. ShowDevices looks at this flag afterwards
    // and calls again.
    hasDevicesToCheck_ = !IsStopped() || isShowingDevices_;
    SystemEquipment machine;
    if (hasDevicesToCheck_) {
        if (!isShowingDevices_ && LacksOutput(machine)) TellOfFailure(Texts::DeviceTakenAway);
        return;
    }
    // The equipment comes before the opening, since OpenOutputs collects its port numbers from
    // there.
    GetEquipment().CheckAgainstDevices(machine);
    GetEquipment().RefreshInputs(machine);
    const bool wereOpen = streamer_->AreDevicesOpen();
    streamer_->RebuildDeviceTable();
    // Outputs that were closed stay closed at this point. OpenKeyboard can still open them below
    // if there is an input port.
    if (wereOpen) OpenDevices();
    OutputsChanged();
    if (ownership_ != DeviceOwnership::Never) OpenKeyboard();
}

bool VellomarMainWindowPlay::OpenDevices(int32_t testedPort) {
    const bool areOpen = OpenOutputs(testedPort);
    // A silent output is reported, yet the result can be true, as others may be open. Music can
    // then play on those.
    if (!areOpen || hasSilentOutput_) TellOfFailure(Texts::CannotOpenMIDIOutput);
    return areOpen;
}

// Once, until everything opens again.
void VellomarMainWindowPlay::TellOfFailure(int message) {
    if (hasToldOfFailure_ || !preferences_.warnsOfFailure) return;
    // Set before the dialog, which runs a message loop of its own: a failure that is reported
    // meanwhile must not open a second one.
    hasToldOfFailure_ = true;
    MIDIFailureDialog dialog(&window_, ResId(message));
    dialog.DoModal();
    preferences_.warnsOfFailure = !dialog.IsLastWarning();
}

void VellomarMainWindowPlay::TellOfFailedDevice() {
    TellOfFailure(Texts::DeviceFailed);
}

// Those that are to be heard, and one that is tried.
bool VellomarMainWindowPlay::OpenOutputs(int32_t testedPort) {
    // Open devices are left as they are, so a change in the choice of outputs, or a port to test,
    // takes effect only after CloseDevices. hasSilentOutput_ then still tells of the last real
    // attempt.
    if (streamer_->AreDevicesOpen()) return true;
    std::vector<int32_t> ports;
    // With port 0 audible and port 1 not, testing port 1 opens both; otherwise only port 0 is
    // opened.
    for (const auto& output : GetEquipment().GetOutputs())
        if (output->portId >= 0 && (output->isAudible || output->portId == testedPort))
            ports.push_back(output->portId);
    hasSilentOutput_ = false;
    try {
        streamer_->RebuildDeviceTable();
        streamer_->OpenDevices(ports);
    } catch (const InterruptException& error) {
        hasSilentOutput_ = true; // others may have been opened
        LogErrorf(u"MIDI output: %s", String(error.what()));
    }
    // Asked of the streamer instead of being derived from the exception, because one failing
    // output doesn't mean that none is open.
    return streamer_->AreDevicesOpen();
}

void VellomarMainWindowPlay::ShowDevices() {
    Stop();
    isShowingDevices_ = true;
    const bool hasOtherSounds = ShowMIDIEquipmentDialog(window_, *this);
    // Must be cleared before DevicesChanged, which would otherwise put its work off again.
    isShowingDevices_ = false;
    if (hasDevicesToCheck_) DevicesChanged();
    // Closed first, as OpenOutputs returns at once while devices are open and the new choice would
    // have no effect.
    streamer_->CloseDevices();
    OpenDevices();
    liveInput_.Update();
    if (hasOtherSounds) {
        // Passed by reference: the first score that needs an answer fills it in, and the later
        // ones use it without asking again.
        std::optional<bool> isWanted; // for all of them
        for (const auto& score : window_.GetScores())
            ChooseSoundsOf(*score, isWanted);
    }
    OutputsChanged();
}

void VellomarMainWindowPlay::OutputsChanged() {
    if (score_) SamplerManager::UseSoundsOf(score_->GetMusic());
    // The observers come last, so that they find the new connections in all scores of the window.
    for (const auto& score : window_.GetScores())
        AddNewConnections(score->GetMusic());
    window_.GetObservers().OutputsChanged();
}

void VellomarMainWindowPlay::ShowSoundSets() {
    Stop();
    EditSoundSetsDialog(&window_, window_.GetNotAgainMessages(), *this).DoModal();
    streamer_->CloseDevices();
    OpenDevices();
    OutputsChanged();
}

// Unasked, as the user answered the last time.
void VellomarMainWindowPlay::ChooseSoundsOf(OpenScore& score, bool mayAsk) {
    std::optional<bool> isWanted;
    if (!mayAsk) isWanted = window_.GetPreferences().resetSoundsWhenIncompatible;
    ChooseSoundsOf(score, isWanted);
}

void VellomarMainWindowPlay::ChooseSoundsOf(const OpenScore& score, std::optional<bool>& isWanted) {
    Music& music = score.GetMusic();
    const EditContext arriving; // not an edit of the user's
    // A score without connections gets sounds throughout, and nobody is asked.
    if (music.GetPlaybackData().connections.empty())
        return ReassignMIDIConnections(music, ChooseSounds::Everywhere, arriving);
    // Leaves isWanted empty, so the question is still open for the next score.
    if (!HasChangedDeviceTypes(music)) return;
    Preferences& preferences = window_.GetPreferences();
    if (!isWanted)
        isWanted = AskOrRemember(
            &window_, GuiApplication::GetMessageCaption(), ResId(Texts::ChooseSoundsForDevice),
            preferences.warnAboutIncompatibleDevices, preferences.resetSoundsWhenIncompatible);
    if (*isWanted) ReassignMIDIConnections(music, ChooseSounds::WhereNeeded, arriving);
}

void VellomarMainWindowPlay::TestOutput(int32_t port, const MIDIPatch& patch, uint16_t channels) {
    try {
        streamer_->TestDevice(port, patch, channels);
    } catch (const InterruptException&) {
        window_.ShowMessage(ResId(Texts::DeviceGone));
    }
}

void VellomarMainWindowPlay::TestSound(int32_t port, int channel, const MIDIPatch& sound) {
    constexpr uint8_t kKey = 60;
    constexpr int kVelocity = 127, kDuration = 700; // ms
    const MIDIEquipment* const output = GetEquipment().FindPort(port);
    if (!output) return;
    // An output that isn't to be heard is normally not among the open ones, so all are closed and
    // opened again together with it. An audible one can sound through what is open already.
    if (!output->isAudible) streamer_->CloseDevices();
    if (OpenDevices(port))
        streamer_->Audition({port, channel}, {{kKey}, kVelocity, kDuration, 0, sound});
}

bool VellomarMainWindowPlay::RescanDevices() {
    Stop();
    streamer_->CloseDevices();
    SystemEquipment machine;
    GetEquipment().Refresh(machine);
    GetEquipment().RefreshInputs(machine);
    // With an input port this opens the outputs as well, and the next call finds them open.
    // Without one, the next call does the opening. The result speaks of outputs only; a failing
    // input doesn't change it.
    OpenKeyboard();
    return OpenDevices();
}

void VellomarMainWindowPlay::SetOwnership(DeviceOwnership ownership, bool playsInBackground) {
    ownership_ = ownership;
    playsInBackground_ = playsInBackground;
    if (ownership != DeviceOwnership::Never) {
        OpenDevices();
        OpenKeyboard();
        return;
    }
    liveInput_.Close();
    // Music that is playing keeps its outputs, even if the ownership is now Never.
    if (IsStopped()) streamer_->CloseDevices();
}

KeyboardPreferences& VellomarMainWindowPlay::GetKeyboardPreferences() {
    return window_.GetPreferences().keyboard;
}

SamplerOptions VellomarMainWindowPlay::GetSamplePlayerOptions() const {
    return window_.GetSamplePlayer().GetOptions();
}

void VellomarMainWindowPlay::SetSamplePlayerOptions(const SamplerOptions& options) {
    window_.GetSamplePlayer().SetOptions(options);
}

int VellomarMainWindowPlay::CountSamplePlayerSlots() const {
    return window_.GetSamplePlayer().CountSlots();
}
