/*
 * Fills a combo box with the library names and one extra entry at the end, which opens a dialog
 * for a new library. After that dialog succeeds, the list is filled again with the new name
 * selected.
 */
#include "dialogs/chords/chord_libraries_combo.h"

#include "components/chord_diagram_library.h"
#include "core/resources/res_id.h"
#include "core/text/text_functions.h"
#include "dialogs/chords/new_chord_library_dialog.h"
#include "texts/chord_diagrams.h"

#include <algorithm>

ChordLibrariesCombo::ChordLibrariesCombo(EventWindow* dialog, ComboBoxCallback* callback, int id)
    : GuiComboBox(dialog, callback, id) {}

void ChordLibrariesCombo::Fill(const String& selected) {
    String wanted = selected;
    StripAfterMarker(wanted);
    // Without a match the first entry is selected; when there are no libraries, that is the one
    // for a new library.
    int chosen = 0;
    Clear();
    for (const String& listed : ChordDiagramLibrary().ListLibraries()) {
        const int index = AddString(listed);
        String name = listed;
        StripAfterMarker(name);
        if (name.EqualsNoCase(wanted)) chosen = index;
    }
    // Must stay last: IsNewEntrySelected knows it by its position.
    AddString(ResId(Texts::NewChordLibrary).GetString());
    SetSelection(chosen);
}

bool ChordLibrariesCombo::IsNewEntrySelected() const {
    return GetSelection() == GetCount() - 1;
}

bool ChordLibrariesCombo::CreateNewLibrary() {
    if (!IsNewEntrySelected()) return false;
    NewChordLibraryDialog dialog(GetDialog());
    if (!dialog.DoModal()) return false;
    Fill(dialog.GetName());
    return true;
}
