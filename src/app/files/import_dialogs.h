#pragma once

#include "document/import/import_host.h"

class DialogOwner;
struct ImportRequest;

// Asks the user what importers want to know, in dialogs over the main window.
class ImportDialogs : public ImportHost {
public:
    // The user may change which updates older scores get.
    ImportDialogs(DialogOwner& dialogs, ScoreUpdateOptions& updates)
        : dialogs_(dialogs), updates_(updates) {}
    // For a file that nobody could read, unless the user was told why.
    void TellIfUnknown(const ImportRequest& request);
    bool WasCancelled() const { return wasCancelled_; }

    void ShowMessage(const String& text) override;
    bool AskYesNo(const String& question, bool unasked) override;
    bool AskYesNoNotAgain(const String& question, bool unasked) override;
    bool AskToOpenAnyway(const String& question) override;
    bool AskGoOn(const String& problem, bool& asksAgain) override;
    bool ChooseOptions(MusicXMLOptions& options) override;
    bool ChooseOptions(MIDIImportOptions& options) override;
    bool ChooseOptions(XFChannels& channels) override;
    bool ChooseOptions(ScanOptions& options) override;
    Updating ChooseUpdates(ScoreUpdateOptions& options, const Music& music, uint32_t fileVersion,
                           const String& name) override;
    void TellOfRepairs() override;
    std::vector<const DefaultInstrument*>
    ChooseInstruments(const std::vector<String>& staves) override;
    std::unique_ptr<Score> LoadPaper(const String& name) override;
    std::unique_ptr<ProgressCallback> ShowProgress(const String& title) override;

private:
    DialogOwner& Show();        // for a dialog that comes now
    bool Noted(bool goesOn);    // the answer itself

    DialogOwner& dialogs_;
    ScoreUpdateOptions& updates_;
    bool wereShown_ = false;
    bool wasCancelled_ = false;
};
