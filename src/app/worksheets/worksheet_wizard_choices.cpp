/*
 * Makes the one shared set of choices on the first call of Get, with defaults for questions, paper
 * and notes.
 */
#include "app/worksheets/worksheet_wizard_choices.h"

#include "core/system/user_locale.h"
#include "document/paper_sizes.h"

WorksheetWizardChoices& WorksheetWizardChoices::Get() {
    // Never deleted, so it keeps the last choices until the program ends.
    static auto* const choices = [] {
        constexpr int questions = 8;
        auto* const first = new WorksheetWizardChoices;
        WorksheetRequest& request = first->request;
        request.questions = questions;
        request.paperCode =
            IsLetterPaperCountry() ? PaperSizeTable::kLetterCode : PaperSizeTable::kA4Code;
        request.datesStudents = request.datesTeacher = request.asksForName = true;
        request.notesCompletion = request.notesTeacher = request.notesGroup = true;
        return first;
    }();
    return *choices;
}
