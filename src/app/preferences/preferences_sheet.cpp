/*
 * Builds the pages of the preferences sheet on the stack, runs it as a modal dialog and tells
 * whether the user accepted it. The pages get the sheet's address and, where they need them, the
 * window or its preferences to work on. The font equivalents are loaded and saved here, as two
 * pages share one object.
 */
#include "app/preferences/preferences_sheet.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "app/preferences/preferences_dialog_display.h"
#include "app/preferences/preferences_dialog_files.h"
#include "app/preferences/preferences_dialog_menus_and_shortcuts.h"
#include "app/preferences/preferences_dialog_midi.h"
#include "app/preferences/preferences_dialog_mouse.h"
#include "app/preferences/preferences_dialog_music_terms.h"
#include "app/preferences/preferences_dialog_other.h"
#include "app/preferences/preferences_dialog_score_position.h"
#include "app/preferences/preferences_dialog_textures.h"
#include "dialogs/styles/font_equivalents.h"
#include "dialogs/styles/music_font_equivalents_dialog.h"
#include "dialogs/styles/text_font_equivalents_dialog.h"
#include "gui/dialogs/list_property_sheet.h"
#include "texts/audio_export.h"
#include "texts/preferences.h"

#include <algorithm>

bool ShowPreferencesSheet(VellomarMainWindow& window) {
    constexpr int listWidth = 135; // pixels
    // Static, so it lasts from one call to the next while the program runs. It counts in the order
    // of the list below, which decides what page a number means.
    static int lastPage = 0;
    Preferences& preferences = window.GetPreferences();
    PropertySheetPageList pages;
    ListPropertySheet sheet(&window, ResId(Texts::Preferences).GetString(), pages, lastPage,
                            listWidth);
    PreferencesDialogDisplay display(&sheet, window);
    PreferencesDialogFiles files(&sheet, window);
    FontEquivalents fonts;
    // Comes before the two font pages are made, which both take this object.
    fonts.LoadComponent();
    TextFontEquivalentsDialog textFonts(&sheet, fonts);
    PreferencesDialogMenusAndShortcuts shortcuts(&sheet, window);
    PreferencesDialogMouse mouse(&sheet, preferences, window.GetCurrentView());
    MusicFontEquivalentsDialog musicFonts(&sheet, fonts);
    PreferencesDialogMIDI midi(&sheet, preferences);
    PreferencesDialogScorePosition position(&sheet, preferences);
    PreferencesDialogTextures textures(&sheet, window);
    PreferencesDialogMusicTerms terms(&sheet, preferences, window);
    PreferencesDialogOther other(&sheet, preferences, window.GetNotAgainMessages());
    // The list can be filled only now, as each page needs the sheet first; DoModal has to come
    // after it.
    pages = {&display, &files,    &textFonts, &shortcuts, &mouse, &musicFonts,
             &midi,    &position, &textures,  &terms,     &other};
    const bool isAccepted = sheet.DoModal();
    // A negative index becomes 0, so that the next call opens on the first page.
    lastPage = std::max(sheet.GetCurrentPageIndex(), 0);
    if (!fonts.SaveIfChanged()) // also what was changed before Cancel
        window.ShowMessage(String(ResId(Texts::CannotCreate), textFonts.GetTitle()));
    return isAccepted;
}
