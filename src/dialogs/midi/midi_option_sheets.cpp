/*
 * Runs two tabbed sheets, each on a copy of the options that replaces the caller's only when the
 * user accepts. Both pages of a sheet refer to that one copy, so each sees what the other has
 * stored.
 */
#include "dialogs/midi/midi_option_sheets.h"

#include "dialogs/midi/flexitime_page.h"
#include "dialogs/midi/midi_file_page.h"
#include "dialogs/midi/notation_page.h"
#include "document/import/midi_import_options.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "texts/midi_options.h"

bool AskMIDIImportOptions(GuiWindow& parent, MIDIImportOptions& options) {
    MIDIImportOptions chosen = options;
    PropertySheetPageList pages;
    TabbedPropertySheet sheet(&parent, ResId(Texts::OpenMIDIFile), pages);
    MIDIFilePage file(&sheet, chosen);
    NotationPage notation(&sheet, chosen);
    // A page needs the sheet to be constructed, so the sheet gets an empty list first, which must
    // be filled before DoModal.
    pages = {&file, &notation};
    if (!sheet.DoModal()) return false;
    options = chosen;
    return true;
}

bool AskFlexiTimeOptions(GuiWindow& parent, MIDIImportOptions& options,
                         PlaybackPreferences& preferences, bool& usesOwnTimes) {
    MIDIImportOptions chosen = options;
    PropertySheetPageList pages;
    TabbedPropertySheet sheet(&parent, ResId(Texts::FlexiTimeOptions), pages);
    // Only the options are copied: preferences and usesOwnTimes are the caller's own objects.
    FlexitimePage flexitime(&sheet, chosen.notation, preferences, usesOwnTimes);
    NotationPage notation(&sheet, chosen);
    pages = {&flexitime, &notation};
    if (!sheet.DoModal()) return false;
    options = chosen;
    return true;
}
