#pragma once

#include "playback/order/play_position.h"
#include "score/bars/bar_position.h"

#include <cstdint>
#include <vector>

class Music;

// A stretch of a bar that is played in one go.
struct PerformanceOrderEntry {
    int bar = 0;
    int16_t start = kBarStart;
    int16_t end = kBarEnd;
    int pass = 1;    // the how manieth time, counted as repeats, endings and texts count it
    int played = -1; // its place in the order that it was made for
    // What stands before it in the bar was gone through with the entry before.
    int16_t firstNew = kBarStart;
    // A jump ahead leads into the bar here. What stands before it counts, but adds nothing.
    int16_t entered = kBarStart;
    bool endsPiece = false; // at a "Fine", and the music that follows is another piece

    bool Covers(int position) const {
        return start <= position && (position < end || end == kBarEnd);
    }
    // Whether nothing was played between the two.
    bool GoesOnFrom(const PerformanceOrderEntry& before) const {
        return bar == before.bar && start == before.end;
    }
    int GetLength(const Music& music) const;
    int GetPause(const Music& music) const; // behind it, before the next piece
    int GetTimeToNext(const Music& music) const { return GetLength(music) + GetPause(music); }
};

// The bars of a score in the order in which they are played: repeats, endings and the likes of
// "D.S. al Coda" followed. Entry 0 is the place before the first bar, which has no length. Pages
// for titles are left out.
class PerformanceOrder {
public:
    PerformanceOrder() = default;
    // From a bar that the order never comes to, the score is played straight on.
    PerformanceOrder(const Music& music, bool followsRepeats, int startBar = 0);

    const std::vector<PerformanceOrderEntry>& Entries() const { return entries_; }
    int GetCount() const { return static_cast<int>(entries_.size()); }
    const PerformanceOrderEntry& operator[](int index) const { return entries_[index]; }
    PlayPosition GetStart() const; // of the first bar that is played
    int Find(int bar) const;       // the first entry of that bar; -1 when it is never played
    // The instructions lead round in circles, so the order was cut off.
    bool IsCutOff() const { return isCutOff_; }

private:
    void Build(const Music& music, bool followsRepeats, int startBar);
    void AppendStraight(int fromBar, int lastBar);

    std::vector<PerformanceOrderEntry> entries_;
    bool isCutOff_ = false;
};
