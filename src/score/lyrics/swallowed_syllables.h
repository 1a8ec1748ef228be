#pragma once

#include <cstdint>
#include <memory>
#include <vector>

class Bar;
class EditContext;
class LyricItem;

// The syllables of notes that a longer one takes the place of. Collected before that edit, they
// follow their notes after it: nothing would hold them apart from the syllables beside them.
class SwallowedSyllables {
public:
    // Under chords of the voice that begin between two positions of the bar.
    SwallowedSyllables(const Bar& bar, uint8_t voice, int after, int before);
    // The next note takes over what was held on it, or has no words of its own. Other syllables go
    // with their notes, and the word closes up.
    void FollowNotes(const EditContext& edit) const;

private:
    std::vector<std::shared_ptr<LyricItem>> syllables_;
    uint8_t voice_;
};
