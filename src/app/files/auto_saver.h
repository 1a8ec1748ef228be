#pragma once

#include "core/files/disk_file.h"
#include "core/non_copyable.h"
#include "gui/application/gui_timer.h"

#include <chrono>
#include <memory>
#include <optional>
#include <vector>

class BackgroundWriter;
class NameLock;
class OpenScore;
class ScoreBackups;
class ScoreFolders;
class VellomarMainWindow;

// Keeps a copy of every open score that was changed or saved, for the case that the editor does not
// end as it should: the next start offers them. A clean end takes them away. What was rescued in
// this way goes only when it has been saved again, else it stays among the backups.
class AutoSaver : private TimerCallback, NonCopyable {
public:
    AutoSaver(VellomarMainWindow& window, const ScoreFolders& folders, const ScoreBackups& backups);
    ~AutoSaver();

    void SetInterval(bool isOn, int minutes);

    void ScoreOpened(); // the clock runs while there are scores
    void ScoreSaved(const OpenScore& score);
    void ScoreClosed(const OpenScore& score);
    void FolderChanged(); // that of the scores, and with it the one of the copies

    // Writes every changed score, in the background.
    void SaveChangedScores();
    void SaveChangedScoresAtOnce(); // the program may be ended at any time
    // Asks whether to open what an earlier run left behind.
    void RecoverScores();
    // The editor ends. Only copies of these scores stay, for the next start.
    void EndSession(const std::vector<OpenScore*>& unsaved);

private:
    struct Copy {
        const OpenScore* score;
        DiskFile file;
        std::unique_ptr<NameLock> lock; // other copies of the program leave it alone
        bool isRescued = false;         // holds what an earlier run left, which is nowhere else
    };

    void OnTimer(GuiTimer* timer) override;
    void StartTimer(int milliseconds);
    void SaveWhenPossible();
    bool IsUserFree() const;
    void FinishSaving();
    std::vector<Copy>::iterator FindCopy(const OpenScore& score);
    const DiskFile& GetCopyOf(const OpenScore& score); // free to be written
    void Drop(Copy& copy) const;

    VellomarMainWindow& window_;
    const ScoreFolders& folders_;
    const ScoreBackups& backups_;
    std::vector<Copy> copies_;
    std::unique_ptr<BackgroundWriter> writer_;
    OwnedTimer timer_;
    bool isOn_ = true;
    std::optional<std::chrono::steady_clock::time_point> dueSince_; // until copies are written
    bool isSaving_ = false; // the writer works for a tick of the clock
    int interval_ = 10;     // minutes
};
