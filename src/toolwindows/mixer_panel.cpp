/*
 * Shows the numbers, output, priority and sound of one stave, and passes what the user changes to
 * the MixValueEditor or straight into the music. ShowStave has to come first, since it sets music_
 * and staveIndex_, on which the rest works. A number is changed in steps: Start opens the change,
 * EditChanged sends on the values that are typed or reached by the arrows, and End closes it.
 * Output, priority and sound are edits of their own and close an open number first. While
 * isShowing_ is set, the fields are being filled and their messages are ignored.
 */
#include "toolwindows/mixer_panel.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/click_dialog.h"
#include "dialogs/sounds/program_numbers.h"
#include "dialogs/sounds/sound_options_dialog.h"
#include "midi/sampler/sampler_manager.h"
#include "platform/keys.h"
#include "platform/window.h"
#include "playback/playback_preferences.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/midi_connection.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "sounds/midi_connections.h"
#include "sounds/midi_named_patch.h"
#include "texts/sound_sets.h"
#include "texts/tool_windows.h"
#include "toolwindows/mixer_strip.h"

#include <algorithm>
#include <utility>

namespace {

enum Control {
    kOutputs = 3056,
    kSound = 3057,
    kName = 3078,
    kListing = 3079,
    kReset = 3081,
    kSampledSound = 3086,
    kListen = 3121,
    kClick = 3203,
    kPriority = 3206,
};

struct FieldKind {
    MixValue value;
    int id;
    int arrows;
    int minimum;
    int maximum;
};
// The limits are those of the shown numbers. Channels run from 1 to 16 here but are stored from 0
// to 15; ToShown and FromShown convert between the two.
constexpr FieldKind kFields[] = {
    {MixValue::Volume, 3059, 3065, 0, 127},   {MixValue::Pan, 3060, 3066, 0, 127},
    {MixValue::Distance, 3063, 3069, 0, 255}, {MixValue::Channel, 3062, 3068, 1, 16},
    {MixValue::Program, 3058, 3064, 0, 128},  {MixValue::BankHigh, 3108, 3109, 0, 127},
    {MixValue::BankLow, 3061, 3067, 0, 127},
};

// These can be left to the device: 255, shown as "--".
bool IsOfPatch(MixValue value) {
    return value == MixValue::Program || value == MixValue::BankHigh || value == MixValue::BankLow;
}
// ToShown and FromShown use kNoProgram for the banks as well, which is right only while both
// constants are equal.
static_assert(kNoProgram == MIDIPatch::kNoBank);

// In brackets while another device stands for the one that it is called by.
String GetOutputName(const MIDIConnection& connection) {
    // The name comes from the output whose model the connection is called by, or from the
    // connection itself if no such output is present. The brackets depend on what FindEquipment
    // returns: nothing, or a device that matches neither Model nor EquipmentName.
    const auto& outputs = GetEquipment().GetOutputs();
    const auto named = std::ranges::find(outputs, connection.Name, &MIDIEquipment::model);
    const String name = named == outputs.end() ? connection.Name : (*named)->GetShownName();
    const MIDIEquipment* const heard = FindEquipment(connection, GetEquipment());
    const bool isHeard =
        heard && (heard->model == connection.Model || heard->model == connection.EquipmentName);
    return isHeard ? name : u"(" + name + u")";
}

// Enter and Escape end its use.
class NumberField : public IntEditControl {
public:
    NumberField(MixerPanel& panel, EditControlCallback& callback, const FieldKind& kind,
                MixValueEditor& editor)
        : IntEditControl(&panel, &callback, kind.id, kind.minimum, kind.maximum,
                         IsOfPatch(kind.value) ? ResId(Texts::NoBankOrProgram).GetString()
                                               : String()),
          editor_(editor) {
        // Needed for HandleControlMessage to receive the keys of the control.
        Subclass();
    }

protected:
    LRESULT HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        // Neither key goes on to the edit control. Escape does not bring the old number back: like
        // Enter, it only gives up the focus, and what was typed stands.
        const bool isEnd = message == WM_KEYDOWN && (wParam == VK_RETURN || wParam == VK_ESCAPE);
        if (!isEnd) return IntEditControl::HandleControlMessage(message, wParam, lParam);
        editor_.UseEnded();
        return 0;
    }

private:
    MixValueEditor& editor_;
};

} // namespace

// A number with its arrows. kind refers to an entry of kFields, which lasts as long as the
// program, and comes first because arrows is built from it.
struct MixerPanel::Field {
    Field(MixerPanel& panel, const FieldKind& fieldKind)
        : kind(fieldKind), edit(panel, panel, fieldKind, panel.editor_),
          arrows(&panel, kind.arrows) {
        arrows.SetListener(&panel);
    }

    const FieldKind& kind;
    NumberField edit;
    UpDownControl arrows;
};

MixerPanel::MixerPanel(GuiWindow* mixer, MixValueEditor& editor, const SamplerManager& sampler,
                       PlaybackPreferences& preferences)
    : EmbeddableDialog(ResId(6010_dialog), mixer), editor_(editor), sampler_(sampler),
      preferences_(preferences) {
    CreateIn(mixer);
}

MixerPanel::~MixerPanel() {
    // EditLostFocus then returns before it shows a value again in a field that is going.
    music_ = nullptr; // fields lose the focus as they go
}

void MixerPanel::BuildControls() {
    for (const FieldKind& kind : kFields)
        fields_.push_back(std::make_unique<Field>(*this, kind));
    ComboBoxCallback* const listener = this;
    outputs_ = std::make_unique<GuiComboBox>(this, listener, kOutputs);
    priority_ = std::make_unique<GuiComboBox>(this, listener, kPriority);
    // Added in the order of SoundPriority, since ShowDevice and ChoosePriority convert between the
    // position in the list and the priority by a plain cast.
    for (const int text : {Texts::LowPriority, Texts::NormalPriority, Texts::HighPriority})
        priority_->AddString(ResId(text));
    SoundSelectionCallback* const chooser = this;
    sound_ = std::make_unique<SoundSelectionControl>(this, chooser, kSound);
    // After sound_ has been made, because it sets the listing there.
    ShowListing();
}

// --- What it shows ---

void MixerPanel::ShowStave(Music& music, int staveIndex) {
    music_ = &music;
    staveIndex_ = staveIndex;
    // The former state is kept and put back, not simply cleared: ShowValue does the same inside
    // this call, and clearing it there would let the rest of the filling pass for the user's
    // changes.
    const bool wasShowing = std::exchange(isShowing_, true);
    SetControlText(kName, editor_.GetStaveName(staveIndex));
    StaveChannel& channel = GetMixChannel(music, staveIndex);
    for (const auto& field : fields_)
        if (field.get() != changing_) ShowValue(*field);
    ShowOutputs();
    ShowDevice();
    sound_->SetMusic(&music);
    sound_->SetStaveChannel(&channel);
    isShowing_ = wasShowing;
}

void MixerPanel::ShowListing() {
    sound_->SetListing({static_cast<SoundListMode>(preferences_.listSoundsMode),
                        preferences_.programNumbersFrom0});
}

// Stored values become those of the fields: channel 9 becomes 10, and a program or bank left to
// the device becomes -1, which the field shows as "--".
int MixerPanel::ToShown(MixValue what, int value) const {
    if (IsOfPatch(what) && value == kNoProgram) return -1;
    if (what == MixValue::Program) return ToShownProgram(value, preferences_.programNumbersFrom0);
    if (what == MixValue::Pan) return PanToController(value);
    return what == MixValue::Channel ? value + 1 : value;
}

// As the editor takes it.
int MixerPanel::FromShown(MixValue what, int shown) const {
    if (IsOfPatch(what) && shown < 0) return kNoProgram;
    if (what == MixValue::Program) return FromShownProgram(shown, preferences_.programNumbersFrom0);
    // Channel 10 becomes 9 again. Pan stays a controller number, because ChangeTo converts it.
    return what == MixValue::Channel ? shown - 1 : shown;
}

void MixerPanel::ShowValue(Field& field) {
    const bool wasShowing = std::exchange(isShowing_, true);
    const MixValue what = field.kind.value;
    field.edit.SetValue(ToShown(what, GetMixValue(GetMixChannel(*music_, staveIndex_), what)));
    isShowing_ = wasShowing;
}

void MixerPanel::ShowOutputs() {
    const MIDIConnectionList& connections = music_->GetPlaybackData().connections;
    outputs_->Clear();
    for (const auto& connection : connections)
        outputs_->AddString(GetOutputName(*connection));
    const int connection = GetMixChannel(*music_, staveIndex_).GetConnection();
    // A stave whose connection is below 0 shows the first one; with no connections at all, nothing
    // is selected.
    outputs_->SetSelection(connections.empty() ? -1 : std::max(connection, 0));
}

// The sample player has slots in place of channels. Some devices have one sound.
void MixerPanel::ShowDevice() {
    const StaveChannel& channel = GetMixChannel(*music_, staveIndex_);
    const bool isSampled = SamplerManager::Plays(*music_, staveIndex_);
    const MIDIEquipment* const output = FindEquipment(*music_, channel);
    const bool hasSounds = output && output->canChangeSounds;
    for (const auto& field : fields_) {
        const bool isOfChannel = field->kind.value == MixValue::Channel;
        // The channel can be set unless the sample player plays the stave. Program and banks need
        // a device whose sounds can be changed; volume, pan and distance are open in either case.
        const bool isEnabled =
            isOfChannel ? !isSampled : hasSounds || !IsOfPatch(field->kind.value);
        field->edit.Enable(isEnabled);
        field->arrows.Enable(isEnabled);
    }
    priority_->Enable(isSampled && staveIndex_ != kClickStave);
    priority_->SetSelection(static_cast<int>(channel.GetPriority()));
    SetControlText(kSampledSound, sampler_.GetSoundNameOfStave(*music_, staveIndex_));
}

// --- Numbers ---

MixerPanel::Field* MixerPanel::FindField(const EditControl* control) {
    const auto found =
        std::ranges::find_if(fields_, [&](const auto& field) { return &field->edit == control; });
    return found == fields_.end() ? nullptr : found->get();
}

MixerPanel::Field* MixerPanel::FindArrows(int id) {
    const auto found =
        std::ranges::find_if(fields_, [&](const auto& field) { return field->kind.arrows == id; });
    return found == fields_.end() ? nullptr : found->get();
}

void MixerPanel::Start(Field& field) {
    // More digits or steps in the same field belong to the change that is open, so together they
    // make one step to undo. Another field closes that change first.
    if (changing_ == &field) return;
    End();
    changing_ = &field;
    editor_.StartChange(staveIndex_, field.kind.value);
}

void MixerPanel::End() {
    // changing_ is null before EndChange runs, so showing the staves again fills this field too,
    // and a second End does nothing.
    if (std::exchange(changing_, nullptr)) editor_.EndChange();
}

void MixerPanel::EditChanged(EditControl* control) {
    Field* const field = FindField(control);
    if (isShowing_ || !field || !music_) return;
    const String text = control->GetText();
    // An emptied program or bank means that it is left to the device. Other fields that are empty
    // wait for the next digit.
    const bool isBlank = IsOfPatch(field->kind.value) && text.IsEmpty();
    const int shown = isBlank ? -1 : field->edit.GetValue();
    const bool isTyped = !isBlank && shown >= 0;
    if (isTyped && text.IsEmpty()) return;
    // The text and the value differ when the field has limited the number, as for 200 typed as a
    // volume, whose maximum is 127. The stored value is shown again and selected, so the next key
    // replaces it, and the editor is told nothing.
    if (isTyped && text.ToInt() != shown) { // it lies outside the limits
        ShowValue(*field);
        return field->edit.SelectAll();
    }
    Start(*field);
    editor_.ChangeTo(FromShown(field->kind.value, shown));
}

void MixerPanel::EditLostFocus(EditControl* control) {
    // Before the value is shown, so the field shows what the change has come to. An emptied field
    // gets its number back this way.
    End();
    if (!music_) return;
    if (Field* const field = FindField(control)) ShowValue(*field);
}

void MixerPanel::UpDownButtonDown(int controlId) {
    // Opened when the button goes down and closed when it comes up, so holding an arrow gives one
    // step to undo, however far the number runs.
    if (Field* const field = FindArrows(controlId)) Start(*field);
}

void MixerPanel::UpDownDelta(int delta, int controlId) {
    if (Field* const field = FindArrows(controlId)) field->edit.StepDown(delta);
}

void MixerPanel::UpDownButtonUp(int) {
    End();
    editor_.UseEnded();
}

// --- Outputs and sounds ---

void MixerPanel::OnComboSelectionChanged(GuiComboBox* combo) {
    // Filling the lists is not a choice of the user, and a list without a selection gives no index
    // to store.
    if (isShowing_ || !music_ || combo->GetSelection() < 0) return;
    // An open number is recorded first, so it stays a step of its own before this one.
    End();
    if (combo == outputs_.get())
        ChooseOutput();
    else
        ChoosePriority();
}

void MixerPanel::OnComboClosedUp(GuiComboBox*) {
    editor_.UseEnded();
}

void MixerPanel::ChooseOutput() {
    const ScopedEdit edit(*music_, ResId(Texts::Output).GetString());
    // ShowOutputs fills the list in the order of the connections, so the position is the index of
    // the connection.
    GetMixChannel(*music_, staveIndex_).SetConnection(outputs_->GetSelection(), edit);
}

void MixerPanel::ChoosePriority() {
    const ScopedEdit edit(*music_, ResId(Texts::Priority).GetString());
    const auto priority = static_cast<SoundPriority>(priority_->GetSelection());
    GetMixChannel(*music_, staveIndex_).SetPriority(priority, edit);
}

void MixerPanel::SoundChosen(const MIDINamedPatch& sound, int channel, StaveChannel* stave) {
    End();
    {
        // Patch and channel change in one edit and are undone together. The block closes it before
        // the preview.
        const ScopedEdit edit(*music_, ResId(Texts::Sound).GetString());
        stave->SetMIDIPatch(sound, edit);
        stave->SetChannelNumber(channel, edit);
    }
    editor_.PreviewSound(staveIndex_);
    editor_.UseEnded();
}

void MixerPanel::ChooseListing() {
    SoundOptionsDialog dialog(this,
                              {static_cast<SoundListMode>(preferences_.listSoundsMode),
                               preferences_.programNumbersFrom0, preferences_.mixerUsesShortNames});
    // When the dialog is cancelled, the preferences stay as they were.
    if (!dialog.DoModal()) return;
    const SoundOptionsDialog::Options& options = dialog.GetOptions();
    preferences_.listSoundsMode = static_cast<int32_t>(options.mode);
    preferences_.programNumbersFrom0 = options.programNumbersFrom0;
    preferences_.mixerUsesShortNames = options.usesShortNames;
    ShowListing();
    // The strips use the names chosen here, and the program number in this panel may count
    // differently now.
    editor_.ShowStaves();
}

bool MixerPanel::OnCommand(int id, int, HWND) {
    if (id == kListen) editor_.PreviewSound(staveIndex_);
    if (id == kListing) ChooseListing();
    if (id == kClick) ClickDialog(this, preferences_).DoModal();
    if (id == kReset) {
        // A number that is still open would otherwise be ended after the reset and written over
        // the new values.
        End();
        editor_.Reset();
    }
    // Reset is left out, because the mixer gives the focus back itself once it has reset.
    if (id == kListen || id == kListing || id == kClick) editor_.UseEnded();
    return false;
}
