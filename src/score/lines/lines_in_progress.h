#pragma once

#include "score/lines/line.h"
#include "score/lines/slur_anchor.h"
#include "score/painting/page_geometry.h"

#include <cstdint>
#include <vector>

class BarSpacing;
class Item;
class MusicOptions;
class MusicPainter;
class NoteRest;
class Stave;
class DrawnStaveState;

// Whether a sign among the lines stands where its style placed it, there or on the other side of
// the stave.
bool IsAtDefaultHeight(const Line& line, int startY, int endY, const MusicOptions& rules);

// The lines that have started and not yet ended while a stave is drawn from left to right.
//
// Lines can only be drawn when it is known where they end, and slurs when it is known what stands
// under them. So whoever draws a stave says where the system lies, hands over every column and
// every chord as it comes, and has the lines drawn at the end of the system. Those that run on wait
// for the next one.
//
//     LinesInProgress lines;
//     state.SetLinesInProgress(&lines);     // lines add themselves when they are drawn
//     lines.BeginSystem({first, last, left, right});
//     ... lines.AddColumns(bar, bar, part) ... lines.AddNoteRest(anchor) ...
//     lines.EndSystem(painter, state);
class LinesInProgress {
public:
    // Positions count from the start of the score. x is the page's.
    struct System {
        int32_t start = 0;
        int32_t end = 0;
        int left = 0; // behind the key signature
        int right = 0;
        int startOfKey = 0;
    };
    void BeginSystem(const System& system);
    // Those beside the stave that is drawn, when one player reads both. y: up from this one.
    struct Neighbour {
        const Stave* stave = nullptr;
        int y = 0;
    };
    void SetNeighbours(const Neighbour& above, const Neighbour& below) {
        above_ = above;
        below_ = below;
    }
    // The stave isn't drawn, only its notes on the staves beside: lines of others have no place.
    void KeepToVisitors() { isOnlyForVisitors_ = true; }
    // Of a bar; a multirest has those of its first one, and lasts up to another.
    void AddColumns(const BarSpacing& bar, const BarSpacing& last, int32_t part);
    void AddNoteRest(const SlurAnchor& anchor) { anchors_.push_back(anchor); }
    void Add(const Line& line, int32_t position);
    // Slurs that begin here can run on to later systems, up to that position of the score. Their
    // side depends on the notes there, too.
    int32_t FindEndOfSlurs() const;
    void AddNoteBeyond(const SlurAnchor& anchor) { anchorsBeyond_.push_back(anchor); }
    // The tie of a note. It ends before the next chord of the voice, wherever that is.
    struct TiePlace {
        int32_t end = 0; // of its note, in the score
        int startX = 0;
        int endGap = 0; // from the next chord's edge
        int y = 0;
        bool above = false;
        int headEnd = 0; // x behind the note's head, and its y
        int headY = 0;
        bool entersEnding = false; // from before a repeat's endings: its start is not seen here
        bool isElsewhere = false;  // its note stands on the stave beside, where these are the signs
        StaveSigns* signsThere = nullptr;
    };
    // startedBefore: it comes from an earlier system.
    void AddTie(const NoteRest& noteRest, int noteIndex, const TiePlace& place,
                bool startedBefore = false);
    void EndSystem(MusicPainter& painter, DrawnStaveState& state);

    // The chords with which slurs begin and end; once all of those are there.
    struct SlurEnd {
        const NoteRest* noteRest;
        PointList curve; // of the whole piece
        bool above;
    };
    std::vector<SlurEnd> FindSlurEnds(const PartSelection& part, const MusicOptions& rules);

    bool IsEmpty() const { return open_.empty() && ties_.empty(); }

private:
    struct Column {
        int32_t position;
        int x;
    };

    struct OpenLine {
        const Line* line;
        int32_t start;
        int32_t end;
    };

    struct OpenTie {
        const NoteRest* noteRest;
        int noteIndex;
        TiePlace place;
        bool startedBefore = false;
    };

    // The chord that holds the note on; null when it stands on a later system, or nowhere.
    const SlurAnchor* FindEndOf(const OpenTie& tie) const;
    static bool LeadsOn(const OpenTie& tie);
    int FindEndOfRinging(const OpenTie& tie) const;
    const SlurAnchor* FindNote(const OpenLine& open, int32_t position) const;
    const SlurAnchor* FindVisit(const OpenLine& open) const;
    bool IsBetweenStaves(const OpenLine& open) const;
    bool IsOfVisitors(const OpenLine& open) const;
    void FollowVisitors(const OpenLine& open, const PartSelection& part, LinePiece& piece) const;
    const Item* FindRepeatAfter(const OpenTie& tie) const;
    static void FollowTiedNote(const SlurAnchor& next, const OpenTie& tie, LinePiece& piece);
    void MarkTiedChords();
    void MarkTuplets(const PartSelection& part, const MusicOptions& rules);
    bool IsSlurWithin(const OpenLine& slur, const OpenLine& tuplet) const;
    void KeepOutsideInner(const OpenLine& open, const PartSelection& part,
                          const MusicOptions& rules, LinePiece& piece) const;
    void KeepOutsideSlurs(const OpenLine& open, const PartSelection& part,
                          const MusicOptions& rules, LinePiece& piece) const;
    static const Item* FindClefWithin(const OpenTie& tie, const MusicPainter& painter);
    // False when the next chord stands on a later system.
    bool DrawTie(const OpenTie& tie, MusicPainter& painter, DrawnStaveState& state) const;
    bool EndsHere(const OpenLine& open) const;
    bool ReachesSystem(const OpenLine& open) const;
    Line::NotePlace GetNotePlace(const OpenLine& open, const PartSelection& part) const;
    LinePiece MakePiece(const OpenLine& open, const PartSelection& part) const;
    void FollowGraceNotes(const OpenLine& open, const PartSelection& part, LinePiece& piece) const;
    void Draw(const OpenLine& open, MusicPainter& painter, DrawnStaveState& state) const;
    static void DrawAsSign(const Line& line, const LinePiece& piece, MusicPainter& painter,
                           DrawnStaveState& state);
    int GetX(int32_t position) const;
    int GetEndX(const OpenLine& open) const;
    int FindBarEnd(int32_t position) const;
    void ReachNeighbours(const OpenLine& open, const PartSelection& part, LinePiece& piece) const;
    void PlaceBreaks(const Line& line, const MusicOptions& rules, LinePiece& piece) const;

    System system_;
    Neighbour above_;
    Neighbour below_;
    bool isOnlyForVisitors_ = false;
    std::vector<OpenLine> open_;
    std::vector<OpenTie> ties_;
    std::vector<Column> columns_;
    std::vector<Column> barEnds_;     // barlines, by the position after them
    std::vector<SlurAnchor> anchors_; // of the current system
    std::vector<SlurAnchor> anchorsBeyond_;
};
