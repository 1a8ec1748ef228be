#pragma once

#include "playback/items/item_playback.h"

#include <vector>

class ChangedBars;
class Music;

// The bars of each stave in which an item passes a test. As it stands, those that leave traces
// behind: with texts, and with lines that can run on. Playing that starts late follows them alone.
class TracedBars {
public:
    using Test = bool (*)(const Item& item, const Bar& bar);
    explicit TracedBars(const Music& music, Test test = LeavesTraces)
        : music_(music), test_(test) {}

    // Finds what was not looked at since it changed.
    void Update();
    void InvalidateFrom(int bar);
    void OnEdit(const ChangedBars& changes);
    bool HasTraces(int stave, int bar) const { return staves_[stave][bar]; }

private:
    const Music& music_;
    Test test_;
    std::vector<std::vector<bool>> staves_;
    int known_ = 0; // bars before this one
};
