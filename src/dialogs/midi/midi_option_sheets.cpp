#include "dialogs/midi/midi_option_sheets.h"

#include "core/resource_number.h"
#include "dialogs/midi/flexitime_page.h"
#include "dialogs/midi/midi_file_page.h"
#include "dialogs/midi/notation_page.h"
#include "document/import/midi_import_options.h"
#include "gui/dialogs/tabbed_property_sheet.h"

bool AskMIDIImportOptions(GuiWindow& parent, MIDIImportOptions& options) {
    MIDIImportOptions chosen = options;
    PropertySheetPageList pages;
    TabbedPropertySheet sheet(&parent, ResId(12110_text), pages);
    MIDIFilePage file(&sheet, chosen);
    NotationPage notation(&sheet, chosen);
    pages = {&file, &notation};
    if (!sheet.DoModal()) return false;
    options = chosen;
    return true;
}

bool AskFlexiTimeOptions(GuiWindow& parent, MIDIImportOptions& options, bool& usesOwnTimes) {
    MIDIImportOptions chosen = options;
    PropertySheetPageList pages;
    TabbedPropertySheet sheet(&parent, ResId(12109_text), pages);
    FlexitimePage flexitime(&sheet, usesOwnTimes);
    NotationPage notation(&sheet, chosen);
    pages = {&flexitime, &notation};
    if (!sheet.DoModal()) return false;
    options = chosen;
    return true;
}
