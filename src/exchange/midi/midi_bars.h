#pragma once

#include "exchange/midi/midi_in_file.h"

#include <cstdint>
#include <vector>

class Music;

// The bars of a MIDI file, which only tells when the time signature changes.
class MIDIBars {
public:
    // From the signatures of all its tracks.
    explicit MIDIBars(const MIDIInFile& file);

    // As many as are needed to reach a position, with the time signatures. The score has one empty
    // bar, and no staves yet. False when it can't hold them all.
    bool MakeIn(Music& music, int64_t end) const;

    static constexpr int kNearBarline = 32; // what stands so near to one is meant for it

private:
    struct Signature {
        int64_t position;
        int top;
        int bottom;

        int GetBarLength() const { return top * 1024 / bottom; }
    };
    struct Run {
        int length; // of a bar
        int64_t count;
    };
    static int64_t FindMeantPosition(const Signature& before, int64_t position);
    static std::vector<Run> DivideSpan(const Signature& signature, int64_t length);

    std::vector<Signature> signatures_; // the first at the start
};
