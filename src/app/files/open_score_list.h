#pragma once

#include "document/open_score.h"

#include <memory>
#include <vector>

class DiskFile;
class Score;
class ScoreView;

// The scores that are open, in the order in which they came. Each has at least one view.
class OpenScoreList {
public:
    OpenScore& Add(std::unique_ptr<OpenScore> score);
    std::unique_ptr<OpenScore> Remove(const OpenScore& score);

    bool IsEmpty() const { return scores_.empty(); }
    int Count() const { return static_cast<int>(scores_.size()); }
    OpenScore& At(int index) const { return *scores_[index]; }
    OpenScore* FindFile(const DiskFile& file) const; // also when it was opened through a link
    OpenScore* FindOf(const ScoreView& view) const;
    OpenScore* FindOf(const Score& score) const;

    auto begin() const { return scores_.begin(); }
    auto end() const { return scores_.end(); }

private:
    std::vector<std::unique_ptr<OpenScore>> scores_;
};
