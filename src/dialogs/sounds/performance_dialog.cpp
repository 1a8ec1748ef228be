/*
 * Shows the playing options of one score in a dialog and writes them back when it is accepted. The
 * controls are filled from the options once and then hold the user's choices: nothing reaches the
 * score until Accept() runs Store(), so cancelling has nothing to take back. In between, commands
 * and the swing list only keep dependent controls in step, such as the reverb field with its
 * buttons. Plain check boxes are tied to their options by one table, which both filling and
 * storing walk through.
 */
#include "dialogs/sounds/performance_dialog.h"

#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/masked_edit_control.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/window.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/swing_pattern.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "texts/gui.h"
#include "texts/performance.h"

#include <algorithm>
#include <iterator>

namespace {

// The reverb buttons have to keep consecutive numbers: 101 to 106 stand for the entries of
// kReverbs, and 107, right after them, for a value of one's own. ShowReverb(), GetReverb() and
// OnCommand() reckon with that.
enum Control {
    kFirstReverb = 101,
    kCustomReverb = 107,
    kReverbValue = 108,
    kSendReverb = 109,
    kNormalLength = 1014,
    kSlurLength = 1015,
    kLengthAdjustment = 1016,
    kFineLength = 1021,
    kReverbPercent = 1031,
    kAdjacentStaves = 1037,
    kAdjacentSpaces = 1038,
    kEspressivo = 18003,
    kRubato = 18004,
    kShorthand = 18006,
    kSwing = 18007,
};

constexpr int kReverbs[] = {0, 16, 32, 48, 64, 80}; // of the buttons from kFirstReverb on
constexpr int kMostReverb = 100;
constexpr float kLongestAdjustment = 60; // seconds
constexpr int kLongestFine = 1000;       // beats
constexpr int kMostSpaces = 1000;
constexpr int kEspressivoTexts = 9274;
constexpr int kEspressivoCount = 5;
constexpr int kRubatoTexts = 9690;
constexpr int kRubatoCount = 6;

constexpr int kWholeNumbers[] = {kNormalLength, kSlurLength, kReverbValue};
constexpr int kDecimals[] = {kLengthAdjustment, kFineLength, kAdjacentSpaces};

// Ties a check box to the getter and setter of a yes-or-no option, so a row in kSwitches is enough
// to have the option both shown and stored.
struct Switch {
    int control;
    const bool& (PlayingOptions::*get)() const;
    void (PlayingOptions::*set)(const bool& value, const EditContext& edit);
};
const Switch kSwitches[] = {
    {1004, &PlayingOptions::GetPlayRepeats, &PlayingOptions::SetPlayRepeats},
    {kAdjacentStaves, &PlayingOptions::GetDynamicsAffectAdjacentStaves,
     &PlayingOptions::SetDynamicsAffectAdjacentStaves},
    {1043, &PlayingOptions::GetTiesBetweenVoices, &PlayingOptions::SetTiesBetweenVoices},
    {1023, &PlayingOptions::GetResetControllers, &PlayingOptions::SetResetControllers},
    {1044, &PlayingOptions::GetSendBankChangesMSB, &PlayingOptions::SetSendBankChangesMSB},
    {1045, &PlayingOptions::GetSendBankChangesLSB, &PlayingOptions::SetSendBankChangesLSB},
    {1046, &PlayingOptions::GetSendProgramChanges, &PlayingOptions::SetSendProgramChanges},
    {kSendReverb, &PlayingOptions::GetSendReverbData, &PlayingOptions::SetSendReverbData},
};

// Clamps before narrowing, as a larger number would wrap in eight bits: 300 becomes 255 and not
// 44.
uint8_t Percent(const String& text, int most = 255) {
    return static_cast<uint8_t>(std::clamp(text.ToInt(), 0, most));
}

} // namespace

PerformanceDialog::PerformanceDialog(GuiWindow* parent, Music& music)
    : GuiDialog(ResId(18000_dialog), parent), music_(music) {}

PerformanceDialog::~PerformanceDialog() = default;

void PerformanceDialog::BuildControls() {
    const PlayingOptions& options = music_.GetPlaybackData().options;
    FillCombos(options);
    // The masks limit which characters can be typed, not how large the number is; Store() clamps
    // it.
    for (const int id : kWholeNumbers)
        fields_.push_back(
            std::make_unique<MaskedEditControl>(this, nullptr, id, EditMask(u"0123456789")));
    for (const int id : kDecimals)
        fields_.push_back(std::make_unique<MaskedEditControl>(
            this, nullptr, id, EditMask(ResId(Texts::DecimalCharacters).GetString())));
    SetControlText(kNormalLength, String(int{options.GetNormalNoteLength()}));
    SetControlText(kSlurLength, String(int{options.GetSlurNoteLength()}));
    SetControlText(kLengthAdjustment, String(options.GetMaxLengthAdjustment(), 2, false));
    SetControlText(kFineLength, String(options.GetFineLengthInBeats()));
    SetControlText(kAdjacentSpaces, String(options.GetSpacesForMultistaveDynamics()));
    for (const Switch& each : kSwitches)
        CheckButton(each.control, (options.*each.get)());
    EnableControl(kAdjacentSpaces, options.GetDynamicsAffectAdjacentStaves());
    // Comes after the check boxes are set, because UpdateReverb() reads kSendReverb to decide
    // which reverb controls are enabled.
    ShowReverb(options.GetAverageReverb());
    CentreOnParent();
}

void PerformanceDialog::FillCombos(const PlayingOptions& options) {
    espressivo_ = std::make_unique<GuiComboBox>(this, nullptr, kEspressivo);
    for (int i = 0; i < kEspressivoCount; ++i)
        espressivo_->AddString(ResId(kEspressivoTexts + i));
    espressivo_->SetSelection(options.GetPerformanceStyle());

    rubato_ = std::make_unique<GuiComboBox>(this, nullptr, kRubato);
    for (int i = 0; i < kRubatoCount; ++i)
        rubato_->AddString(ResId(kRubatoTexts + i));
    // A stored level beyond the last text shows as the last one: level 9 selects entry 5.
    rubato_->SetSelection(std::min<int>(options.GetRubatoLevel(), kRubatoCount - 1));

    // Of the three lists only this one reports to the dialog, so OnComboSelectionChanged() needn't
    // ask which list has changed.
    swing_ = std::make_unique<GuiComboBox>(this, this, kSwing);
    for (const auto& swing : music_.GetHouseStyle().SwingPatterns()) {
        // The list decides where a name goes, so the pattern is inserted at the index it returns
        // and swings_ stays parallel to the list. If a second name lands at 0, before the first,
        // its pattern does so too.
        const int index = swing_->AddString(swing->GetName());
        swings_.insert(swings_.begin() + index, swing.get());
        if (swing->GetId() == options.GetSwing()) swing_->SetSelection(index);
    }
    CheckButton(kShorthand, options.GetSwingAsShorthand());
}

// A newly picked pattern brings its own shorthand setting along. The box can still be changed
// afterwards, and Store() takes what it shows then.
void PerformanceDialog::OnComboSelectionChanged(GuiComboBox*) {
    const int index = swing_->GetSelection();
    if (index >= 0) CheckButton(kShorthand, swings_[index]->GetSwingAsShorthand());
}

// For a value that is no preset, the search ends 6 places on, which gives button 107, the custom
// one. So 48 checks button 104, while 40 checks 107 and is written into the field.
void PerformanceDialog::ShowReverb(int reverb) {
    const auto preset = std::find(std::begin(kReverbs), std::end(kReverbs), reverb);
    CheckButton(kFirstReverb + static_cast<int>(preset - std::begin(kReverbs)), true);
    if (preset == std::end(kReverbs)) SetControlText(kReverbValue, String(reverb));
    UpdateReverb();
}

void PerformanceDialog::UpdateReverb() {
    const bool isSent = IsButtonChecked(kSendReverb);
    const bool isCustom = isSent && IsButtonChecked(kCustomReverb);
    for (int id = kFirstReverb; id <= kCustomReverb; ++id)
        EnableControl(id, isSent);
    EnableControl(kReverbValue, isCustom);
    EnableControl(kReverbPercent, isCustom);
}

// The presets are asked first, and the field counts only if none of them is checked. Disabled
// buttons keep their check, so the chosen reverb is stored even while sending is off.
int PerformanceDialog::GetReverb() const {
    for (size_t i = 0; i < std::size(kReverbs); ++i)
        if (IsButtonChecked(kFirstReverb + static_cast<int>(i))) return kReverbs[i];
    return Percent(GetControlText(kReverbValue), kMostReverb);
}

void PerformanceDialog::Store() {
    const ScopedEdit edit(music_, ResId(Texts::ChangePerformance));
    PlayingOptions& options = music_.GetPlaybackData().options;
    options.SetAverageReverb(static_cast<uint8_t>(GetReverb()), edit);
    options.SetNormalNoteLength(Percent(GetControlText(kNormalLength)), edit);
    options.SetSlurNoteLength(Percent(GetControlText(kSlurLength)), edit);
    options.SetMaxLengthAdjustment(
        std::clamp(static_cast<float>(TypedNumber(GetControlText(kLengthAdjustment))), 0.0F,
                   kLongestAdjustment),
        edit);
    options.SetFineLengthInBeats(std::clamp(GetControlText(kFineLength).ToInt(), 0, kLongestFine),
                                 edit);
    options.SetSpacesForMultistaveDynamics(
        std::clamp(GetControlText(kAdjacentSpaces).ToInt(), 0, kMostSpaces), edit);
    options.SetPerformanceStyle(espressivo_->GetSelection(), edit);
    // Without a selection the index is negative, and level 0 is stored.
    options.SetRubatoLevel(std::max(rubato_->GetSelection(), 0), edit);
    // Without a selection, as when no pattern of the house style had the stored id, the score
    // keeps its swing.
    if (swing_->GetSelection() >= 0)
        options.SetSwing(swings_[swing_->GetSelection()]->GetId(), edit);
    options.SetSwingAsShorthand(IsButtonChecked(kShorthand), edit);
    for (const Switch& each : kSwitches)
        (options.*each.set)(IsButtonChecked(each.control), edit);
    // The order of the bars and their times depend on them.
    edit.Changes().SetPlaybackChanged();
}

bool PerformanceDialog::OnCommand(int id, int code, HWND control) {
    switch (id) {
    case kCustomReverb:
        SetControlText(kReverbValue, u"0");
        // Has to come before the focus is set, since Windows gives no focus to a disabled control.
        UpdateReverb();
        ::SetFocus(GetControl(kReverbValue));
        ::SendMessage(GetControl(kReverbValue), EM_SETSEL, 0, -1); // to be typed over
        break;
    case kAdjacentStaves:
        EnableControl(kAdjacentSpaces, IsButtonChecked(kAdjacentStaves));
        break;
    default:
        // A preset empties the custom field, so that no other number stands beside it.
        if (id >= kFirstReverb && id < kCustomReverb) SetControlText(kReverbValue, String());
        // The number of the reverb field lies within this range too, but its notices while one
        // types don't affect what is enabled.
        if (id >= kFirstReverb && id <= kSendReverb && id != kReverbValue) UpdateReverb();
    }
    return GuiDialog::OnCommand(id, code, control);
}

void PerformanceDialog::Accept() {
    Store();
    EndModal(true);
}
