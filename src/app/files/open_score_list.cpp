/*
 * Owns the open scores and finds them by file, view or score content. Add takes a score over and
 * Remove gives it back to the caller; the Find methods lend plain pointers, null when nothing
 * matches, that last as long as the score itself.
 */
#include "app/files/open_score_list.h"

#include "core/files/file_stamp.h"
#include "view/score_view.h"

#include <algorithm>

OpenScore& OpenScoreList::Add(std::unique_ptr<OpenScore> score) {
    scores_.push_back(std::move(score));
    return *scores_.back();
}

std::unique_ptr<OpenScore> OpenScoreList::Remove(const OpenScore& score) {
    const auto place = std::find_if(scores_.begin(), scores_.end(),
                                    [&](const auto& entry) { return entry.get() == &score; });
    if (place == scores_.end()) return nullptr;
    // Taken out before the erase, which would otherwise destroy the score along with its entry.
    std::unique_ptr<OpenScore> removed = std::move(*place);
    scores_.erase(place);
    return removed;
}

OpenScore* OpenScoreList::FindFile(const DiskFile& file) const {
    const FileStamp wanted = FileStamp::Of(file.GetPathString());
    for (const auto& score : scores_) {
        const DiskFile own = score->GetFile();
        // A score without a file cannot match.
        if (!own.IsSet()) continue;
        if (own == file || wanted.IsSameFile(FileStamp::Of(own.GetPathString())))
            return score.get();
    }
    return nullptr;
}

OpenScore* OpenScoreList::FindOf(const ScoreView& view) const {
    for (const auto& score : scores_)
        for (int i = 0; i < score->GetViewCount(); ++i)
            if (score->GetView(i) == static_cast<const ScoreLayoutView*>(&view)) return score.get();
    return nullptr;
}

OpenScore* OpenScoreList::FindOf(const Score& score) const {
    for (const auto& each : scores_)
        if (&each->GetScore() == &score) return each.get();
    return nullptr;
}
