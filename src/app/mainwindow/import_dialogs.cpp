/*
 * Puts the questions of an import to the user, with the main window as parent of the dialogs
 * opened here. The plain yes-or-no questions go to the window and its not-again messages instead,
 * and each answer comes back as a return value or through a reference.
 */
#include "app/mainwindow/import_dialogs.h"

#include "app/mainwindow/vellomar_main_window.h"
#include "core/errors.h"
#include "dialogs/musicxml_import_dialog.h"
#include "dialogs/opt_instrument_dialog.h"
#include "gui/application/gui_application.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"

void ImportDialogs::ShowMessage(const String& text) {
    ::ShowMessage(text);
}

bool ImportDialogs::AskYesNo(const String& question, bool) {
    return window_.AskYesNo(question);
}

bool ImportDialogs::AskYesNoNotAgain(const String& question, bool) {
    return window_.GetNotAgainMessages().AskYesNoNotAgain(question, {}, true);
}

// asksAgain is set after a No as well as a Yes, whatever it held before.
bool ImportDialogs::AskGoOn(const String& problem, bool& asksAgain) {
    YesNoNotAgainDialog dialog(&window_, GuiApplication::GetMessageCaption(), problem);
    const bool isYes = dialog.DoModal();
    asksAgain = dialog.GetAskAgain();
    return isYes;
}

// options is assigned only when the dialog is confirmed; the return value tells the two outcomes
// apart.
bool ImportDialogs::ChooseOptions(MusicXMLOptions& options) {
    MusicXMLImportDialog dialog(&window_, options);
    if (!dialog.DoModal()) return false;
    options = dialog.GetOptions();
    return true;
}

std::vector<const DefaultInstrument*>
ImportDialogs::ChooseInstruments(const std::vector<String>& staves) {
    OPTInstrumentDialog dialog(&window_, staves);
    return dialog.DoModal() ? dialog.GetInstruments() : std::vector<const DefaultInstrument*>();
}

std::unique_ptr<ProgressCallback> ImportDialogs::ShowProgress(const String& title) {
    return std::make_unique<ProgressDialog>(&window_, title, ProgressDialog::Cancelling::AtOnce);
}
