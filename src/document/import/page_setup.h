#pragma once

#include "core/files/disk_file.h"
#include "score/options/music_options.h"

class Score;

// The page of a score that is made from a foreign file.
struct PageSetup {
    PageGeometry page{.left = 15, .right = 15, .rightPageLeft = 15, .rightPageRight = 15};
    DiskFile houseStyle; // unset: the one that new scores have

    // For the part of the edit. Throws when the house style can't be read.
    void Apply(Score& score, const EditContext& edit) const;
};
