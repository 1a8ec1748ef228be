#pragma once

#include <map>

class LyricNode;
class MeasureItemNode;
class MeasureTimeline;

// Finds out how far the hyphens and extenders of a part's syllables reach, and over how many notes.
// Items come in the order of the file: syllables before their notes.
class LyricLines {
public:
    explicit LyricLines(const MeasureTimeline& timeline) : timeline_(timeline) {}

    void Add(MeasureItemNode& item, int measure);
    void Finish();

private:
    struct Place {
        int measure = 0;
        int position = 0;
    };
    struct Line {
        LyricNode* syllable = nullptr; // whose line is open
        Place start;
        Place lastNote;
        int notes = 0;
        bool endsHere = false; // with the next note
    };

    void Close(Line& line, const Place& end) const;

    const MeasureTimeline& timeline_;
    std::map<int, std::map<int, Line>> lines_; // by voice and verse
};
