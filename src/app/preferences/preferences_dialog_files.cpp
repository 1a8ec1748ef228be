/*
 * Shows and stores the settings for zoom, automatic saving, the folder of scores and the print
 * footer. BuildControls fills the controls from the preferences, and Apply carries most of them
 * back. The tick for the opening zoom and the chosen folder do not wait for Apply. EnableControls
 * goes by the ticks on screen, so these have to be set before it runs.
 */
#include "app/preferences/preferences_dialog_files.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "core/resources/resource_number.h"
#include "core/system/user_locale.h"
#include "dialogs/controls/zoom_combo_box.h"
#include "gui/dialogs/folder_chooser.h"
#include "score/text/print_footer_settings.h"
#include "texts/preferences.h"
#include "view/geometry/view_transform.h"

#include <algorithm>
#include <ctime>

namespace {

enum Control {
    kAsksForSounds = 5117,
    kChoosesSounds = 24004,
    kOwnZoom = 5130,
    kZoom = 5128,
    kAutoSave = 2038,
    kMinutes = 2041,
    kFolder = 2110,
    kChooseFolder = 2100,
    kOpenTab = 2141,
    kDate = 5131,
    kDateOfPrinting = 1044,
    kDateOfFile = 1045,
    kDateFormat = 5129,
    kFileName = 5119,
    kWithPath = 5121,
    kUserName = 5120,
};

// As the print footer's settings store them.
enum FooterDate { kNoDate, kWhenPrinted, kWhenSaved };
enum FooterFile { kNoFile, kNameAlone, kPath };

// One day, 1440 minutes.
constexpr int kMostMinutes = 24 * 60;

constexpr PreferenceBox kBoxes[] = {
    {kAsksForSounds, [](Preferences& it) -> bool& { return it.warnAboutIncompatibleDevices; }},
    {kChoosesSounds, [](Preferences& it) -> bool& { return it.resetSoundsWhenIncompatible; }},
    {kAutoSave, [](Preferences& it) -> bool& { return it.autoSaveEnabled; }},
    {kOpenTab, [](Preferences& it) -> bool& { return it.openTabAfterExport; }},
};

} // namespace

PreferencesDialogFiles::PreferencesDialogFiles(GuiPropertySheet* sheet, VellomarMainWindow& window)
    : PreferencesPage(ResId(3508_dialog), sheet, Texts::FilesPage, window.GetPreferences(), kBoxes),
      window_(window) {}

PreferencesDialogFiles::~PreferencesDialogFiles() = default;

void PreferencesDialogFiles::BuildControls() {
    const Preferences& preferences = GetPreferences();
    zoom_ = std::make_unique<ZoomComboBox>(this, nullptr, kZoom);
    dates_ = std::make_unique<GuiComboBox>(this, nullptr, kDateFormat);
    // The row number is what StoreFooter keeps as the date format. Another order here would change
    // the meaning of settings already stored.
    for (const DateStyle style :
         {DateStyle::Short, DateStyle::Long, DateStyle::ShortWithTime, DateStyle::LongWithTime})
        dates_->AddString(FormatDateWithLocale(style, std::time(nullptr)));

    CheckButton(kOwnZoom, preferences.openAtDefaultZoom);
    ShowDefaultZoom();
    ShowField(kMinutes,
              preferences.autoSaveEnabled ? String(preferences.autoSaveInterval) : String());
    SetControlText(kFolder, window_.GetFolders().GetScores().GetPath());
    ShowFooter();
    EnableControls();
}

void PreferencesDialogFiles::ShowDefaultZoom() {
    const Preferences& preferences = GetPreferences();
    // Without a default zoom the box is left as it is.
    if (!preferences.openAtDefaultZoom) return;
    ZoomSetting zoom;
    zoom.mode = static_cast<ZoomSetting::Mode>(preferences.defaultZoomType);
    zoom.factor = preferences.defaultZoomFactor;
    zoom_->SetZoom(zoom);
    // Apply compares with what is remembered here, so a zoom that is merely shown does not replace
    // the stored one.
    RememberField(kZoom);
}

void PreferencesDialogFiles::ShowFooter() {
    const PrintFooterSettings& footer = GetPrintFooterSettings();
    CheckButton(kDate, footer.dateSetting != kNoDate);
    // Without a date the button for printing is ticked. Whoever then ticks the date alone gets the
    // date of printing.
    CheckButton(footer.dateSetting == kWhenSaved ? kDateOfFile : kDateOfPrinting, true);
    // The list has four rows, so a stored 7 selects row 3 and a stored -1 row 0.
    dates_->SetSelection(std::clamp(footer.dateFormat, 0, dates_->GetCount() - 1));
    CheckButton(kFileName, footer.fileNameSetting != kNoFile);
    CheckButton(kWithPath, footer.fileNameSetting == kPath);
    CheckButton(kUserName, footer.hasUserName);
}

void PreferencesDialogFiles::StoreFooter() {
    PrintFooterSettings& footer = GetPrintFooterSettings();
    // The main box decides first. While it is off kNoDate is stored, and which of the two dates
    // was chosen is not kept.
    footer.dateSetting = !IsButtonChecked(kDate)            ? kNoDate
                         : IsButtonChecked(kDateOfPrinting) ? kWhenPrinted
                                                            : kWhenSaved;
    footer.dateFormat = dates_->GetSelection();
    footer.fileNameSetting = !IsButtonChecked(kFileName)  ? kNoFile
                             : IsButtonChecked(kWithPath) ? kPath
                                                          : kNameAlone;
    footer.hasUserName = IsButtonChecked(kUserName);
}

void PreferencesDialogFiles::EnableControls() {
    // The choice of sounds is open just when the user is not asked about them.
    EnableControl(kChoosesSounds, !IsButtonChecked(kAsksForSounds));
    EnableControl(kZoom, IsButtonChecked(kOwnZoom));
    EnableControl(kMinutes, IsButtonChecked(kAutoSave));
    for (const int id : {kDateOfPrinting, kDateOfFile, kDateFormat})
        EnableControl(id, IsButtonChecked(kDate));
    EnableControl(kWithPath, IsButtonChecked(kFileName));
}

void PreferencesDialogFiles::ChooseFolder() {
    FolderChooser chooser(*this, ResId(Texts::ChooseFolder).GetString());
    chooser.SetPath(window_.GetFolders().GetScores().GetPath());
    if (!chooser.Run()) return;
    // Goes to the window at once; a folder chooser that was cancelled leaves both the folder and
    // the text alone.
    window_.SetScoresFolder(chooser.GetPath());
    SetControlText(kFolder, chooser.GetPath());
}

bool PreferencesDialogFiles::OnCommand(int id, int, HWND) {
    Preferences& preferences = GetPreferences();
    switch (id) {
    case kChooseFolder:
        ChooseFolder();
        return false;
    case kAutoSave:
        // Ticking brings back the stored interval, not a number that was typed and then cleared by
        // unticking.
        SetControlText(kMinutes, IsButtonChecked(kAutoSave) ? String(preferences.autoSaveInterval)
                                                            : String());
        break;
    case kOwnZoom: // at once
        // Stored before ShowDefaultZoom, which reads it to decide whether there is a zoom to show.
        preferences.openAtDefaultZoom = IsButtonChecked(kOwnZoom);
        ShowDefaultZoom();
        preferences.Apply();
        break;
    // These change nothing but which other controls can be used; their values are stored in Apply.
    case kAsksForSounds:
    case kDate:
    case kFileName:
        break;
    default:
        return false;
    }
    EnableControls();
    return false;
}

bool PreferencesDialogFiles::Apply() {
    Preferences& preferences = GetPreferences();
    // Has to come first, as the test for automatic saving below reads a flag that belongs to one
    // of the boxes.
    StoreBoxes();
    // While saving is off the field is empty, so it is not read and the old interval stays.
    if (preferences.autoSaveEnabled)
        StoreNumber(kMinutes, preferences.autoSaveInterval, 1, kMostMinutes);
    // A zoom the user did not touch keeps its stored type and factor.
    if (preferences.openAtDefaultZoom && IsFieldChanged(kZoom)) {
        const ZoomSetting zoom = zoom_->GetZoom();
        preferences.defaultZoomType = zoom.mode;
        preferences.defaultZoomFactor = zoom.factor;
    }
    StoreFooter();
    return true;
}
