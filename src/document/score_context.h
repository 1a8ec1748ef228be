#pragma once

class DiskFile;
class Music;
class Score;
class ScoreDataCache;
class ScoreLayoutView;
class ScorePlayStateCache;
class ScoreViewOwner;
struct PlaybackPlace;

// A score that is being worked on, with what belongs to it while it is open. Tool windows,
// playback, plug-ins and dialogs reach a score through it.
class ScoreContext {
public:
    virtual ~ScoreContext() = default;

    virtual Music& GetMusic() const = 0;
    virtual Score& GetScore() const = 0;

    virtual int GetViewCount() const = 0;
    virtual ScoreLayoutView* GetView(int index) const = 0; // null out of range
    // Null for a score that is in no window.
    virtual ScoreViewOwner* GetViewOwner() const = 0;
    // After the name of the file or a part changed, or the score was changed or saved.
    virtual void UpdateTitles() = 0;

    virtual ScorePlayStateCache* GetPlayStateCache() const = 0;
    virtual ScoreDataCache* GetScoreDataCache() const = 0;
    virtual PlaybackPlace* GetCurrentPosition() const = 0; // null: not known
    virtual const DiskFile* GetSavedFile() const = 0;      // null: never saved
};
