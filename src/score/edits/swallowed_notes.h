#pragma once

#include "score/music.h"

#include <cstdint>
#include <memory>
#include <vector>

class Bar;
class EditContext;
class Item;

// What hung on notes that a longer one takes the place of: their syllables and fingerings.
// Collected before that edit, they follow their notes after it: nothing would hold them apart from
// those beside them.
class SwallowedNotes {
public:
    // Of chords of the voice that begin between two positions of the bar. The second one may lie
    // behind its end.
    SwallowedNotes(const Bar& bar, uint8_t voice, int after, int before);
    // Syllables wait at these positions, for notes that are still to be typed there.
    void KeepAt(const std::vector<int16_t>& positions, const EditContext& edit);
    // The next note takes over what was held on it, or has no words of its own. Other syllables go
    // with their notes, and the word closes up.
    void FollowNotes(const EditContext& edit) const;

private:
    std::vector<std::shared_ptr<Item>> items_;
    uint8_t voice_;
    BarPlace end_;
};
