/*
 * Edits the smoothing level, a mask of bits, through three groups of controls: a list of presets,
 * check boxes for the parts and radio buttons for text. A change in one goes to the window through
 * SetLevel, and then the others are shown again from the level in the preferences, so the order of
 * these two steps matters. Translucency takes a path of its own, from its controls through
 * StoreTranslucency to the tool windows.
 */
#include "app/preferences/preferences_dialog_display.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "core/resources/resource_number.h"
#include "graphics/smoothing.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/gui_track_bar.h"
#include "texts/preferences.h"

#include <algorithm>
#include <iterator>

namespace {

enum Control {
    kPresets = 2007,
    kTranslucent = 5135,
    kButNoFilms = 5136,
    kPercent = 3912,
    kPercentText = 1049,
};

constexpr PreferenceBox kBoxes[] = {
    {kTranslucent, [](Preferences& it) -> bool& { return it.translucentWindows; }},
    {kButNoFilms, [](Preferences& it) -> bool& { return it.translucentWindowsExcludeVideo; }},
};

// Check boxes for what is smoothed. One of several bits ticks it; a click changes all.
struct Part {
    int id;
    uint32_t bits;
};
// An entry can stand for several bits: 2050 is ticked when just the horizontal lines are smoothed,
// and unticking it clears the vertical ones too.
constexpr Part kParts[] = {
    {2014, SmoothsCurves},        {2017, SmoothsPolygons},
    {2022, SmoothsDiagonalLines}, {2050, 0x10 | SmoothsHorizontalLines | SmoothsVerticalLines},
    {2037, SmoothsAllText},
};
// Radio buttons, by the two bits for text.
constexpr Part kTexts[] = {{2040, 0}, {2043, SmoothsTextLikeSystem}, {2046, SmoothsLargeText}};

// Without SmoothsAllText, which a preset leaves as it is.
constexpr uint32_t kPresetLevels[] = {1534, 962, 0};
// In the order of kPresetLevels, so that a row is also an index there. The last text has no level.
constexpr int kPresetTexts[] = {Texts::SmoothestDisplay, Texts::SmoothDisplay,
                                Texts::FastestDisplay, Texts::OwnSmoothing};
// The row behind the three presets.
constexpr int kOwnChoice = 3;

} // namespace

PreferencesDialogDisplay::PreferencesDialogDisplay(GuiPropertySheet* sheet,
                                                   VellomarMainWindow& window)
    : PreferencesPage(ResId(3904_dialog), sheet, Texts::DisplayPage, window.GetPreferences(),
                      kBoxes),
      window_(window), levelAtStart_(GetPreferences().view.antiAliasLevel) {}

PreferencesDialogDisplay::~PreferencesDialogDisplay() = default;

uint32_t PreferencesDialogDisplay::GetLevel() const {
    return GetPreferences().view.antiAliasLevel;
}

void PreferencesDialogDisplay::SetLevel(uint32_t level) {
    // The window hears nothing of a level it already has.
    if (level != GetLevel()) window_.SetAntiAliasLevel(level);
}

void PreferencesDialogDisplay::BuildControls() {
    presets_ = std::make_unique<GuiComboBox>(this, this, kPresets);
    for (const int text : kPresetTexts)
        presets_->AddString(ResId(text).GetString());
    ShowPreset();
    ShowLevel();
    percent_ = std::make_unique<GuiTrackBar>(this, kPercent, this);
    percent_->SetRange(0, 100);
    percent_->SetPosition(GetPreferences().translucentWindowsPercent);
    EnableTranslucency();
}

void PreferencesDialogDisplay::ShowPreset() {
    // SmoothsAllText is masked out, so level 962 selects row 1 with or without it.
    const auto* const preset = std::ranges::find(kPresetLevels, GetLevel() & ~SmoothsAllText);
    presets_->SetSelection(
        preset == std::end(kPresetLevels) ? kOwnChoice : static_cast<int>(preset - kPresetLevels));
}

void PreferencesDialogDisplay::ShowLevel() {
    for (const Part& part : kParts)
        CheckButton(part.id, GetLevel() & part.bits);
    for (const Part& text : kTexts)
        CheckButton(text.id, (GetLevel() & TextModeMask) == text.bits);
}

void PreferencesDialogDisplay::OnComboSelectionChanged(GuiComboBox*) {
    const int preset = presets_->GetSelection();
    // The row for an own choice describes a level but does not hold one, so choosing it changes
    // nothing.
    if (preset < 0 || preset >= kOwnChoice) return;
    SetLevel(kPresetLevels[preset] | (GetLevel() & SmoothsAllText));
    ShowLevel();
}

bool PreferencesDialogDisplay::OnCommand(int id, int, HWND) {
    const auto* const part = std::ranges::find(kParts, id, &Part::id);
    const auto* const text = std::ranges::find(kTexts, id, &Part::id);
    if (part != std::end(kParts)) {
        // The bits are cleared first and then set together, so a part that was half on ends up
        // wholly on or off.
        const uint32_t others = GetLevel() & ~part->bits;
        SetLevel(IsButtonChecked(id) ? others | part->bits : others);
        ShowPreset();
    } else if (text != std::end(kTexts)) {
        // Clears the old text mode first, or its bit would mix with the new one.
        SetLevel((GetLevel() & ~TextModeMask) | text->bits);
        ShowPreset();
    } else if (id == kTranslucent || id == kButNoFilms) {
        StoreTranslucency();
        EnableTranslucency();
    }
    return false;
}

void PreferencesDialogDisplay::StoreTranslucency() {
    Preferences& preferences = GetPreferences();
    preferences.translucentWindows = IsButtonChecked(kTranslucent);
    // Stored also while the box is greyed, so the choice is still there when translucency is
    // switched on again.
    preferences.translucentWindowsExcludeVideo = IsButtonChecked(kButNoFilms);
    preferences.translucentWindowsPercent = percent_->GetPosition();
    window_.ApplyToolWindowTranslucency();
}

void PreferencesDialogDisplay::EnableTranslucency() {
    for (const int id : {kButNoFilms, kPercent, kPercentText})
        EnableControl(id, IsButtonChecked(kTranslucent));
}

// Translucency stays: it is an item of the Window menu too.
void PreferencesDialogDisplay::Cancel() {
    // Smoothing was changed in the window while the page was open, so it has to be put back here.
    SetLevel(levelAtStart_);
}
