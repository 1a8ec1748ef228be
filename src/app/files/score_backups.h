#pragma once

class DiskFile;
class ScoreFolders;

// Numbered copies of the scores that were saved: Song_1, Song_2 ... The oldest go when there are
// too many of all scores together.
class ScoreBackups {
public:
    explicit ScoreBackups(const ScoreFolders& folders) : folders_(folders) {}

    void SetLimit(int count) { limit_ = count; }
    void MakeBackup(const DiskFile& score) const;

private:
    DiskFile GetNextFile(const DiskFile& score) const;
    void Purge() const;

    const ScoreFolders& folders_;
    int limit_ = 40;
};
