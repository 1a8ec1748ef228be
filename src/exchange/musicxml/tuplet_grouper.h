#pragma once

#include "exchange/musicxml/nodes/note_node.h"

#include <optional>
#include <vector>

// Groups the notes of one voice of a measure by their tuplets. Every note tells the ratio of all
// the tuplets that it is in at once: what isn't explained by those around it is one of its own.
// Files can also leave out what is silent in a tuplet. Times are those of the measure, in
// crotchets.
class TupletGrouper {
public:
    void Add(NoteNode& note, double start, double end);
    void Finish(double time); // none goes on

private:
    struct Group {
        TupletRatio ratio;
        int actual; // with the tuplets around it
        int normal;
        std::vector<NoteNode*> notes;
        int length = 0;  // as written in it
        int silence = 0; // before its first note, as it sounds

        bool Holds(const TupletRatio& whole) const {
            return whole.actual % actual == 0 && whole.normal % normal == 0;
        }
    };

    void AddToTuplets(NoteNode& note, double start);
    void Begin(TupletRatio ratio, int noteLength, double start);
    void FillUntil(double time);
    std::optional<TupletRatio> FindInner(const TupletRatio& whole) const;
    void CloseFull(int ends);
    void CloseInnermost(bool isComplete);

    std::vector<Group> open_; // the outermost first
    double end_ = 0;          // of the last note
    double drift_ = 0;        // of its time, where the file's divisions don't fit the notes
};
