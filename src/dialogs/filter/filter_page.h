/*
 * Base of the filter dialog's pages, which hands them the music and the settings they share.
 */
#pragma once

#include "core/resources/res_id.h"
#include "gui/dialogs/property_sheet_page.h"
#include "score/selection/filter_settings.h"

class Music;

// The criteria for one kind of objects.
class FilterPage : public PropertySheetPage {
public:
    FilterPage(const ResId& dialogTemplate, GuiPropertySheet* sheet, Music& music,
               FilterSettings& settings)
        : PropertySheetPage(dialogTemplate, sheet, String()), music_(music), settings_(settings) {}

    virtual void Reset() {} // its controls take everything

protected:
    Music& GetMusic() const { return music_; }
    FilterSettings& GetSettings() const { return settings_; }

private:
    Music& music_;
    // The caller's own settings, not a copy: what one page applies is there for the dialog at
    // once.
    FilterSettings& settings_;
};
