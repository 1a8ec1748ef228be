#pragma once

#include "gui/key_code.h"
#include "platform/types.h"
#include "score/edit_context.h"
#include "score/options/position_steps.h"
#include "view/edit/layout_mover.h"
#include "view/edit/moved_object.h"

#include <optional>
#include <vector>

class Music;
class MusicSelectionList;
class ScoreView;
class ScoreViewOwner;

// Moves what is selected, by the mouse or by the keyboard: objects by their offsets and to other
// places of the music, notes to other pitches, bars and staves by the room between them. Every type
// of object has thresholds, which a drag has to pass in a direction before it goes that way, and
// steps. Lengths are 1/32 spaces, y grows upwards.
class SelectionMover {
public:
    SelectionMover(ScoreView& view, ScoreViewOwner& owner);

    // A drag of the object, which is selected, from a point of the row of pages. False when it
    // cannot be dragged.
    bool StartDrag(const HitObject& hit, POINT press, bool mayMoveSideways);
    // The pointer is that far from where the drag began. With Shift, what stands below a stave that
    // moves stays; with Ctrl, a picture may lose its proportions. True when something moved.
    bool DragTo(int dx, int dy, KeyCode keys, const EditContext& edit);

    void FinishDrag(const EditContext& edit);

    enum class Direction { Up, Down, Left, Right };
    // By the keyboard, in an edit of its own.
    void Nudge(const HitObject& object, Direction direction, bool isLarge, int steps,
               bool keepsBelow);

private:
    // One direction of a drag.
    struct Axis {
        int threshold = 0;
        int step = 0;
        bool snaps = false;
        bool isStarted = false;
        int done = 0; // how far the object has moved

        // The way that the object goes now, when the pointer is that far from the start.
        int Advance(int total);
    };

    bool Prepare(const HitObject& hit, std::optional<POINT> press, bool isLarge);
    void ChooseSteps(bool isLarge);
    void FindObjects(std::optional<POINT> press);
    bool HasSelectedNotes(const Editable& object) const;

    bool Move(const DragWay& way, KeyCode keys, const EditContext& edit);
    bool MoveObjects(const DragWay& way, bool isFree, const EditContext& edit);
    void MoveChord(MovedObject& object, const DragWay& way, const EditContext& edit);

    ScoreView& view_;
    ScoreViewOwner& owner_;
    Music& music_;
    MusicSelectionList& selection_;
    HitObject dragged_;
    std::vector<MovedObject> objects_; // found when the drag begins
    LayoutMover::GroupEnd groupEnd_;
    bool draggedHasNotes_ = false;
    bool movesSideways_ = false; // began sideways: notes may change the spacing
    bool mayMoveSideways_ = true;
    Axis x_;
    Axis y_;
};
