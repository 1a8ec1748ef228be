#pragma once

#include <cstdint>
#include <vector>

class PendingItem;
class Tuplet;

// The tuplets around each item of a list, while it is read from start to end.
class OpenTuplets {
public:
    // Of every item in turn: those that are over before it close, and a tuplet opens.
    void Enter(const PendingItem& item);

    bool IsEmpty() const { return open_.empty(); }

private:
    struct Open {
        const Tuplet* tuplet;
        int32_t end;
    };
    std::vector<Open> open_; // the innermost last
};
