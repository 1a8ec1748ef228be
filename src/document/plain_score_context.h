/*
 * Offers a score to code that expects a context, but has no views, playback or titles: those
 * methods answer null or 0, or do nothing. What it does have is the music, the data cache and
 * perhaps a file.
 */
#pragma once

#include "document/score_callback.h"
#include "document/score_context.h"

#include <memory>

// A score without a window, while it is built or converted.
class PlainScoreContext : public ScoreContext, private ScoreCallback {
public:
    explicit PlainScoreContext(Score& score);
    ~PlainScoreContext() override;

    void SetFile(const DiskFile& file); // where the score comes from or goes to

    Music& GetMusic() const override;
    Score& GetScore() const override { return score_; }
    int GetViewCount() const override { return 0; }
    ScoreLayoutView* GetView(int) const override { return nullptr; }
    ScoreViewOwner* GetViewOwner() const override { return nullptr; }
    void UpdateTitles() override {}
    ScorePlayStateCache* GetPlayStateCache() const override { return nullptr; }
    ScoreDataCache* GetScoreDataCache() const override { return dataCache_.get(); }
    PlaybackPlace* GetCurrentPosition() const override { return nullptr; }
    const DiskFile* GetSavedFile() const override { return file_.get(); }

private:
    void ScoreChanged(const EditContext& edit) override;

    // Not owned.
    Score& score_;
    std::unique_ptr<ScoreDataCache> dataCache_;
    // Null until SetFile is called, and GetSavedFile then answers null; a later call replaces the
    // file.
    std::unique_ptr<DiskFile> file_;
};
