#pragma once

#include "exchange/musicxml/nodes/note_node.h"

#include <optional>
#include <vector>

// Groups the notes of one voice of a measure by their tuplets. Every note tells the ratio of all
// the tuplets that it is in at once: what isn't explained by those around it is one of its own.
class TupletGrouper {
public:
    void Add(NoteNode& note);
    void Finish(); // none goes on

private:
    struct Group {
        TupletRatio ratio;
        int actual; // with the tuplets around it
        int normal;
        std::vector<NoteNode*> notes;
        int length = 0; // as written in it

        bool Holds(const TupletRatio& whole) const {
            return whole.actual % actual == 0 && whole.normal % normal == 0;
        }
    };

    void Begin(TupletRatio ratio, int noteLength);
    std::optional<TupletRatio> FindInner(const TupletRatio& whole) const;
    void CloseFull(int ends);
    void CloseInnermost(bool isComplete);

    std::vector<Group> open_; // the outermost first
};
