#pragma once

#include "app/mainwindow/preferences.h"
#include "gui/dialogs/property_sheet_page.h"

#include <map>
#include <span>
#include <vector>

// A check box for a value that is on or off, or a radio button with another one for "off".
struct PreferenceBox {
    int id;
    bool& (*value)(Preferences& preferences);
    bool isReversed = false;
    int otherButton = 0;
};

// Base of the pages for the user's preferences. Some values stand on two pages, and others change
// while the sheet is open: so a page stores only what the user changed on it. Its boxes are shown
// before BuildControls; a page with an Apply of its own calls StoreBoxes there.
class PreferencesPage : public PropertySheetPage {
public:
    bool OnInitDialog() override;
    bool Apply() override;

protected:
    PreferencesPage(const ResId& dialogTemplate, GuiPropertySheet* sheet, int title,
                    Preferences& preferences, std::span<const PreferenceBox> boxes = {});

    Preferences& GetPreferences() const { return preferences_; }

    void StoreBoxes();

    // Texts of fields and of lists. They count as changed when they are others than were shown.
    void ShowField(int id, const String& text);
    void RememberField(int id) { shown_[id] = GetControlText(id); }
    bool IsFieldChanged(int id) const;
    template <typename Value>
    void StoreNumber(int id, Value& value, int minimum, int maximum) const {
        if (IsFieldChanged(id)) value = static_cast<Value>(ReadNumber(id, minimum, maximum));
    }
    int ReadNumber(int id, int minimum, int maximum) const;

private:
    Preferences& preferences_;
    const std::span<const PreferenceBox> boxes_;
    std::vector<bool> wereChecked_; // by box
    std::map<int, String> shown_;   // by field
};
