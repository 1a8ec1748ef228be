#pragma once

#include "core/non_copyable.h"
#include "score/clipboard/paste_selection.h"

class EditContext;
class Score;

// The program's own clipboard: copied music in a file, with the styles that it is written in, so
// that it can go into any score. It starts empty with every run of the program.
class FileClipboard : NonCopyable {
public:
    static FileClipboard& Get();

    bool HasContents() const { return hasContents_; }
    // Throws a ScoreOutException when the file cannot be written.
    void Store(const CopiedMusic& copied, const Score& from);
    // For a score, which is given the styles that it lacks. What objects have of their own in parts
    // stays in the score that they come from. Throws a ScoreInException when the file was damaged.
    CopiedMusic Load(const Score& to, const EditContext& edit) const;

private:
    FileClipboard() = default;

    bool hasContents_ = false;
};
