/*
 * Lets scripts read and change the hit points of a score's video. The points stay in the score's
 * playback data: a change copies the list, alters the copy and stores it through SetPoints, which
 * ties it to the current run's edit. Bars and positions are kept apart in locations_, matched to
 * the points by index and worked out only by UpdateLocations. A point object holds an index, not a
 * point, and looks it up again at each access.
 */
#include "scripting/hit_point_list_object.h"

#include "document/score.h"
#include "document/score_data_cache.h"
#include "interpreter/sk_interpreter.h"
#include "interpreter/sk_rvalue_array.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "scripting/script_run.h"
#include "scripting/script_score.h"

namespace {

// Stored times are in hundredths of a millisecond.
constexpr int kTimePerMillisecond = 100;

int64_t ToTime(const skRValue& milliseconds) {
    // Widened before multiplying, because 32 bits would overflow above 21474836 milliseconds,
    // about six hours. 1500 milliseconds become 150000.
    return int64_t{kTimePerMillisecond} * milliseconds.ToInteger();
}

[[noreturn]] void RaiseMissing() {
    skInterpreter::GetCurrent()->RaiseError(u"Not enough hitpoints"_s);
}

// The point that has this place in the list, whichever it is.
class HitPointObject : public VellomarExecutable {
public:
    HitPointObject(HitPointListObject& list, int index)
        : kept_(skRValue::Borrow(&list)), list_(list), index_(index) {}

    bool SetAttribute(const String& name, const String&, const skRValue& value) override {
        HitPointList points = list_.GetPoints();
        // Checked at each access, since the list may have become shorter after this object was
        // made.
        if (index_ >= points.Count()) RaiseMissing();
        if (name == u"Label")
            points.SetName(index_, value.ToString());
        else if (name == u"Time")
            points.SetTime(index_, ToTime(value));
        else
            return false;
        // An unknown name has returned by now, so it stores nothing in the score.
        list_.SetPoints(points);
        // A new time moves the point in the score, while a new label leaves the locations as they
        // are.
        if (name == u"Time") list_.UpdateLocations();
        return true;
    }

    bool GetAttribute(const String& name, const String&, skRValue& value) override {
        const HitPointList& points = list_.GetPoints();
        if (index_ >= points.Count()) RaiseMissing();
        const HitPointInfo& point = points.At(index_);
        if (name == u"Label")
            value = point.Name;
        else if (name == u"Time")
            value = static_cast<int32_t>(point.Time / kTimePerMillisecond);
        else if (name == u"Bar")
            value = list_.GetLocation(index_).bar;
        else if (name == u"Position")
            value = list_.GetLocation(index_).position;
        else
            return false;
        return true;
    }

private:
    const skRValue kept_; // shares the list
    HitPointListObject& list_;
    const int index_;
};

class HitPointListIterator : public skExecutableIterator {
public:
    explicit HitPointListIterator(HitPointListObject& list) : list_(list) {}

    // Walks by index over the live list. If the loop removes point 0 while it is at it, the old
    // point 1 moves to 0 and the next step, at 1, passes over it.
    bool Next(skRValue& value) override { return list_.GetArrayMember(next_++, String(), value); }

private:
    HitPointListObject& list_; // the loop keeps it
    int next_ = 0;
};

} // namespace

HitPointListObject::HitPointListObject(std::shared_ptr<ScriptScore> owner)
    : owner_(std::move(owner)) {
    UpdateLocations();
}

void HitPointListObject::UpdateLocations() {
    // One cache serves all points of this pass and is then dropped, so later calls work from the
    // score as it is then.
    ScoreDataCache times(owner_->Require());
    locations_.clear();
    for (const HitPointInfo& point : GetPoints()) {
        const PlayPosition place = times.ScorePositionOfTime(point.Time);
        locations_.push_back({place.bar, place.position});
    }
}

HitPointListObject::Location HitPointListObject::GetLocation(int index) const {
    // Creating, removing or shifting points does not refresh the locations. An index beyond those
    // worked out gives bar 0 and position 0.
    return index < static_cast<int>(locations_.size()) ? locations_[static_cast<size_t>(index)]
                                                       : Location();
}

const HitPointList& HitPointListObject::GetPoints() const {
    return owner_->Require().GetMusic().GetPlaybackData().video.GetHitPoints();
}

void HitPointListObject::SetPoints(const HitPointList& points) const {
    Score& score = owner_->Require();
    // Needs a script run in progress to supply the edit.
    score.GetMusic().GetPlaybackData().video.SetHitPoints(points,
                                                          ScriptRun::GetCurrent()->GetEdit(score));
}

bool HitPointListObject::GetAttribute(const String& name, const String&, skRValue& value) {
    if (name != u"NumChildren") return false;
    value = GetPoints().Count();
    return true;
}

bool HitPointListObject::GetArrayMember(const skRValue& index, const String&, skRValue& value) {
    const int at = index.ToInteger();
    if (at < 0 || at >= GetPoints().Count()) return false;
    value = skRValue(std::make_unique<HitPointObject>(*this, at));
    return true;
}

bool HitPointListObject::CallMethod(const String& name, const skRValueArray& arguments,
                                    skRValue& result) {
    const int count = arguments.Count();
    // A copy, so that nothing reaches the score until SetPoints below; an error or an unknown call
    // leaves the score's list as it was.
    HitPointList points = GetPoints();
    if (name == u"CreateHitPoint" && count == 2) {
        result = points.Insert({ToTime(arguments[0]), arguments[1].ToString()});
    } else if (name == u"Clear" && count == 0) {
        points = HitPointList();
    } else if (name == u"Remove" && count == 1 && arguments[0].GetKind() == skRValue::kInteger) {
        const int index = arguments[0].ToInteger();
        if (index < 0 || index >= points.Count()) RaiseMissing();
        points.Erase(index);
    } else if (name == u"ShiftTimes" && count == 1) {
        points.ShiftAll(ToTime(arguments[0]));
    } else {
        return false;
    }
    SetPoints(points);
    return true;
}

std::unique_ptr<skExecutableIterator> HitPointListObject::CreateIterator() {
    return std::make_unique<HitPointListIterator>(*this);
}
