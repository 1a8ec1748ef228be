/*
 * Runs a modal sheet whose pages all change the same draft, so that what one page changes is there
 * for the others. The caller's stave type stays as it is, and the result is read from the draft
 * after OK.
 */
#include "dialogs/staves/stave_type_editor.h"

#include "dialogs/staves/general_stave_type_dialog.h"
#include "dialogs/staves/notes_stave_type_dialog.h"
#include "dialogs/staves/percussion_stave_type_dialog.h"
#include "dialogs/staves/tabbed_stave_type_dialog.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "texts/signs.h"

StaveTypeEditor::StaveTypeEditor(GuiWindow* parent, Music& music, const StaveType& type,
                                 std::function<void(uint8_t)> play)
    : parent_(parent), music_(music), draft_(type), play_(std::move(play)) {}

bool StaveTypeEditor::Run() {
    PropertySheetPageList pages;
    // The pages need the sheet when they are made, so the list is still empty here and must be
    // filled before DoModal.
    TabbedPropertySheet sheet(parent_, ResId(Texts::StaveType).GetString(), pages);
    PercussionStaveTypeDialog percussion(&sheet, draft_, music_, play_);
    TabbedStaveTypeDialog tablature(&sheet, draft_);
    GeneralStaveTypeDialog general(&sheet, draft_);
    NotesStaveTypeDialog notes(&sheet, draft_);
    if (draft_.Get().Category == StaveType::Percussion) pages.push_back(&percussion);
    if (draft_.Get().IsTab()) pages.push_back(&tablature);
    pages.push_back(&general);
    pages.push_back(&notes);
    return sheet.DoModal();
}
