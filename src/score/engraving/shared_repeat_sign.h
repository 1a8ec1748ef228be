#pragma once

class Bar;
class BarRest;

// Bars in a row with the same sign for several repeated bars share it, as many as it repeats.
struct SharedRepeatSign {
    int firstBar;
    int bars;
};
SharedRepeatSign FindSharedRepeatSign(const Bar& bar, const BarRest& sign);

// Whether the next bar of the stave belongs to the same sign.
bool SharesRepeatSignWithNext(const Bar& bar);
