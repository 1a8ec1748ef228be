/*
 * Keeps hit points in order of time without sorting the whole list: Insert looks for the place,
 * SetTime takes a point out and inserts it again, and ShiftAll moves all by the same amount. An
 * index therefore holds only until a point is inserted, removed or given another time.
 */
#include "score/playback/hit_point_list.h"

#include "core/resources/res_id.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "texts/document.h"

#include <algorithm>

template <typename Stream, typename Self>
void HitPointInfo::Fields(Stream& stream, Self& self) {
    stream.Int64(u"Time", self.Time);
    stream.Text(u"Name", self.Name);
    stream.SizedSection([] {});
}

void HitPointInfo::Serialize(ScoreOutStream& stream) const {
    Fields(stream, *this);
}

void HitPointInfo::Read(ScoreInStream& stream) {
    Fields(stream, *this);
}

// The search goes past equal times: 200 put into 100, 200, 200, 300 lands at 3. The index is
// worked out first because inserting can invalidate the iterator.
int HitPointList::Insert(const HitPointInfo& point) {
    const auto place =
        std::upper_bound(points_.begin(), points_.end(), point.Time,
                         [](int64_t time, const HitPointInfo& other) { return time < other.Time; });
    const auto index = place - points_.begin();
    points_.insert(place, point);
    return static_cast<int>(index);
}

int HitPointList::SetTime(int index, int64_t time) {
    // An unchanged time must stop here, or the point would move behind others of the same time.
    // Otherwise the index can change: setting the first of 10, 20, 30 to 25 answers 1.
    if (index < 0 || index >= Count() || points_[index].Time == time) return index;
    HitPointInfo point = points_[index];
    point.Time = time;
    Erase(index);
    return Insert(point);
}

void HitPointList::SetName(int index, const String& name) {
    if (index >= 0 && index < Count()) points_[index].Name = name;
}

void HitPointList::ShiftAll(int64_t time) {
    for (HitPointInfo& point : points_)
        point.Time += time;
}

bool HitPointList::Contains(const HitPointInfo& point) const {
    return std::find(points_.begin(), points_.end(), point) != points_.end();
}

String HitPointList::NextDefaultName() const {
    // Gaps are filled: with 01 and 03 taken, 02 is next. When all 999 are taken, the name is
    // empty.
    constexpr int mostNames = 999;
    for (int i = 1; i <= mostNames; ++i) {
        const String number = i < 10 ? u"0" + String(i) : String(i);
        const String name(ResId(Texts::HitPointName), number);
        const bool isTaken = std::any_of(points_.begin(), points_.end(),
                                         [&](const auto& point) { return point.Name == name; });
        if (!isTaken) return name;
    }
    return String();
}

void HitPointList::Serialize(ScoreOutStream& stream) const {
    stream.Records(u"Array", points_);
}

void HitPointList::Read(ScoreInStream& stream) {
    points_.clear();
    stream.Records(u"Array", points_);
}
