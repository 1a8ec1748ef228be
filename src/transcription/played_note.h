#pragma once

#include "score/notes/note.h"

#include <cstdint>
#include <utility>
#include <vector>

// A note on its way from a key that was played into the score. Times are positions of the whole
// score, 256 to a crotchet.
struct PlayedNote {
    Note note;
    uint8_t channel = 0;
    int32_t start = 0;
    int32_t length = 0;       // as the passes change it
    int32_t playedLength = 0; // until the key came up
    int32_t shift = 0;        // it was played that much later than `start` says
    int32_t before = 0;       // of a continuation: how much of the note is written already
    bool isEnded = false;     // the key came up
    bool isStartQuantised = false;
    bool isContinuation = false; // of a note that was cut
    bool isLeftHand = false;     // of a pianist
    uint8_t voice = 0;           // of its stave
    bool isFollowed = false;     // another one begins where it ends, whoever plays that
    // Grace notes that lead to it, and when they were played.
    std::vector<std::pair<int32_t, Note>> graceNotes;

    int32_t GetPlayedStart() const { return start + shift; }
    int32_t GetEnd() const { return start + length; }
    // Until it has ended, as long as there is music.
    int32_t GetEnd(int32_t limit) const { return isEnded ? GetEnd() : limit; }
    int GetPitch() const { return note.Chrom2(); } // quarter tones
    bool SoundsAt(int32_t position) const { return !isEnded || position < GetEnd(); }
};

using PlayedNotes = std::vector<PlayedNote>; // by start, then as they were played

inline bool StartsEarlier(const PlayedNote& a, const PlayedNote& b) {
    return a.start < b.start;
}
