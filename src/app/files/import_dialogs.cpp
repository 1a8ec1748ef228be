/*
 * Answers the questions of an import by showing dialogs, and remembers two things for the caller:
 * whether anything was shown and whether the user cancelled. Show() notes the first and gives
 * access to the dialogs; Noted() and the progress window note the second. Neither mark is taken
 * back here, so one cancelled step counts for the whole life of the object.
 */
#include "app/files/import_dialogs.h"

#include "app/mainwindow/dialog_owner.h"
#include "components/vellomar_component_manager.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "dialogs/files/musicxml_import_dialog.h"
#include "dialogs/files/opt_import_dialog.h"
#include "dialogs/files/update_score_dialog.h"
#include "dialogs/instruments/opt_instrument_dialog.h"
#include "dialogs/midi/midi_option_sheets.h"
#include "dialogs/midi/xf_import_channels_dialog.h"
#include "document/filters/file_filter.h"
#include "document/score.h"
#include "gui/dialogs/message_check_dialog.h"
#include "gui/dialogs/not_again_messages.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/dialogs/yes_no_not_again_dialog.h"
#include "gui/window_procedure.h"
#include "texts/files.h"
#include "texts/musicxml.h"
#include "texts/older_files.h"

namespace {

class ImportProgress : public ProgressDialog {
public:
    ImportProgress(GuiWindow& parent, const String& title, bool& wasCancelled)
        : ProgressDialog(&parent, title, Cancelling::AtOnce), wasCancelled_(wasCancelled) {}
    // The outcome is passed on only when the window goes away. The |= keeps an earlier
    // cancellation even if this window was not cancelled.
    ~ImportProgress() override { wasCancelled_ |= IsCancelled(); }

private:
    bool& wasCancelled_;
};

} // namespace

DialogOwner& ImportDialogs::Show() {
    wereShown_ = true;
    return dialogs_;
}

// Returns the answer unchanged, so that it can wrap a dialog's result inside a condition.
bool ImportDialogs::Noted(bool goesOn) {
    wasCancelled_ |= !goesOn;
    return goesOn;
}

// The global function has the same name; without the leading colons the method would call itself.
void ImportDialogs::ShowMessage(const String& text) {
    wereShown_ = true;
    ::ShowMessage(text);
}

void ImportDialogs::TellIfUnknown(const ImportRequest& request) {
    // Speaks up only if the import has been silent so far. ShowMessage sets the mark, so a second
    // declined file brings no second message.
    if (request.isDeclined && !wereShown_)
        ShowMessage(ResId(Texts::CannotOpenFile).GetString() + request.file.GetName());
}

bool ImportDialogs::AskYesNo(const String& question, bool) {
    // A No here is an answer, not a cancellation, so it does not go through Noted.
    return Show().AskYesNo(question);
}

bool ImportDialogs::AskYesNoNotAgain(const String& question, bool) {
    return Show().GetNotAgainMessages().AskYesNoNotAgain(question, {}, true);
}

bool ImportDialogs::AskToOpenAnyway(const String& question) {
    return Show().GetNotAgainMessages().AskYesNoNotAgain(question);
}

bool ImportDialogs::AskGoOn(const String& problem, bool& asksAgain) {
    YesNoNotAgainDialog dialog(&Show().GetDialogParent(), ResId(Texts::MusicXMLError), problem);
    const bool isYes = dialog.DoModal();
    // Passed back for both answers, whereas only a No counts as cancelling.
    asksAgain = dialog.GetAskAgain();
    return Noted(isYes);
}

bool ImportDialogs::ChooseOptions(MusicXMLOptions& options) {
    MusicXMLImportDialog dialog(&Show().GetDialogParent(), options);
    // On cancelling, the caller's options keep their values; they are replaced only after the
    // dialog was confirmed.
    if (!Noted(dialog.DoModal())) return false;
    options = dialog.GetOptions();
    return true;
}

bool ImportDialogs::ChooseOptions(MIDIImportOptions& options) {
    return Noted(AskMIDIImportOptions(Show().GetDialogParent(), options));
}

bool ImportDialogs::ChooseOptions(XFChannels& channels) {
    XFImportChannelsDialog dialog(&Show().GetDialogParent(), channels);
    if (!Noted(dialog.DoModal())) return false;
    channels = dialog.GetChannels();
    return true;
}

bool ImportDialogs::ChooseOptions(ScanOptions& options) {
    OPTImportDialog dialog(&Show().GetDialogParent(), options);
    if (!Noted(dialog.DoModal())) return false;
    options = dialog.GetOptions();
    return true;
}

ImportHost::Updating ImportDialogs::ChooseUpdates(ScoreUpdateOptions& options, const Music& music,
                                                  uint32_t fileVersion, const String& name) {
    UpdateScoreDialog dialog(&Show().GetDialogParent(), updates_, fileVersion, music, name);
    if (!Noted(dialog.DoModal())) return Updating::GiveUp;
    // The choices pass through a member, which outlasts this call and is given to the dialog again
    // for the next score.
    options = updates_;
    return Updating::Yes;
}

// Whoever has enough of it sees it again after the next start: other scores may need care.
void ImportDialogs::TellOfRepairs() {
    // Static, so the choice holds for all imports until the program ends.
    static bool isShown = true;
    if (!isShown) return;
    MessageCheckDialog dialog(&Show().GetDialogParent(), ResId(Texts::ScoreConverted),
                              ResId(Texts::OldScoreConverted));
    dialog.DoModal();
    isShown = dialog.KeepShowing();
}

std::vector<const DefaultInstrument*>
ImportDialogs::ChooseInstruments(const std::vector<String>& staves) {
    OPTInstrumentDialog dialog(&Show().GetDialogParent(), staves);
    // An empty list tells the caller that the user cancelled; it is not noted as cancelling the
    // import.
    return dialog.DoModal() ? dialog.GetInstruments() : std::vector<const DefaultInstrument*>();
}

std::unique_ptr<Score> ImportDialogs::LoadPaper(const String& name) {
    VellomarComponentManager papers(ComponentKind::ManuscriptPaper);
    papers.Rescan();
    try {
        return papers.LoadScore(name);
    } catch (...) {
        // Exceptions end here: the user sees the error and the caller gets null.
        ShowCaughtException();
        return nullptr;
    }
}

std::unique_ptr<ProgressCallback> ImportDialogs::ShowProgress(const String& title) {
    // The window writes to wasCancelled_ when it is destroyed, so it must go before this object
    // does, and the mark can be relied on only afterwards.
    return std::make_unique<ImportProgress>(Show().GetDialogParent(), title, wasCancelled_);
}
