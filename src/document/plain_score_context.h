#pragma once

#include "document/score_context.h"

#include <memory>

// A score without a window, while it is built or converted.
class PlainScoreContext : public ScoreContext {
public:
    explicit PlainScoreContext(Score& score) : score_(score) {}
    ~PlainScoreContext() override;

    void SetFile(const DiskFile& file); // where the score comes from or goes to

    Music& GetMusic() const override;
    Score& GetScore() const override { return score_; }
    int GetViewCount() const override { return 0; }
    ScoreLayoutView* GetView(int) const override { return nullptr; }
    ScoreViewOwner* GetViewOwner() const override { return nullptr; }
    void UpdateTitles() override {}
    ScorePlayStateCache* GetPlayStateCache() const override { return nullptr; }
    ScoreDataCache* GetScoreDataCache() const override { return nullptr; }
    PlaybackPlace* GetCurrentPosition() const override { return nullptr; }
    const DiskFile* GetSavedFile() const override { return file_.get(); }
    DefaultHouseStyleImporter* GetHouseStyleImporter() const override { return nullptr; }

private:
    Score& score_;
    std::unique_ptr<DiskFile> file_;
};
