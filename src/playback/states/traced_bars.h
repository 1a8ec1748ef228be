#pragma once

#include <vector>

class Music;

// The bars of each stave that leave traces behind: with texts, and with lines that can run on.
// Playing that starts late follows them alone.
class TracedBars {
public:
    explicit TracedBars(const Music& music) : music_(music) {}

    // Finds what was not looked at since it changed.
    void Update();
    void InvalidateFrom(int bar);
    bool HasTraces(int stave, int bar) const { return staves_[stave][bar]; }

private:
    const Music& music_;
    std::vector<std::vector<bool>> staves_;
    int known_ = 0; // bars before this one
};
