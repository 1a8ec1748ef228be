#pragma once

#include "score/bars/bar_position.h"

#include <cstdint>
#include <optional>

class BarSpacing;
class Page;
class Stave;
class System;
struct LayoutSource;
struct StaveLayout;

// How a point of a page is taken to a rhythmic position of its bar. Every kind of object hangs on
// the music in its own way; the names tell whose way it is.
enum class Snap : uint8_t {
    StaveType = 0,      // as Symbol; the start of a bar counts as position 0
    Nearest = 1,        // the nearest position
    Symbol = 2,         // the nearest position in reach, else the one before
    ChordDiagram = 3,   // as Nearest
    BarItem = 4,        // as Nearest; edges of bars belong to the bar before
    Following = 5,      // the position at or after the point
    Barline = 6,        // as Following, rather at the end of a bar
    Clef = 7,           // the same
    StartBarline = 8,   // as Following, rather at the start of the next bar
    NoteFrom = 9,       // the note there, else the end of the bar
    Arpeggio = 10,      // the same, or the note before
    Lyric = 11,         // the nearest note
    Tuplet = 12,        // the same
    NearestNote = 13,   // the same
    Glissando = 14,     // the same, else as Symbol
    BarStart = 15,      // the start of this bar or the next
    TimeSignature = 16, // the first position of the bar
    RepeatEnding = 17,  // the first position of this bar or the next
    Note = 18,          // the column where a note would stand
    WholeBar = 19,      // a given bar
    Slur = 20,          // the note in reach, else the position
};

// How the height of a point chooses among systems, and among the staves of one.
enum class Reach : uint8_t {
    Middle = 0,     // halfway between two
    OwnStave = 1,   // the stave and bar that the caller names, up to the lines of others
    GivenStave = 2, // the stave that the caller names
    GivenBar = 3,   // the system of the bar that the caller names
    FirstStave = 4,
    ToNext = 5,  // the upper one, down to the top of the lower
    OwnOnly = 6, // the upper one, down to its own bottom
};

struct PlaceQuery {
    int x = 0; // on the page
    int y = 0;
    Snap snap = Snap::Nearest;
    uint8_t voices = kAllVoices;
    Reach reach = Reach::Middle;
    int stave = -1; // for Reach::GivenStave and OwnStave
    int bar = -1;   // for Snap::WholeBar, Reach::GivenBar and OwnStave
};

// A place of the music under a point: offsets are from the x of the position, and up from the
// middle of the stave, at normal size.
struct FoundPlace {
    int stave = 0; // index in the score's staves
    int bar = 1;
    int16_t position = 0;
    int dx = 0;
    int dy = 0;
};

// Finds what stands where on a page that is laid out.
class PlaceFinder {
public:
    explicit PlaceFinder(const Page& page);

    std::optional<FoundPlace> Find(const PlaceQuery& query) const;

    // Null on an empty page, and when a given bar is on another one.
    const System* FindSystemAt(int y, int bar = -1, Reach reach = Reach::Middle) const;
    const StaveLayout& FindStaveAt(const System& system, int y, Reach reach = Reach::Middle,
                                   int stave = -1) const;
    int BarAtX(const System& system, int x) const;

private:
    // The positions of a bar on both sides of a point.
    struct Neighbours {
        int16_t before;
        int beforeX;
        int16_t after; // kBarEnd when none is to the right
        int afterX;

        bool IsBeforeNearer(int x) const { return x - beforeX <= afterX - x; }
    };
    Neighbours FindNeighbours(int bar, int x) const;

    bool SnapToPosition(const PlaceQuery& query, const Stave& stave, FoundPlace& place) const;
    void SnapToNearest(const PlaceQuery& query, FoundPlace& place) const;
    void SnapWithinReach(const PlaceQuery& query, FoundPlace& place) const;
    void GoToBarBefore(const PlaceQuery& query, FoundPlace& place) const;
    void SnapToEdge(const PlaceQuery& query, FoundPlace& place) const;
    bool SnapToNote(const PlaceQuery& query, const Stave& stave, FoundPlace& place) const;
    void SnapToBarStart(const PlaceQuery& query, FoundPlace& place) const;
    void SnapToColumn(const PlaceQuery& query, const Stave& stave, FoundPlace& place) const;

    void SetPosition(const PlaceQuery& query, int position, FoundPlace& place) const;
    int XOf(int bar, int position) const;
    const BarSpacing& GetBar(int bar) const;
    int LastPosition(int bar) const; // the length of the bar, less the last unit

    const Page& page_;
    const LayoutSource& source_;
};
