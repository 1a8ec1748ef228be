#pragma once

#include "exchange/midi/notation/lsf_item.h"

#include <vector>

class Item;

// Something that lasts, over barlines too.
struct LSFSpan {
    LSFItem start;
    LSFItem end;
    int length; // from the position of the start to the end
};

struct LSFBar {
    int barline = 0; // the one that opens it
    std::vector<LSFItem> items;
    std::vector<LSFSpan> spans;

    // Of a sign that the score hides, the file says so.
    void Add(LSFItem item, const Item* source = nullptr);
    void Add(LSFSpan span, const Item& source);
};

struct LSFStave {
    std::vector<LSFBar> bars; // as in the score: the first is the place before the music
    int channel = 0;
    bool isExported = true;
};

// The notation of a score, as XF MIDI files tell it. What concerns all staves is apart.
struct LSFScore {
    LSFStave system;
    std::vector<LSFStave> staves;

    int CountExportedStaves() const;
};
