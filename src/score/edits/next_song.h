#pragma once

#include "score/edits/signs_in_force.h"

#include <optional>

// Each song keeps the time, the clefs and the keys that it began with, whatever is written into the
// one before it. Made before a sign comes or goes at a bar.
class NextSong {
public:
    NextSong(const Music& music, int bar);
    bool BeginsAt(int bar) const { return bar == bar_; }
    void KeepSigns(Music& music, const EditContext& edit) const;

private:
    int bar_;
    std::optional<SignsInForce> signs_; // without one: there is no other song
};
