#pragma once

#include "core/files/disk_file.h"
#include "score/options/music_options.h"

class Score;

// On the paper that printers have in the user's country.
PageGeometry GetUsualPage();

// The page of a score that is made from a foreign file.
struct PageSetup {
    PageGeometry page = GetUsualPage();
    DiskFile houseStyle; // unset: the one that new scores have

    // For the part of the edit. Throws when the house style can't be read.
    void Apply(Score& score, const EditContext& edit) const;
};
