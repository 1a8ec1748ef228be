#pragma once

#include "exchange/midi/notation/lsf_chords.h"

class GlissandoLine;
class Line;
class PedalLine;
class StaveBase;
class Tuplet;

// The lines of one bar of a stave. In files, they begin and end at the notes that carry them.
class LSFLines {
public:
    LSFLines(const Bar& bar, const LSFChords& chords, const EngravingStyles& styles, LSFBar& out)
        : bar_(bar), chords_(chords), styles_(styles), out_(out) {}

    void Add(const Line& line);
    void Add(const GlissandoLine& line, int startPitch, int endPitch);
    void Add(const PedalLine& line);
    void Add(const Tuplet& tuplet);

private:
    bool IsAbove(const Line& line) const;

    const Bar& bar_;
    const LSFChords& chords_;
    const EngravingStyles& styles_;
    LSFBar& out_;
};

// Of the whole system. It begins and ends where it stands.
void AddSystemLine(const Line& line, LSFBar& out);
