#pragma once

#include "core/files/disk_file.h"

class AutoSaver;
class ExportFilter;
class FileChooser;
class OpenScore;
class ResId;
class ScoreBackups;
class ScoreFolders;
class VellomarMainWindow;

// Writes open scores to their files, and asks about changes that would be lost.
class ScoreSaver {
public:
    ScoreSaver(VellomarMainWindow& window, FileChooser& chooser, const ScoreFolders& folders,
               const ScoreBackups& backups, AutoSaver& autoSaver)
        : window_(window), chooser_(chooser), folders_(folders), backups_(backups),
          autoSaver_(autoSaver) {}

    // These answer false when the user changed their mind, or was told why it failed.
    bool SaveOpenScore(OpenScore& score); // asks for a name when it has none
    bool SaveOpenScoreAs(OpenScore& score);
    bool SaveOpenScoreAs(OpenScore& score, const DiskFile& file); // without asking

    // For an older version of the editor, which is told once what that means. The score goes on
    // with its own file, and what it has to be saved.
    bool SaveForOlderVersion(OpenScore& score); // asks for both
    bool SaveForOlderVersion(OpenScore& score, const DiskFile& file, int version, bool warns);

    // The score goes on with its own file.
    bool SaveCopy(OpenScore& score, const DiskFile& file);

    // For other programs: the score stays as it is, and keeps its own file.
    bool ExportScore(const OpenScore& score, ExportFilter& filter, const ResId& title);

    // What plug-ins write is not for the files of open scores, other than the one that is saved,
    // nor for the backups. Before a score is replaced, it is kept there.
    bool MayWrite(const DiskFile& file, const OpenScore* saved = nullptr) const;
    bool MayReplace(const DiskFile& file, const OpenScore* saved = nullptr) const;

    enum class Outcome { Saved, Declined, StillUnsaved };
    Outcome AskSaveChanges(OpenScore& score, bool mayCancel = true);

private:
    struct Target {
        DiskFile file; // not set: the user changed their mind
        int version = 0;
    };
    Target AskForTarget(const OpenScore& score, const ExportFilter& filter, const ResId& title);
    // Backups are deleted in time, and an open score would lose what it has in its file, unless it
    // is the owner itself that is saved there. Tells what is wrong.
    bool IsFree(const DiskFile& target, const OpenScore* owner = nullptr) const;
    bool MayReplaceOwnFile(const OpenScore& score) const; // asks when somebody else changed it
    void MakeBackup(const DiskFile& file);
    bool ExportFile(OpenScore& score, const DiskFile& file, int version = 4);
    void FinishSaving(OpenScore& score);

    VellomarMainWindow& window_;
    FileChooser& chooser_;
    const ScoreFolders& folders_;
    const ScoreBackups& backups_;
    AutoSaver& autoSaver_;
    bool hasToldOfBackups_ = false; // that they cannot be written
};
