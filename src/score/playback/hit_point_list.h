#pragma once

#include "core/text/text.h"
#include "score/editable.h"

#include <vector>

// A moment of the video that the music has to meet.
class HitPointInfo : public Editable {
public:
    HitPointInfo() = default;
    HitPointInfo(int64_t time, const String& name) : Time(time), Name(name) {}
    int TypeId() const override { return TypeCode::HitPoint; }
    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

    int64_t Time = 0; // 1/100000 seconds
    String Name;

    bool operator==(const HitPointInfo& other) const {
        return Time == other.Time && Name == other.Name;
    }

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);
};

// Hit points in the order of their times; those of the same time in the order in which they came.
class HitPointList : public Editable {
public:
    int TypeId() const override { return TypeCode::HitPointList; }

    int Count() const { return static_cast<int>(points_.size()); }
    const HitPointInfo& At(int index) const { return points_[index]; }
    int Insert(const HitPointInfo& point); // answers its place
    int SetTime(int index, int64_t time);  // the same
    void SetName(int index, const String& name);
    void ShiftAll(int64_t time);
    void Erase(int index) { points_.erase(points_.begin() + index); }
    bool Contains(const HitPointInfo& point) const;
    // "Hit 01" and so on: the first that no hit point bears.
    String NextDefaultName() const;

    auto begin() const { return points_.begin(); }
    auto end() const { return points_.end(); }
    bool operator==(const HitPointList& other) const { return points_ == other.points_; }

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);

private:
    std::vector<HitPointInfo> points_;
};
