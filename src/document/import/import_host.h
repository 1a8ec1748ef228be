#pragma once

#include "core/text/text.h"

#include <cstdint>
#include <memory>
#include <vector>

class DefaultInstrument;
class Music;
class ProgressCallback;
class Score;
class ScoreUpdateOptions;
struct MusicXMLOptions;
struct MIDIImportOptions;
struct ScanOptions;
struct XFChannels;

// Whoever has a file imported: importers tell it what the user should know, and ask it what their
// file leaves open. This one keeps quiet and answers as nobody could be asked; the editor's shows
// dialogs.
class ImportHost {
public:
    virtual ~ImportHost() = default;
    static ImportHost& GetQuiet();

    virtual void ShowMessage(const String&) {}
    // `unasked` is the answer when there is nobody to ask.
    virtual bool AskYesNo(const String&, bool unasked) { return unasked; }
    // With a box that keeps the answer for all files to come.
    virtual bool AskYesNoNotAgain(const String&, bool unasked) { return unasked; }
    // Whether to open a file that may hold surprises. The box keeps a "yes" for all files to come.
    virtual bool AskToOpenAnyway(const String&) { return true; }
    // Something is wrong in the file, and more may be: the box clears `asksAgain`, which the
    // importer keeps while it reads this file.
    virtual bool AskGoOn(const String& problem, bool& asksAgain);

    // What users choose before a file becomes a score, in one function for each kind of options.
    // They hold as they are when nobody is asked. False: the user gives it up.
    virtual bool ChooseOptions(MusicXMLOptions&) { return true; }
    virtual bool ChooseOptions(MIDIImportOptions&) { return true; }
    virtual bool ChooseOptions(XFChannels&) { return true; }
    virtual bool ChooseOptions(ScanOptions&) { return false; } // scans are never opened unasked
    // What is done to a score that an older version wrote, which is the user's choice for all
    // scores. Unasked, it stays as it is.
    enum class Updating { No, Yes, GiveUp };
    virtual Updating ChooseUpdates(ScoreUpdateOptions&, const Music&, uint32_t /*fileVersion*/,
                                   const String& /*name*/) {
        return Updating::No;
    }
    // Notes or signs of an older score were changed as it was read.
    virtual void TellOfRepairs() {}
    // For staves of those names, from the top; none to have them chosen by name.
    virtual std::vector<const DefaultInstrument*> ChooseInstruments(const std::vector<String>&) {
        return {};
    }

    // The paper of that name that the user has for new scores; null when there is none.
    virtual std::unique_ptr<Score> LoadPaper(const String& name);

    // Follows the work until it is deleted, and answers false when the user gives it up. Never
    // null. It may be called as often as is convenient.
    virtual std::unique_ptr<ProgressCallback> ShowProgress(const String& title);
};
