// Recording what is played on a keyboard.

#include "app/playback/vellomar_main_window_play.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "core/resources/res_id.h"
#include "dialogs/midi/midi_option_sheets.h"
#include "document/import/midi_import_options.h"
#include "document/open_score.h"
#include "midi/system/windows_midi_in_device.h"
#include "playback/playback_preferences.h"
#include "score/music.h"
#include "score/options/renotation_options.h"
#include "score/selection/music_selection_list.h"
#include "sounds/midi_equipment.h"
#include "texts/recording.h"
#include "texts/sample_player.h"
#include "texts/sounds.h"
#include "view/score_view.h"

// The choice of time stamps lives in the input device's class and not in the preferences, so a
// copy goes through the dialog and is written back only when that returns true.
void VellomarMainWindowPlay::ChooseFlexiTimeOptions() {
    if (player_.GetState() == PlayerState::Playing) return;
    bool usesOwnTimes = WindowsMIDIInDevice::HasInternalTimeStamps();
    if (AskFlexiTimeOptions(window_, window_.GetPreferences().midi, preferences_, usesOwnTimes))
        WindowsMIDIInDevice::SetInternalTimeStamps(usesOwnTimes);
}

// Needs a score and a view, which Record has checked. The first reason found is the only one told:
// equipment, then selection, and last the observers' veto.
bool VellomarMainWindowPlay::MayRecord() const {
    const auto refuse = [&](const ResId& reason) {
        window_.ShowMessage(reason.GetString());
        return false;
    };
    if (GetEquipment().GetInputs().empty()) return refuse(ResId(Texts::NoKeyboardConnected));
    if (GetEquipment().GetInputPort() < 0) return refuse(ResId(Texts::NoKeyboardChosen));
    const MusicSelectionList& selection = score_->GetMusic().GetSelectionList();
    // A range has one beginning, and so has a single entry; two loose entries would not say where
    // to start. With nothing selected the test lets it pass.
    if (!selection.IsRange() && selection.GetNumEntries() > 1) {
        window_.GetNotAgainMessages().ShowNotAgainMessage(ResId(Texts::SelectWhereRecordingBegins));
        return false;
    }
    return window_.GetObservers().MayStartPlayback(*view_);
}

// Whoever has said yes is asked no more until the editor ends.
bool VellomarMainWindowPlay::MayBeHeardLate() {
    static bool isAccepted = false;
    if (isAccepted || !liveInput_.IsThru() || !recorder_.IsHeardLate(*view_)) return true;
    // A yes is stored as it is returned; after a no the flag stays false, so the next recording
    // asks again.
    return isAccepted = window_.AskYesNo(ResId(Texts::PlayingIsHeardLate).GetString());
}

void VellomarMainWindowPlay::Record() {
    if (recorder_.IsRecording()) return Stop();
    if (player_.GetState() != PlayerState::Stopped) return;
    if (ScoreView* const current = window_.GetCurrentView()) TakeView(current);
    // The order matters: MayRecord uses the view and the score, and the question about late sound
    // comes last, when the other checks have passed.
    if (!view_ || score_->GetMusic().GetNumStaves() == 0 || !MayRecord() || !MayBeHeardLate())
        return;
    // Else the bars would be emptied for nothing.
    if (!liveInput_.GetInput().IsOpen() && !OpenInput())
        return window_.ShowMessage(ResId(Texts::CannotOpenMIDIInput).GetString());
    OpenDevices();

    // The staves, the instruments and the replaced voices read below are those of the recording
    // that begins here.
    const BarPlace start = recorder_.Begin(*view_);
    liveInput_.BeginRecording(view_->GetMusic(), recorder_.GetStaves(), start,
                              recorder_.HasTwoInstruments());
    MIDIPlay::Range range;
    range.from = {score_->GetScoreDataCache()->GetOrder().Find(start.bar), start.bar,
                  start.position};
    range.countInBars = window_.GetPreferences().midi.notation.barsIntro;
    range.hasClick = preferences_.clickInRecord;
    range.silentVoices = recorder_.GetReplacedVoices();
    StartPlayer(range);
    // StartPlayer calls FinishRecording when it fails, so a failed start is not announced.
    if (recorder_.IsRecording()) window_.GetObservers().RecordingStarted(*view_);
}

void VellomarMainWindowPlay::FinishRecording() {
    recorder_.Finish();
    liveInput_.EndRecording();
    if (ownership_ == DeviceOwnership::Never) liveInput_.Close();
}
