#pragma once

#include <cstdint>
#include <vector>

class Music;
class TracedBars;
struct PerformanceOrderEntry;

struct PlayedTempo {
    int32_t tick;  // since playing began
    int32_t tempo; // microseconds a quarter note
};

// Every change of tempo while the score is played, in order; the first is the one that it begins
// with. `holds` are the bars that pass ChangesTempo.
std::vector<PlayedTempo> FindTempoChanges(const Music& music,
                                          const std::vector<PerformanceOrderEntry>& order,
                                          const TracedBars& holds);
