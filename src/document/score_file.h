#pragma once

#include "core/files/disk_file.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"

// Reads a score from disk. Throws a ScoreInException, with a message for the user, when the file
// cannot be read or is no score.
class ScoreInFile : public ScoreInStream {
public:
    explicit ScoreInFile(const DiskFile& file, const ScoreInForm& form = {});

    // By its first bytes, whatever it is called.
    static bool IsScoreFile(const DiskFile& file);
};

// Writes a score to disk. The file takes its place when it is closed: until then, and when that
// fails, a file of the same name keeps what it held.
class ScoreOutFile : public ScoreOutMemory {
public:
    explicit ScoreOutFile(const DiskFile& file, const ScoreOutForm& form = {})
        : ScoreOutMemory(form), file_(file), waitsForDisk_(!form.isForNow) {}

    // Throws a ScoreOutException when the file cannot be written.
    void Close();

private:
    DiskFile file_;
    bool waitsForDisk_;
};
