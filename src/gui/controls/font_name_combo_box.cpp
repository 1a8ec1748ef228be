/*
 * Fills a combo box with the names of the installed font families, except raster fonts, as soon as
 * it is constructed.
 */
#include "gui/controls/font_name_combo_box.h"

#include "graphics/font_family_list.h"
#include "graphics/font_lookup.h"

FontNameComboBox::FontNameComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id)
    : GuiComboBox(dialog, callback, id) {
    Fill();
}

FontNameComboBox::FontNameComboBox(EventWindow* parent, ComboBoxCallback* callback, int id, int x,
                                   int y, int width, int height, bool isSorted, Kind kind)
    : GuiComboBox(parent, callback, id, x, y, width, height, isSorted, kind) {
    Fill();
}

void FontNameComboBox::Fill() {
    // Emptied first, so that filling again does not list names twice.
    Clear();
    ListInstalledFonts();
    // Taken by reference after the fonts have been listed, so the loop reads the list without
    // copying it.
    const FontFamilyList& fonts = InstalledFonts();
    for (int i = 0; i < fonts.Count(); ++i)
        if (fonts[i].kind != FontFamilyEntry::Raster) AddString(fonts[i].name);
}
