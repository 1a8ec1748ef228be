#pragma once

#include "score/staves/stave_state.h"

#include <cstdint>
#include <vector>

class Item;
class MusicOptions;
class Stave;

// Finds what is in force at a place of a stave, for the full score and every part. Walking there
// from the start of the stave each time would make editing a long score slow: the state after every
// bar that changes something is kept.
class StaveStates {
public:
    explicit StaveStates(const Stave& stave) : stave_(stave) {}

    // What a note at the position finds: clefs, keys and the like that stand there hold for it,
    // other notes there don't.
    StaveState At(const PartSelection& part, int barIndex, int16_t position,
                  StavesInForce staves = StavesInForce::Shown);
    StaveState Before(const PartSelection& part, int barIndex, const Item& item,
                      StavesInForce staves = StavesInForce::Shown);
    // Items of this bar changed.
    void Invalidate(int fromBar);

private:
    struct Entry {
        int bar; // before its items
        StaveState state;
    };
    // What the kept states were worked out with: whoever shows the score at another pitch, has a
    // part leave out signs, or takes that back, has them worked out again.
    struct RulesInForce {
        RulesInForce(const MusicOptions& rules, const PartSelection& part);
        bool operator==(const RulesInForce&) const = default;

        bool isTransposing;
        bool avoidsRemoteKeys;
        bool followsWrappedKeys;
        bool omitsClefs;
        int32_t omittedClefs;
        bool omitsStavesWithoutLines;
    };
    struct PartStates {
        int32_t part;
        RulesInForce rules;
        std::vector<Entry> kept; // by bar
    };

    PartStates& Find(const PartSelection& part);
    StaveState EnterBar(PartStates& states, int barIndex, StavesInForce staves);

    const Stave& stave_;
    std::vector<PartStates> parts_;
};
