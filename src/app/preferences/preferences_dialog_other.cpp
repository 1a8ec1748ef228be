#include "app/preferences/preferences_dialog_other.h"

#include "app/mainwindow/makers_pages.h"
#include "commands/command.h"
#include "core/resources/resource_number.h"
#include "core/text/typed_number.h"
#include "gui/controls/gui_track_bar.h"
#include "gui/controls/masked_combo_box.h"
#include "gui/dialogs/not_again_messages.h"
#include "score/options/distance_text.h"
#include "texts/preferences.h"

#include <algorithm>

namespace {

enum Control {
    kAsksForSounds = 5117,
    kStartupSound = 5114,
    kQuickStart = 2144,
    kUpdates = 2145,
    kOpenTab = 2141,
    kPartsInNewWindow = 5136,
    kUndo = 3911,
    kPropertiesUnits = 2094,
    kResolution = 2036,
    kMonochrome = 2071,
    kMessagesAgain = 2003,
};

constexpr PreferenceBox kBoxes[] = {
    {kAsksForSounds, [](Preferences& it) -> bool& { return it.warnAboutIncompatibleDevices; }},
    {kStartupSound, [](Preferences& it) -> bool& { return it.startupSound; }},
    {kQuickStart, [](Preferences& it) -> bool& { return it.welcomeDialog; }},
    {kUpdates, [](Preferences& it) -> bool& { return it.doUpdateCheck; }},
    {kOpenTab, [](Preferences& it) -> bool& { return it.openTabAfterExport; }},
    {kPartsInNewWindow, [](Preferences& it) -> bool& { return it.openPartsInNewWindow; }},
    {kMonochrome, [](Preferences& it) -> bool& { return it.view.copiesInBlack; }},
};

constexpr int kUndoStep = 10; // actions for each step of the slider
constexpr int kMostUndo = 30000;
constexpr int kUnits[] = {Texts::Millimetres, Texts::Inches, Texts::Points, Texts::Spaces};
constexpr const WChar* kResolutions[] = {u"75", u"150", u"300", u"600", u"1200"};

} // namespace

PreferencesDialogOther::PreferencesDialogOther(GuiPropertySheet* sheet, Preferences& preferences,
                                               NotAgainMessages& messages)
    : PreferencesPage(ResId(3506_dialog), sheet, Texts::OtherPreferencesPage, preferences, kBoxes),
      messages_(messages) {}

PreferencesDialogOther::~PreferencesDialogOther() = default;

void PreferencesDialogOther::BuildControls() {
    const Preferences& preferences = GetPreferences();
    ShowControl(kUpdates, !MakersPages::IsMissing(Command::CheckForUpdates));
    undo_ = std::make_unique<GuiTrackBar>(this, kUndo, nullptr);
    undo_->SetRange(static_cast<int>(Preferences::kLeastUndoActions) / kUndoStep, kMostUndo);
    undo_->SetPosition(static_cast<int>(preferences.maxUndoActions) / kUndoStep);
    shownUndo_ = undo_->GetPosition();

    propertiesUnits_ = std::make_unique<GuiComboBox>(this, nullptr, kPropertiesUnits);
    for (const int text : kUnits)
        propertiesUnits_->AddString(ResId(text).GetString());
    propertiesUnits_->SetSelection(static_cast<int>(GetDistanceUnit(DistanceUse::Properties)));

    resolution_ =
        std::make_unique<MaskedComboBox>(this, nullptr, kResolution, EditMask(u"1234567890."_s));
    for (const WChar* const each : kResolutions)
        resolution_->AddString(each);
    ShowField(kResolution, String(GetPreferences().view.copiedDotsPerInch, 4, true));

    const bool isAllShown = preferences.warnAboutIncompatibleDevices &&
                            preferences.warnOnSavingOldFormat &&
                            preferences.askIfOpenTabAfterExport &&
                            preferences.webConnectionWarning && preferences.playback.warnsOfFailure;
    EnableControl(kMessagesAgain, !isAllShown || messages_.HasNotAgainSettings());
}

void PreferencesDialogOther::ShowMessagesAgain() {
    Preferences& preferences = GetPreferences();
    messages_.ResetNotAgainMessages();
    preferences.warnAboutIncompatibleDevices = true;
    preferences.warnOnSavingOldFormat = true;
    preferences.askIfOpenTabAfterExport = true;
    preferences.webConnectionWarning = true;
    preferences.playback.warnsOfFailure = true;
    CheckButton(kAsksForSounds, true);
    EnableControl(kMessagesAgain, false);
}

bool PreferencesDialogOther::OnCommand(int id, int, HWND) {
    if (id == kMessagesAgain) ShowMessagesAgain();
    return false;
}

bool PreferencesDialogOther::Apply() {
    Preferences& preferences = GetPreferences();
    StoreBoxes();
    if (undo_->GetPosition() != shownUndo_)
        preferences.maxUndoActions = static_cast<uint32_t>(undo_->GetPosition() * kUndoStep);
    if (const int unit = propertiesUnits_->GetSelection(); unit >= 0)
        SetDistanceUnit(DistanceUse::Properties, static_cast<DistanceUnit>(unit));
    if (IsFieldChanged(kResolution))
        preferences.view.copiedDotsPerInch =
            std::clamp(TypedNumber(GetControlText(kResolution)), Preferences::kLeastResolution,
                       Preferences::kMostResolution);
    return true;
}
