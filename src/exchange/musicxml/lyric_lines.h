#pragma once

#include <cstdint>
#include <map>

class LyricNode;
class MeasureItemNode;
class MeasureTimeline;
class NoteNode;

// Finds out how far the hyphens and extenders of a part's syllables reach, and over how many notes.
// Items come in the order of the file: slurs and syllables before their notes.
class LyricLines {
public:
    explicit LyricLines(const MeasureTimeline& timeline) : timeline_(timeline) {}

    void Add(MeasureItemNode& item, int measure);
    void Finish();

private:
    struct Place {
        int measure = 0;
        int position = 0;
        int notes = 0; // that the line has until there
    };
    struct Line {
        LyricNode* syllable = nullptr; // whose line is open
        Place start;
        Place last;             // note so far
        Place lastOfTie;        // that a tie or slur joins to the first
        Place lastBeforeRest;   // the first rest
        int64_t endOfSlur = -1; // that begins with the line
        bool isTied = false;    // to the next note
        bool hasRest = false;
        bool othersSing = false; // words of other verses, before that rest
        bool othersSingLater = false;
        bool endsHere = false; // with the next note
    };
    struct Voice {
        std::map<int, Line> lines; // by verse
        bool hasWords = false;     // at the next note
        int64_t endOfSlur = -1;    // of one that begins there
    };

    void AddNote(const NoteNode& note, const Place& place);
    void AddSyllable(LyricNode& syllable, const Place& place);
    void Close(Line& line, const Place& end, bool hasNext) const;
    static const Place& FindEndOfExtender(const Line& line, bool hasNext);

    const MeasureTimeline& timeline_;
    std::map<int, Voice> voices_;
};
