#pragma once

#include "score/clipboard/paste_selection.h"
#include "score/edit_context.h"

#include <cstdint>
#include <memory>
#include <vector>

class PasteRoom;

// Puts copied music into a score: over what is there, or, when whole bars of all staves were
// copied, in bars of its own.
class Paster {
public:
    Paster(Music& music, const EditContext& edit) : music_(music), edit_(edit) {}

    struct Target {
        int stave = 0; // gets the first stave of the music
        int bar = 1;
        int16_t position = 0;
        bool snapsToNotes = true; // the music starts where a note starts that is there
        // The same was pasted on staves above: what all staves share is there already.
        bool isForFurtherStaves = false;
        // Signs that were picked take the place of others of their kind.
        bool replacesSigns = true;
        // Notes remember the strings that they are played on where no tablature shows them.
        bool keepsFingering = true;
    };
    struct Result {
        bool isPasted = false;
        int refusal = 0;           // the text that says why nothing was pasted
        int32_t start = 0;         // in the score
        std::vector<int> staves{}; // in the order of the copied ones
        // Of what was picked, not of a passage.
        Item* only = nullptr;                        // of a single item
        std::vector<std::shared_ptr<Item>> picked{}; // the copies
    };
    Result Paste(const CopiedMusic& copied, const Target& target,
                 ProgressCallback* progress = nullptr);

private:
    void PasteBars(const CopiedMusic& copied, const PasteRoom& room, const Target& to,
                   ProgressCallback* progress, Result& result);
    void PastePassage(const CopiedMusic& copied, const PasteRoom& room, const Target& to,
                      ProgressCallback* progress, Result& result);

    Music& music_;
    EditContext edit_;
};
