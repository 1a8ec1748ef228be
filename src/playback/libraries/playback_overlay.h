#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <vector>

class Item;
class Stave;

// What a sample library is told besides the music.
struct LibraryMessage {
    enum class Kind : uint8_t {
        KeySwitch, // a key below the instrument's range is pressed for a moment
        Controller,
        Program,
        OwnProgram, // back to the sound that the stave has by itself
    };

    int16_t position; // in the bar; its length for the end
    Kind kind;
    uint8_t number; // of the key, the controller or the program
    uint8_t value = 0;
};

// How a stave is played differently in one played bar.
struct PlayedBarChanges {
    struct Velocity {
        const Item* chord;
        uint8_t velocity;
    };
    struct Key {
        const Item* chord;
        uint8_t note; // its index in the chord
        uint8_t key;
    };

    std::vector<LibraryMessage> messages; // by position
    std::vector<const Item*> silentItems; // the library does instead what they ask for
    std::vector<const Item*> chordsWithoutTremolo;
    std::vector<Velocity> velocities;
    std::vector<Key> keys;

    // Behind those of the same position.
    void AddMessage(const LibraryMessage& message) {
        const auto place =
            std::upper_bound(messages.begin(), messages.end(), message,
                             [](const auto& a, const auto& b) { return a.position < b.position; });
        messages.insert(place, message);
    }
    bool IsSilent(const Item& item) const {
        return std::find(silentItems.begin(), silentItems.end(), &item) != silentItems.end();
    }
    bool LacksTremolo(const Item& chord) const {
        return std::find(chordsWithoutTremolo.begin(), chordsWithoutTremolo.end(), &chord) !=
               chordsWithoutTremolo.end();
    }
    int FindVelocity(const Item& chord) const { // 0: as ever
        for (const Velocity& each : velocities)
            if (each.chord == &chord) return each.velocity;
        return 0;
    }
    int FindKey(const Item& chord, int note) const { // -1: as ever
        for (const Key& each : keys)
            if (each.chord == &chord && each.note == note) return each.key;
        return -1;
    }
};

// What sample libraries need to hear of a score while it plays, beside the score itself, which
// stays as it is. It holds for one order of bars, and until the score is edited.
class PlaybackOverlay {
public:
    using StaveChanges = std::vector<PlayedBarChanges>; // by index in the order

    StaveChanges& AddStave(const Stave& stave, int playedBars) {
        StaveChanges& changes = staves_[&stave];
        changes.resize(playedBars);
        return changes;
    }
    // Null when there are none.
    const PlayedBarChanges* Find(const Stave& stave, int playedBar) const {
        const auto found = staves_.find(&stave);
        const bool isKnown = found != staves_.end() && playedBar >= 0 &&
                             playedBar < static_cast<int>(found->second.size());
        return isKnown ? &found->second[playedBar] : nullptr;
    }

private:
    std::map<const Stave*, StaveChanges> staves_;
};
