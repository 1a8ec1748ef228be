#pragma once

#include "exchange/midi/notation/lsf_score.h"
#include "playback/order/performance_order.h"

#include <span>

class Music;

// Lays the notation of a score out in time, beside the notes of an XF MIDI file: bars come as often
// as they are played.
class LSFTimeline {
public:
    // In units of 256 to a crotchet: the bar that sets up instruments, and what an upbeat lacks.
    struct Lead {
        int setUp = 0;
        int upbeat = 0;
    };
    // All have to outlive it.
    LSFTimeline(const LSFScore& score, const Music& music,
                std::span<const PerformanceOrderEntry> order, const Lead& lead)
        : score_(score), music_(music), order_(order), lead_(lead) {}

    struct Message {
        int32_t time;
        std::string bytes;
    };
    std::vector<Message> MakeSystemTrack() const;
    std::vector<Message> MakeStaveTrack(const LSFStave& stave) const;

private:
    struct Event {
        int32_t time;
        LSFItem item;
    };
    class Track;
    template <typename AddBarStart>
    void AddBars(const LSFStave& stave, Track& track, AddBarStart addBarStart) const;

    const LSFScore& score_;
    const Music& music_;
    const std::span<const PerformanceOrderEntry> order_;
    const Lead lead_;
};
