// Adding, removing and moving the points that shape a slur.
#include "score/bars/changed_bars.h"
#include "score/bit_mask192.h"
#include "score/lines/slur.h"
#include "score/lines/slur_shape.h"
#include "score/undo/action.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kEndPosition = 255;

// Remembers one insertion or removal, and Undo does the opposite through the slur's own methods;
// while the context records, these add an action of the other kind. The slur is held by reference,
// so it has to outlive the action, and the index fits only once later changes to the list are
// undone.
class SlurMidPointAction : public Action {
public:
    SlurMidPointAction(Kind kind, Slur& slur, std::shared_ptr<SlurMidPoint> point, int index,
                       uint16_t bar)
        : Action(kind), slur_(slur), point_(std::move(point)), index_(index), bar_(bar) {}

    void Undo(const EditContext& edit) override {
        SetDone();
        const BarEditContext context(edit, bar_);
        if (GetKind() == Kind::Removed)
            slur_.InsertMidPoint(point_, index_, context);
        else
            slur_.RemoveMidPoint(index_, context);
    }

private:
    Slur& slur_;
    std::shared_ptr<SlurMidPoint> point_;
    int index_;
    uint16_t bar_;
};

} // namespace

void Slur::InsertMidPoint(std::shared_ptr<SlurMidPoint> point, int index,
                          const BarEditContext& context) {
    context.Changes().AddRedrawStave(context.bar);
    // The action takes its own share of the point, so it must be made before the point is moved
    // into the list, which leaves the pointer empty.
    if (context.IsRecording())
        context.AddAction(std::make_unique<SlurMidPointAction>(Action::Kind::Added, *this, point,
                                                               index, context.bar));
    midPoints_.insert(midPoints_.begin() + index, std::move(point));
}

void Slur::RemoveMidPoint(int index, const BarEditContext& context) {
    context.Changes().AddRedrawStave(context.bar);
    const auto place = midPoints_.begin() + index;
    // Copies the pointer before erasing drops the list's share, so that undo puts the same object
    // back.
    if (context.IsRecording())
        context.AddAction(std::make_unique<SlurMidPointAction>(Action::Kind::Removed, *this, *place,
                                                               index, context.bar));
    midPoints_.erase(place);
}

// Joints go together with the shape point behind them.
bool Slur::RemoveSelectedShapePoints(const BitMask192& handles, const BarEditContext& context) {
    const int before = CountMidPoints();
    std::vector<int> joints;
    // Joints sit at odd indexes, shape points at even ones.
    for (int i = 1; i + 1 < before; i += 2)
        if (handles.Test(GetMidPointHandle(i))) joints.push_back(i);
    // Handles count the places before any removal, so the joints are collected first and removed
    // from the back, which keeps the lower indexes valid. With points 0 to 4 and joints 1 and 3
    // selected, 4, 3, 2 and 1 go and 0 stays.
    for (auto joint = joints.rbegin(); joint != joints.rend(); ++joint) {
        RemoveMidPoint(*joint + 1, context);
        RemoveMidPoint(*joint, context);
    }
    return CountMidPoints() < before;
}

// The slur's ends count as places at height 0. Between them only shape points take a new one: the
// handle of a joint, or one out of range, does nothing.
void Slur::AddShapePoint(int handle, const BarEditContext& context) {
    if (midPoints_.empty()) return;
    if (handle == StartHandle) return AddShapePointAt(0, 0, 0, context);
    if (handle == EndHandle) return AddShapePointAt(CountMidPoints(), kEndPosition, 0, context);
    const int index = handle - kFirstMidPointHandle;
    const bool isShapePoint = index >= 0 && index < CountMidPoints() && index % 2 == 0;
    if (!isShapePoint) return;
    const SlurMidPoint& point = *midPoints_[index];
    AddShapePointAt(index, point.GetPosition(context), point.GetDy(context, IsFlipped(context)),
                    context);
}

// A new shape point comes with a joint. At an end of the slur the curve gets another bulge to the
// other side; inside, the point that is there is doubled. Where there is no room between points,
// those beside it move away first.
void Slur::AddShapePointAt(int index, int position, int height, const BarEditContext& context) {
    const auto positionOf = [&](int i) { return midPoints_[i]->GetPosition(context); };
    const auto heightOf = [&](int i) { return midPoints_[i]->GetDy(context, IsFlipped(context)); };
    const auto moveTo = [&](int i, int to) {
        midPoints_[i]->SetPosition(static_cast<uint8_t>(to), context);
    };
    const auto insert = [&](int i, int at, int dy) {
        InsertMidPoint(
            std::make_shared<SlurMidPoint>(static_cast<uint8_t>(at), static_cast<int16_t>(dy)), i,
            context);
    };

    // A single point has no joint to measure from. If it stands at 127, the new point goes to 63
    // and the joint to 127.
    if (index == 0 && CountMidPoints() < 3) {
        const int first = positionOf(0);
        const int bulge = -heightOf(0);
        insert(0, first / 2, bulge);
        insert(1, first, height);
        return;
    }
    if (index == 0) {
        const int joint = positionOf(1);
        if (joint == 0) {
            const int next = CountMidPoints() > 3 ? positionOf(3) : kEndPosition;
            moveTo(1, next / 2);
            // Reads the joint's new place, so the joint must have moved already. With next at 255
            // and the joint now at 127, a point at 100 goes to 100 * 127 / 255 = 49. The test
            // avoids dividing by zero.
            moveTo(0, next == 0 ? 0 : positionOf(0) * positionOf(1) / next);
        }
        const int bulge = -heightOf(0);
        insert(0, joint / 4, bulge);
        insert(1, joint / 2, height);
        return;
    }
    // Only the end handle of a slur with one point leads here: position is 255, so the joint goes
    // to 127 and the new point to 191.
    if (index == 1) {
        const int bulge = -heightOf(0);
        insert(1, position / 2, height);
        insert(2, 3 * position / 4, bulge);
        return;
    }

    // With before at 100 and position at 200, the pair lands at 150 and 175. At the slur's end the
    // first of the two is the joint; inside, index is even, so the first is the shape point and
    // the second the joint.
    const int before = positionOf(index - 2);
    const int joint = position - (position - before) / 2;
    const int shape = position - (position - before) / 4;
    // Integer division makes a gap of 0 or 1 halve to 0.
    if (joint == before) {
        const int start = index > 4 ? positionOf(index - 4) : 0;
        const int moved = (start + before) / 2;
        const int between = positionOf(index - 1);
        moveTo(index - 2, moved);
        // Keeps its share of the stretch that shrank; when start equals before, there is no
        // stretch to divide by.
        moveTo(index - 1, start == before
                              ? moved
                              : moved + (between - before) * (moved - start) / (before - start));
    }
    const int bulge = -heightOf(index - 1);
    insert(index, joint, height);
    insert(index + 1, shape, bulge);
}

// The joint between two shape points stays between their heights, so that the curve turns there.
int Slur::LimitBetweenNeighbours(int index, int height, const PartSelection& part) const {
    const auto heightOf = [&](int i) { return midPoints_[i]->GetDy(part, IsFlipped(part)); };
    const auto limitBy = [&](int joint, int shape) {
        const int at = heightOf(joint);
        if (heightOf(shape) < at) height = std::max(height, at);
        if (heightOf(shape) > at) height = std::min(height, at);
    };
    if (index > 1) limitBy(index - 1, index - 2);
    if (index + 2 < CountMidPoints()) limitBy(index + 1, index + 2);
    return height;
}

void Slur::DragMidPoint(const Grip& to, const MusicOptions& rules, const BarEditContext& context) {
    if (midPoints_.empty())
        InsertMidPoint(
            std::make_shared<SlurMidPoint>(SlurMidPoint::kMiddle, SlurMidPoint::kStandardHeight), 0,
            context);
    if (to.index < 0 || to.index >= CountMidPoints()) return;
    // Taken after a first point may have been added, so that to.index has an entry here too.
    const std::vector<SlurShapePoint> before = GetShape(context);
    SlurShapePoint shape =
        ShapeThrough(to.baseline, before, static_cast<size_t>(to.index),
                     GetShoulder(rules, to.baseline.x), ToHandlePlace(to.baseline, to.point));
    const bool isJoint = to.index % 2 != 0;
    if (!isJoint) shape.height = LimitBetweenNeighbours(to.index, shape.height, context);
    // The standard height would stand for a curve that the notes shape.
    if (std::abs(shape.height) == SlurMidPoint::kStandardHeight)
        shape.height += shape.height > 0 ? 1 : -1;
    SlurMidPoint& point = *midPoints_[to.index];
    point.SetPosition(static_cast<uint8_t>(shape.position), context);
    SetMidPointHeight(point, shape.height, context);
}
