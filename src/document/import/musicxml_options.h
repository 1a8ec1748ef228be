#pragma once

#include "document/import/page_setup.h"

// What users choose for a MusicXML file before it becomes a score.
struct MusicXMLOptions {
    PageSetup page;     // that of the file, if it has one
    int connection = 0; // of the new score, on which its staves play
};
