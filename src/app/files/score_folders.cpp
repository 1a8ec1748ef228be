/*
 * Works out the folders for scores, backups and auto-saves, each below the one before, and makes
 * them on the way. Nothing is cached, so a changed setting moves all three at the next call. The
 * two tests on files use the same folders.
 */
#include "app/files/score_folders.h"

#include "core/files/file_operations.h"
#include "core/resources/res_id.h"
#include "texts/application.h"

namespace {

// A folder without a name of its own would be the one above it, where the user's scores are: old
// backups and auto-saves are deleted.
DiskFolder MakeBelow(const DiskFolder& parent, int nameId, const WChar* fallback) {
    const String name = ResId(nameId).GetString().Trimmed();
    const DiskFolder folder(parent, name.IsEmpty() ? String(fallback) : name);
    folder.EnsureExists();
    return folder;
}

} // namespace

DiskFolder ScoreFolders::GetScores() const {
    if (scores_.IsEmpty())
        return MakeBelow(DiskFolder::GetSpecialFolder(SpecialFolder::Documents),
                         Texts::ScoresFolder, u"Scores");
    const DiskFolder folder(scores_);
    folder.EnsureExists();
    return folder;
}

DiskFolder ScoreFolders::GetBackups() const {
    return MakeBelow(GetScores(), Texts::BackupsFolder, u"Backups");
}

DiskFolder ScoreFolders::GetAutoSaves() const {
    return MakeBelow(GetBackups(), Texts::AutoSaveFolder, u"AutoSave");
}

// Looks at the direct parent alone: a file in a subfolder of its own below the backups doesn't
// count here, but does in HaveBackupsAbove.
bool ScoreFolders::HoldBackup(const DiskFile& file) const {
    const DiskFolder folder = file.GetParent();
    return folder.IsSameFolder(GetBackups()) || folder.IsSameFolder(GetAutoSaves());
}

bool ScoreFolders::HaveBackupsAbove(const DiskFile& file) const {
    const DiskFolder backups = GetBackups();
    // Links are resolved first, since a path through a link wouldn't show the backups among its
    // parents.
    DiskFolder folder = DiskFile(ResolveLinks(file.GetPathString())).GetParent();
    while (!folder.IsSameFolder(backups)) {
        const DiskFolder parent = folder.GetParent();
        // The topmost folder is its own parent, which ends the walk.
        if (parent == folder) return false;
        folder = parent;
    }
    return true;
}
