#pragma once

#include "document/import/page_setup.h"

// What the user chooses before a scan becomes a score.
struct ScanOptions {
    enum class Instruments { Unnamed, ByName, Chosen };

    PageSetup page;
    bool takesPageOfScan = false; // the size of the paper, and the height of its staves
    Instruments instruments = Instruments::ByName;
    bool isTransposing = false;
    int connection = 0; // of the new score, that its staves play on
};
