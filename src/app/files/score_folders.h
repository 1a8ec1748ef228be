#pragma once

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/text/text.h"

// Where the user's scores lie, and below them their backups and auto-saved copies. The folders are
// made when they are missing.
class ScoreFolders {
public:
    // A path; empty for the one in the user's documents.
    void SetScoresFolder(const String& path) { scores_ = path; }
    const String& GetScoresFolderSetting() const { return scores_; }

    DiskFolder GetScores() const;
    DiskFolder GetBackups() const;
    DiskFolder GetAutoSaves() const;
    bool HoldBackup(const DiskFile& file) const;       // one that the editor deletes in time
    bool HaveBackupsAbove(const DiskFile& file) const; // however deep it lies

private:
    String scores_;
};
