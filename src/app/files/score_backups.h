#pragma once

class DiskFile;
class ScoreFolders;

// Numbered copies of scores: Song_1, Song_2 ... The oldest go when there are too many of all scores
// together.
class ScoreBackups {
public:
    explicit ScoreBackups(const ScoreFolders& folders) : folders_(folders) {}

    void SetLimit(int count) { limit_ = count; }

    // These answer false when the copy could not be written.
    bool MakeBackup(const DiskFile& score) const; // of one that was saved
    bool Keep(const DiskFile& score) const;       // of one that would be lost otherwise
    bool IsNameTooLong(const DiskFile& score) const;

private:
    DiskFile GetNextFile(const DiskFile& score) const;
    void Purge() const;

    const ScoreFolders& folders_;
    int limit_ = 40;
};
