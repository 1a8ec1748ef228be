#pragma once

#include <functional>
#include <limits>
#include <optional>
#include <vector>

// Cuts streams that stand in order into neighbouring groups, one for each section, where they
// differ most.
class StreamDivision {
public:
    struct Stream {
        double difference; // from the one before it
        double rank;       // groups with higher ones go to earlier sections
    };
    struct Limits {
        int least = 1;
        int most = std::numeric_limits<int>::max();
    };
    // The streams of one section, by their places.
    struct Group {
        int first;
        int end;
        int Count() const { return end - first; }
        bool operator==(const Group&) const = default;
    };

    StreamDivision(std::vector<Stream> streams, std::vector<Limits> sections);

    // A group for each section, or nothing when no division keeps the limits. With many streams the
    // search may take long: it ends when the function answers false.
    std::optional<std::vector<Group>> Find(const std::function<bool()>& goesOn);
    bool WasStopped() const { return isStopped_; }

private:
    bool Search(int count, int bound, const std::function<bool()>& goesOn);
    bool CanWork() const;
    bool TryGroups();
    double GetRank(const Group& group) const;

    std::vector<Stream> streams_;
    std::vector<Limits> sections_;
    std::vector<int> candidates_;  // places to cut at, the best first
    std::vector<double> rankSums_; // of the streams before each
    std::vector<int> cuts_;        // in order, with both ends
    std::vector<Group> groups_;
    int least_;
    int most_;
    int64_t tries_ = 0;
    bool isStopped_ = false;
};
