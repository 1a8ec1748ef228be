/*
 * Counts the notes that hold each key, by stave, and holds back their note-offs until the last one
 * is released.
 */
#include "midi/streamer/shared_keys.h"

#include <algorithm>

void SharedKeys::Press(int channel, int key, int stave) {
    keys_[{channel, key}].staves.push_back(stave);
}

int SharedKeys::Release(int channel, int key, int stave) {
    const auto found = keys_.find({channel, key});
    if (found == keys_.end()) return 0;
    auto& [staves, waiting] = found->second;
    const auto own = std::ranges::find(staves, stave);
    if (own == staves.end()) return 0;
    staves.erase(own);
    // Two notes on one key: the first release answers 0, the second answers 2, so the device gets
    // as many note-offs as note-ons.
    ++waiting;
    if (!staves.empty()) return 0;
    const int count = waiting;
    keys_.erase(found);
    return count;
}

std::vector<ShortMessage> SharedKeys::ReleaseAll(int stave) {
    std::vector<ShortMessage> noteOffs;
    for (auto next = keys_.begin(); next != keys_.end();) {
        // The iterator moves on first, because Release erases the entry with its last note. The
        // count is taken before that too.
        const auto& [place, held] = *next++; // it may go
        const auto [channel, key] = place;
        for (auto count = std::ranges::count(held.staves, stave); count > 0; --count)
            noteOffs.insert(noteOffs.end(), Release(channel, key, stave),
                            PackMessage(kNoteOff | channel, key));
    }
    return noteOffs;
}

void SharedKeys::Forget(int channel) {
    std::erase_if(keys_, [&](const auto& entry) { return entry.first.first == channel; });
}
