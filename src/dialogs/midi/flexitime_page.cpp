/*
 * Puts the recording options on a property page and takes them back on Apply. BuildControls fills
 * the controls from options_ and usesOwnTimes_, and Apply writes through the same references, so
 * what the constructor was given must outlive the page. EnableControls depends on the state of a
 * check box and therefore runs after that box is set and whenever it is clicked.
 */
#include "dialogs/midi/flexitime_page.h"

#include "core/resources/resource_number.h"
#include "dialogs/sounds/click_dialog.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/int_edit_control.h"
#include "gui/controls/masked_edit_control.h"
#include "score/options/renotation_options.h"
#include "texts/midi_options.h"

#include <algorithm>
#include <iterator>

namespace {

enum Control {
    kClick = 3,
    kCountIn = 113,
    kOwnTimes = 1012,
    kUsesVoices = 1015,
    kReplaces = 1016,
    kAdds = 1017,
    kFlexibility = 1104,
    kBars = 1106,
};
// The place in this list is the number kept in options_.voice, so the order matters: control 11005
// stands for 1.
constexpr int kVoices[] = {1002, 11005, 11006, 1005};

constexpr int kMostCountIn = 99;

} // namespace

FlexitimePage::FlexitimePage(GuiPropertySheet* sheet, RenotationOptions& options,
                             PlaybackPreferences& preferences, bool& usesOwnTimes)
    : PropertySheetPage(ResId(13502_dialog), sheet, ResId(Texts::FlexiTimePage)), options_(options),
      preferences_(preferences), usesOwnTimes_(usesOwnTimes) {}

FlexitimePage::~FlexitimePage() = default;

void FlexitimePage::BuildControls() {
    flexibility_ = std::make_unique<GuiComboBox>(this, nullptr, kFlexibility);
    for (const int text : {Texts::StrictTempo, Texts::LowFlexibility, Texts::MediumFlexibility,
                           Texts::HighFlexibility})
        flexibility_->AddString(ResId(text).GetString());
    flexibility_->SetSelection(options_.flexibility);
    bars_ = std::make_unique<IntEditControl>(this, nullptr, kBars, 0, RenotationOptions::kMostBars);
    bars_->SetValue(options_.minimumBars);
    countIn_ =
        std::make_unique<MaskedEditControl>(this, nullptr, kCountIn, EditMask(u"-0123456789"_s));
    countIn_->SetText(String(options_.barsIntro));
    // A stored voice beyond the list falls on the last button: 7 becomes index 3, control 1005.
    CheckButton(kVoices[std::min<size_t>(options_.voice, std::size(kVoices) - 1)], true);
    CheckButton(kUsesVoices, options_.useMultipleVoices);
    CheckButton(options_.replace ? kReplaces : kAdds, true);
    CheckButton(kOwnTimes, usesOwnTimes_);
    EnableControls();
}

void FlexitimePage::EnableControls() {
    // A single voice can be picked only while several voices are not in use.
    for (const int voice : kVoices)
        EnableControl(voice, !IsButtonChecked(kUsesVoices));
}

bool FlexitimePage::OnCommand(int id, int code, HWND control) {
    if (id == kClick) ClickDialog(this, preferences_).DoModal();
    if (id == kUsesVoices) EnableControls();
    return PropertySheetPage::OnCommand(id, code, control);
}

bool FlexitimePage::Apply() {
    options_.minimumBars = bars_->GetValue();
    // No selected row gives a negative number, which is stored as 0, the row for strict tempo.
    options_.flexibility = std::max(flexibility_->GetSelection(), 0);
    // The mask admits a minus sign, so the range is enforced here: -5 becomes 0 and 250 becomes
    // 99.
    options_.barsIntro = std::clamp(countIn_->GetText().ToInt(), 0, kMostCountIn);
    const auto* const voice =
        std::ranges::find_if(kVoices, [&](int control) { return IsButtonChecked(control); });
    // The distance from the start of the list is the voice number; with no button checked it is 0.
    options_.voice =
        voice == std::end(kVoices) ? uint8_t{0} : static_cast<uint8_t>(voice - kVoices);
    options_.useMultipleVoices = IsButtonChecked(kUsesVoices);
    options_.replace = IsButtonChecked(kReplaces);
    // No control on this page shows the scale, so accepting always resets it to 100.
    options_.tempoScale = 100;
    usesOwnTimes_ = IsButtonChecked(kOwnTimes);
    return true;
}
