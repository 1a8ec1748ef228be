/*
 * Fills the boxes of a page from the preferences and writes back those that the user changed. What
 * was shown is remembered, in wereChecked_ for boxes and in shown_ for fields, and later compared
 * with the controls. OnInitDialog has to run before StoreBoxes, which reads wereChecked_ by the
 * index of the box.
 */
#include "app/preferences/preferences_page.h"

#include <algorithm>

PreferencesPage::PreferencesPage(const ResId& dialogTemplate, GuiPropertySheet* sheet, int title,
                                 Preferences& preferences, std::span<const PreferenceBox> boxes)
    : PropertySheetPage(dialogTemplate, sheet, ResId(title).GetString()), preferences_(preferences),
      boxes_(boxes) {}

bool PreferencesPage::OnInitDialog() {
    for (const PreferenceBox& box : boxes_) {
        // A reversed box shows the opposite: a value of true leaves it empty. StoreBoxes turns it
        // back the same way, so checking that box stores false.
        const bool isChecked = box.value(GetPreferences()) != box.isReversed;
        CheckButton(box.id, isChecked);
        if (box.otherButton) CheckButton(box.otherButton, !isChecked);
        wereChecked_.push_back(isChecked);
    }
    return PropertySheetPage::OnInitDialog();
}

bool PreferencesPage::Apply() {
    StoreBoxes();
    return true;
}

void PreferencesPage::StoreBoxes() {
    Preferences& preferences = GetPreferences();
    const bool opensTab = preferences.openTabAfterExport;
    for (size_t i = 0; i < boxes_.size(); ++i) {
        const bool isChecked = IsButtonChecked(boxes_[i].id);
        if (isChecked == wereChecked_[i]) continue;
        boxes_[i].value(preferences) = isChecked != boxes_[i].isReversed;
    }
    // Whoever decides it here need not be asked.
    if (preferences.openTabAfterExport != opensTab) preferences.askIfOpenTabAfterExport = false;
}

void PreferencesPage::ShowField(int id, const String& text) {
    SetControlText(id, text);
    shown_[id] = text;
}

bool PreferencesPage::IsFieldChanged(int id) const {
    const auto shown = shown_.find(id);
    // A field that was never shown or remembered counts as changed, so StoreNumber would store it.
    return shown == shown_.end() || GetControlText(id) != shown->second;
}

int PreferencesPage::ReadNumber(int id, int minimum, int maximum) const {
    return std::clamp(GetControlText(id).ToInt(), minimum, maximum);
}
