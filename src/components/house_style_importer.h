#pragma once

#include "core/files/disk_file.h"
#include "core/text/text.h"
#include "document/score_house_style.h"

class Score;
class ScoreInStream;

// Gives a score the house style of a file: what was chosen of it, in one step that can be undone.
// A damaged file changes nothing, and throws.
class HouseStyleImporter {
public:
    // For a part: the rules and the spacing that it has of its own.
    explicit HouseStyleImporter(Score& score, int32_t part = kFullScore)
        : score_(score), part_(part) {}

    // The file of that path, or else the user's or the editor's house style of that name. Unset
    // when there is neither.
    static DiskFile Find(const String& source);

    bool Import(const String& source, const HouseStyleImport& choice); // false: there is none
    void Import(ScoreInStream& stream, const HouseStyleImport& choice);

private:
    Score& score_;
    int32_t part_;
};
