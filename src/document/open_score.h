#pragma once

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "core/files/file_stamp.h"
#include "core/text/text.h"
#include "document/score_callback.h"
#include "document/score_context.h"
#include "document/score_data_cache.h"

#include <memory>
#include <vector>

// A score that is being worked on: its file, the views that show it, and what follows its music in
// time. The main window has one for every score; the views are windows, and go before it.
class OpenScore : public ScoreContext, private ScoreCallback {
public:
    // Of a file.
    OpenScore(const DiskFile& file, std::unique_ptr<Score> score, ScoreViewOwner* owner);
    // Without one. Without a name, "Untitled", then "Untitled 2" and so on for each that is made.
    OpenScore(std::unique_ptr<Score> score, ScoreViewOwner* owner, const String& name = {});
    ~OpenScore() override;

    void SetMaxUndoActions(uint32_t count); // forgets what can be undone

    Music& GetMusic() const override;
    Score& GetScore() const override { return *score_; }
    ScoreViewOwner* GetViewOwner() const override { return owner_; }
    ScorePlayStateCache* GetPlayStateCache() const override { return playStates_.get(); }
    ScoreDataCache* GetScoreDataCache() const override { return dataCache_.get(); }
    PlaybackPlace* GetCurrentPosition() const override { return &currentPosition_; }

    // Views, in the order in which they came.
    int GetViewCount() const override { return static_cast<int>(views_.size()); }
    ScoreLayoutView* GetView(int index) const override;
    void AddView(ScoreLayoutView& view);
    void RemoveView(ScoreLayoutView& view);
    ScoreLayoutView* FindViewOfPart(int32_t part) const; // the first; null when there is none
    int CountViewsOfPart(int32_t part) const;
    // The one that was active last, of the full score or of a part. A view can turn from one to the
    // other: when its part is deleted, or another is shown there.
    void NoteViewActivated(ScoreLayoutView& view);
    ScoreLayoutView* GetLastScoreView() const; // null when none shows the full score
    ScoreLayoutView* GetLastPartView() const;
    int32_t GetLastPartId() const { return lastPart_; } // stays when the view goes

    // The file.
    DiskFile GetFile() const;           // unset while there is none, or its folder is gone
    void SetFile(const DiskFile& file); // that holds the score as it is
    // Somebody else has written the file, or another one in its place, since it was read or saved.
    bool IsFileChanged() const;
    void SetFileStamp(const FileStamp& stamp) { fileStamp_ = stamp; }
    const DiskFile* GetSavedFile() const override { return savedFile_.get(); }
    // Saving has to ask for a name.
    bool IsUntitled() const { return isUntitled_; }
    void SetUntitled(bool on) { isUntitled_ = on; }

    // "Sonata - Flute", and an extension that is not the usual one. Views add their number and a
    // star when there is something to save.
    const String& GetTitle() const { return title_; }
    String GetDisplayTitle(int32_t part) const;
    void UpdateTitles() override;

    // Parts in the order of their staves, the full score first, round and round.
    int32_t NextPart(int32_t current) const { return PartBeside(current, 1); }
    int32_t PreviousPart(int32_t current) const { return PartBeside(current, -1); }

private:
    void ScoreChanged(const EditContext& edit) override;
    void ModifiedChanged(bool) override;
    void PartsChanged() override { UpdateTitles(); }
    void RestorePlace(); // of the playback line
    void FollowStartTime();
    int32_t PartBeside(int32_t current, int step) const;

    std::unique_ptr<Score> score_;
    std::unique_ptr<ScoreDataCache> dataCache_;
    std::unique_ptr<ScorePlayStateCache> playStates_;
    mutable PlaybackPlace currentPosition_;
    int64_t startTime_ = 0; // of the score, on the clock that its times count on
    ScoreViewOwner* owner_;

    String title_;
    String extension_;
    DiskFolder folder_;
    std::unique_ptr<DiskFile> savedFile_;
    FileStamp fileStamp_; // when it was read or saved
    bool isUntitled_;

    std::vector<ScoreLayoutView*> views_;
    ScoreLayoutView* lastScoreView_ = nullptr;
    ScoreLayoutView* lastPartView_ = nullptr;
    int32_t lastPart_ = -1;
};
