#pragma once

#include "transcription/timing_state.h"

// Hears triplets and their like in the notes of one voice: of all readings of a stretch of the bar
// the one whose notes stand nearest to their places wins. Where the notes are exact, their places
// tell without any doubt.
class TupletFinder {
public:
    TupletFinder(const PlayedNotes& notes, const TimingState& timing,
                 const RenotationOptions& options)
        : notes_(notes), timing_(timing), options_(options) {}

    HeardTuplets FindIn(int32_t barStart, int32_t barEnd) const;

private:
    // `left` notes in the time of `right`; 1 and 1: as written.
    struct Reading {
        int32_t start;
        int32_t length;
        int left = 1;
        int right = 1;
    };
    int Judge(const Reading& reading, int tolerance) const;
    bool IsWrittenPlainly(const Reading& reading) const;
    HeardTuplets FindWritten(int32_t barStart, int32_t barEnd) const;
    bool IsWrittenAs(const Reading& reading, bool isClosed) const;
    bool IsFilled(const Reading& reading) const;
    Reading FindBest(int32_t barStart, int32_t start, int32_t barEnd, int& best) const;

    const PlayedNotes& notes_;
    const TimingState& timing_;
    const RenotationOptions& options_;
};
