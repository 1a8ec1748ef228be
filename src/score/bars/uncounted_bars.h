#pragma once

#include <memory>
#include <vector>

class EditContext;
class Item;
class Music;

// Upbeats, and the second half of a bar that a repeat cuts, are not counted: a hidden number says
// there again what the bar before has.

bool IsUncounted(const Music& music, int bar);
void LeaveUncounted(const Music& music, int bar, const EditContext& edit);

// Those from a bar on. Found before bars come or go, they stay what they are, and numbers that the
// user gave stay, too.
class UncountedBars {
public:
    UncountedBars(const Music& music, int fromBar);
    void CountOn(const EditContext& edit) const;

private:
    const Music& music_;
    std::vector<std::shared_ptr<Item>> numbers_;
};
