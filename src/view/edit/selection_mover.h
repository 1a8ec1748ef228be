#pragma once

#include "layout/place_finder.h"
#include "score/edit_context.h"
#include "score/options/position_steps.h"
#include "view/edit/hit_object.h"

#include <optional>

class BitMask192;
class Music;
class MusicSelectionList;
class ScoreView;
class ScoreViewOwner;
class StaveBase;
struct BarPlace;

// Moves what is selected, by the mouse or by the keyboard: objects by their offsets and to other
// places of the music, notes to other pitches, bars and staves by the room between them. Every type
// of object has thresholds, which a drag has to pass in a direction before it goes that way, and
// steps. Lengths are 1/32 spaces, y grows upwards.
class SelectionMover {
public:
    SelectionMover(ScoreView& view, ScoreViewOwner& owner);

    // A drag of the object, which is selected. False when it cannot be dragged.
    bool StartDrag(const HitObject& hit, bool mayMoveSideways);
    // The pointer is that far from where the drag began. `keepsBelow`: what stands below a stave
    // that moves stays. True when something moved.
    bool DragTo(int dx, int dy, bool keepsBelow, const EditContext& edit);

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

    bool Prepare(const HitObject& hit, bool isLarge);
    void ChooseSteps(bool isLarge);
    PositionSteps StepsOf(const Editable& object, bool hasNotes) const;
    bool HasSelectedNotes(const Editable& object) const;

    bool Move(int dx, int dy, bool keepsBelow, const EditContext& edit);
    bool MoveItems(int dx, int dy, const EditContext& edit);
    void MoveChord(const HitObject& target, const BitMask192& mask, int dx, int dy,
                   const EditContext& edit);
    void MoveLine(const HitObject& target, const BitMask192& mask, int dx, int dy,
                  const EditContext& edit);
    void MoveItem(const HitObject& target, int dx, int dy, const EditContext& edit);
    std::optional<FoundPlace> FindPlaceBeside(const StaveBase& stave, const BarPlace& place, int dx,
                                              int dy, uint8_t voices, Snap snap,
                                              const EditContext& edit) const;
    void Reattach(const HitObject& target, const EditContext& edit);
    void ReattachLine(const HitObject& target, bool withEnd, const EditContext& edit);
    void ReattachLineEnd(const HitObject& target, const EditContext& edit);
    bool MovePosition(int bar, int position, int dx, const EditContext& edit);
    bool MoveIndents(int dx, const EditContext& edit);
    bool MoveStaves(int dy, bool keepsBelow, const EditContext& edit);

    ScoreView& view_;
    ScoreViewOwner& owner_;
    Music& music_;
    MusicSelectionList& selection_;
    HitObject dragged_;
    bool draggedHasNotes_ = false;
    bool movesSideways_ = false; // began sideways: notes may change the spacing
    bool mayMoveSideways_ = true;
    Axis x_;
    Axis y_;
};
