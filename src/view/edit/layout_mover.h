#pragma once

#include "score/edit_context.h"

#include <vector>

class BarSpacing;
class Barline;
class Bracket;
class Music;
template <typename Group>
class PartGroups;
class ScoreView;
class StaveBase;
class StaveGroup;
class System;
struct HitObject;

// Moves what gives the pages their shape: the room between notes, staves and margins, and the
// staves that brackets and barlines hold together.
class LayoutMover {
public:
    LayoutMover(ScoreView& view, const EditContext& edit);

    // The room before a position of a bar, which keeps what the notes need at least.
    bool MovePosition(int bar, int position, int dx);
    // Handles of the bar's record: the indents of its system, and its number.
    bool MoveBarPart(const HitObject& bar, int dx, int dy);
    // Those of the selected passage, in the system of the bar. `keepsBelow`: what stands below them
    // stays.
    bool MoveStaves(int bar, int dy, bool keepsBelow);

    // The end of a bracket or of a barline through several staves, as it was when a drag began.
    struct GroupEnd {
        bool isBottom = false;
        int bar = 1; // in the system that is dragged in
        int y = 0;
        int stave = 0;
        std::vector<bool> joins; // see FindJoins
    };
    GroupEnd FindGroupEnd(const HitObject& group) const;
    // To the stave that is so far away from there.
    bool MoveBracketEnd(HitObject& bracket, const GroupEnd& end, int totalDy);
    bool MoveBarlineEnd(HitObject& barline, const GroupEnd& end, int totalDy);

private:
    struct Gap {
        StaveBase* stave; // whose bars keep it
        const System* system;
        int size;
    };
    Gap FindGapBelow(const System& system, int stave) const;
    void SetGap(const Gap& gap, int size);
    std::vector<bool> FindJoins() const; // whether the barlines of each stave run on
    int FindStaveBeside(const GroupEnd& end, int totalDy) const;
    // A part gets groups of its own, and the dragged one is the part's from then on.
    template <typename Group>
    Group& TakeHold(HitObject& dragged, PartGroups<Group>& groups);

    ScoreView& view_;
    Music& music_;
    EditContext edit_;
};
