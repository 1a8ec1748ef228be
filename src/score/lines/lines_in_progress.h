#pragma once

#include "score/lines/line.h"
#include "score/lines/slur_anchor.h"
#include "score/lines/system_columns.h"
#include "score/lines/ties_in_progress.h"
#include "score/painting/page_geometry.h"
#include "score/parts/part_selection.h"

#include <cstdint>
#include <optional>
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
    void BeginSystem(SystemColumns system);
    // Those beside the stave that is drawn, when one player reads both. y: up from this one.
    struct Neighbour {
        const Stave* stave = nullptr;
        int y = 0;
    };
    void SetNeighbours(const Neighbour& above, const Neighbour& below) {
        above_ = above;
        below_ = below;
    }
    // The stave isn't drawn, only its notes on the staves beside: lines of others have no place,
    // and slurs lead from the first to the last of those notes.
    void KeepToVisitors(const PartSelection& part) { onlyVisitorsOf_ = part; }
    // Of a bar; a multirest has those of its first one, and lasts up to another.
    void AddColumns(const BarSpacing& bar, const BarSpacing& last, int32_t part) {
        system_.Add(bar, last, part);
    }
    void AddNoteRest(const SlurAnchor& anchor) { anchors_.push_back(anchor); }
    void Add(const Line& line, int32_t position);
    // Slurs that begin here can run on to later systems, up to that position of the score. Their
    // side depends on the notes there, too.
    int32_t FindEndOfSlurs() const;
    void AddNoteBeyond(const SlurAnchor& anchor) { anchorsBeyond_.push_back(anchor); }
    TiesInProgress& Ties() { return ties_; }
    void EndSystem(MusicPainter& painter, DrawnStaveState& state);

    // The chords with which slurs begin and end; once all of those are there.
    struct SlurEnd {
        const NoteRest* noteRest;
        PointList curve; // of the whole piece
        bool above;
    };
    std::vector<SlurEnd> FindSlurEnds(const PartSelection& part, const MusicOptions& rules);

    bool IsEmpty() const { return open_.empty() && ties_.IsEmpty(); }

private:
    struct OpenLine {
        const Line* line;
        int32_t start;
        int32_t end;
    };

    const SlurAnchor* FindNote(const OpenLine& open, int32_t position) const;
    const SlurAnchor* FindVisit(const OpenLine& open) const;
    bool IsBetweenStaves(const OpenLine& open) const;
    bool IsOfVisitors(const OpenLine& open) const;
    int FindMiddleBeyond(const OpenLine& open, int32_t position, const PartSelection& part) const;
    void FollowVisitors(const OpenLine& open, const PartSelection& part, LinePiece& piece) const;
    void MarkTuplets(const PartSelection& part, const MusicOptions& rules);
    bool IsSlurWithin(const OpenLine& slur, const OpenLine& tuplet) const;
    void KeepOutsideInner(const OpenLine& open, const PartSelection& part,
                          const MusicOptions& rules, LinePiece& piece) const;
    void KeepOutsideSlurs(const OpenLine& open, const PartSelection& part,
                          const MusicOptions& rules, LinePiece& piece) const;
    bool EndsHere(const OpenLine& open) const;
    bool ReachesSystem(const OpenLine& open) const;
    Line::NotePlace GetNotePlace(const OpenLine& open, const PartSelection& part) const;
    LinePiece MakePiece(const OpenLine& open, const PartSelection& part) const;
    void FollowGraceNotes(const OpenLine& open, const PartSelection& part, LinePiece& piece) const;
    void Draw(const OpenLine& open, MusicPainter& painter, DrawnStaveState& state) const;
    static void DrawAsSign(const Line& line, const LinePiece& piece, MusicPainter& painter,
                           DrawnStaveState& state);
    int GetEndX(const OpenLine& open) const;
    void ReachNeighbours(const OpenLine& open, const PartSelection& part, LinePiece& piece) const;
    void PlaceBreaks(const Line& line, const MusicOptions& rules, LinePiece& piece) const;

    SystemColumns system_;
    Neighbour above_;
    Neighbour below_;
    std::optional<PartSelection> onlyVisitorsOf_;
    std::vector<OpenLine> open_;
    TiesInProgress ties_;
    std::vector<SlurAnchor> anchors_; // of the current system
    std::vector<SlurAnchor> anchorsBeyond_;
};
