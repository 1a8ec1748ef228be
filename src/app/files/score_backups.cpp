/*
 * Copies score files into the backup folder under rising numbers and deletes the oldest copies
 * beyond the limit. MakeBackup uses Keep for the copy and then Purge; Keep may also be called
 * alone, which purges nothing. The name comes from GetNextFile, which looks at the folder afresh.
 */
#include "app/files/score_backups.h"

#include "app/files/score_folders.h"
#include "core/files/disk_file.h"
#include "core/logging/file_logger.h"
#include "core/resources/res_id.h"
#include "core/text/string_list.h"
#include "texts/document.h"

#include <algorithm>

namespace {

// How many backups of it there were before; 0 for a file that is no backup of that score.
int NumberOf(const DiskFile& backup, const String& prefix) {
    const String name = backup.GetNameWithoutExtension();
    return name.StartsWith(prefix) ? name.Mid(name.FindLast(u'_') + 1).ToInt() : 0;
}

} // namespace

// Who wants no backups still has what was kept for other reasons: nothing is purged then.
bool ScoreBackups::MakeBackup(const DiskFile& score) const {
    if (limit_ == 0) return true;
    LogLine(u"save") << u"-- Backup started";
    // Comes before the purge so that the new copy counts towards the limit; the purge follows even
    // when copying failed.
    const bool isKept = Keep(score);
    Purge();
    LogLine(u"save") << u"-- Backup finished";
    return isKept;
}

// Its age counts from now on, however old the score is.
bool ScoreBackups::Keep(const DiskFile& score) const {
    const DiskFile backup = GetNextFile(score);
    // Purge sorts by this time: with the score's old one, a fresh copy could be the first to go.
    return score.CopyTo(backup) && backup.SetModifiedNow();
}

bool ScoreBackups::IsNameTooLong(const DiskFile& score) const {
    const DiskFile backup = GetNextFile(score);
    DiskFile possible = backup;
    possible.MakeLegalName();
    return possible.GetName().Length() < backup.GetName().Length();
}

DiskFile ScoreBackups::GetNextFile(const DiskFile& score) const {
    const DiskFolder folder = folders_.GetBackups();
    const String extension = ResId(Texts::ScoreExtension).GetString();
    const String prefix = score.GetNameWithoutExtension() + u'_';
    // One above the highest number found, so gaps stay: Song_1 and Song_3 lead to Song_4.
    int number = 1;
    for (const DiskFile& file : folder.ListFiles({extension}))
        number = std::max(number, NumberOf(file, prefix) + 1);
    return DiskFile(folder, prefix + String(number), extension);
}

void ScoreBackups::Purge() const {
    std::vector<DiskFile> files =
        folders_.GetBackups().ListFiles({ResId(Texts::ScoreExtension).GetString()});
    const int count = static_cast<int>(files.size());
    LogLine(u"save") << u"--- got " << count << u" backup files, maximum = " << limit_;
    // 43 files with a limit of 40 leave 3 to delete.
    const int surplus = count - limit_;
    if (surplus <= 0) return;

    // The entries point into files, which must stay unchanged until the loop below is done.
    std::vector<std::pair<int64_t, const DiskFile*>> byAge;
    for (const DiskFile& file : files)
        byAge.emplace_back(file.GetModificationTime(), &file);
    std::stable_sort(byAge.begin(), byAge.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    for (int i = 0; i < surplus; ++i) {
        LogLine(u"save") << u"--- purging backup file " << byAge[i].second->GetName();
        byAge[i].second->Delete();
    }
}
