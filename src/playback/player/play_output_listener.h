#pragma once

#include "sounds/event_block.h"

#include <cstdint>

enum class PlayerState {
    Stopped,
    Starting,
    Playing,
    Paused,
    Reversed, // plays the bars in backward order
};

// What an output tells the player, on the thread of the windows. `isLate` says that it happened 50
// ms ago or more.
class PlayOutputListener {
public:
    virtual ~PlayOutputListener() = default;

    virtual PlayerState GetState() const = 0;

    // The block is empty again and the player's own.
    virtual void OnBlockPlayed(const EventBlock::Label& block) = 0;
    virtual void OnPosition(int playedBar, int bar, int position, bool isLate) = 0;
    virtual void OnEndOfRange() = 0;
    virtual void OnTimeCode(int64_t time, bool isLate) = 0;
    virtual void ReportTempo(float beatsPerMinute) = 0;
    virtual void OnStaveLevel(int staveIndex, int level) = 0; // 0 to 127
    virtual void OnBarStart(int32_t value) = 0;
    virtual void OnBarEnd(int32_t value) = 0;
};
