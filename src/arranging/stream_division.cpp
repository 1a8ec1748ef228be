/*
 * Searches for the set of cuts that divides the streams into as many groups as there are sections,
 * preferring places with large differences. The constructor sorts the places, Search adds cuts to
 * cuts_ and takes them back, CanWork drops hopeless beginnings, and TryGroups tests a full set.
 * After a success cuts_ keeps its cuts, so an object serves for one successful search.
 */
#include "arranging/stream_division.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr int64_t kTriesBetweenQuestions = 4096;

} // namespace

// Needs at least one stream and one section, and limits of at least 1, since CanWork divides by
// them.
StreamDivision::StreamDivision(std::vector<Stream> streams, std::vector<Limits> sections)
    : streams_(std::move(streams)), sections_(std::move(sections)),
      candidates_(streams_.size() - 1), rankSums_{0}, cuts_{0, static_cast<int>(streams_.size())},
      least_(std::ranges::min(sections_, {}, &Limits::least).least),
      most_(std::ranges::max(sections_, {}, &Limits::most).most) {
    std::iota(candidates_.begin(), candidates_.end(), 1);
    std::ranges::stable_sort(candidates_, std::greater(),
                             [&](int place) { return streams_[place].difference; });
    // Ranks 3, 5 and 4 give the sums 0, 3, 8 and 12, so the last two streams average (12 - 3) / 2
    // = 4.5.
    for (const Stream& stream : streams_)
        rankSums_.push_back(rankSums_.back() + stream.rank);
}

std::optional<std::vector<StreamDivision::Group>>
StreamDivision::Find(const std::function<bool()>& goesOn) {
    const int cuts = static_cast<int>(sections_.size()) - 1;
    if (cuts > static_cast<int>(candidates_.size())) return std::nullopt;
    if (!Search(cuts, static_cast<int>(candidates_.size()), goesOn)) return std::nullopt;
    return groups_;
}

// Divisions are tried in the order of their worst cuts. Those that begin with cuts too close
// together, or too far apart, are left out at once.
bool StreamDivision::Search(int count, int bound, const std::function<bool()>& goesOn) {
    if (count == 0) return TryGroups();
    // This candidate is the worst of the cuts still to choose; the others come from those before
    // it, hence the start at count - 1. Two cuts from three candidates are tried as 0 1, 0 2, 1 2.
    for (int candidate = count - 1; candidate < bound; ++candidate) {
        if (++tries_ % kTriesBetweenQuestions == 0 && !goesOn()) isStopped_ = true;
        if (isStopped_) return false;
        const int cut = candidates_[candidate];
        cuts_.insert(std::ranges::lower_bound(cuts_, cut), cut);
        if (CanWork() && Search(count - 1, candidate, goesOn)) return true;
        cuts_.erase(std::ranges::lower_bound(cuts_, cut));
    }
    return false;
}

// Uses the loosest limits of all sections, so passing is necessary but not enough. Six streams for
// three sections of 2 to 3, cut at 3, allow only 1 + 1 groups and fail.
bool StreamDivision::CanWork() const {
    int64_t fewest = 0;
    int64_t most = 0;
    for (size_t i = 1; i < cuts_.size(); ++i) {
        const int length = cuts_[i] - cuts_[i - 1];
        if (length < least_) return false;
        most += length / least_;
        // In 64 bits, because most_ may be the largest int.
        fewest += (int64_t{length} + most_ - 1) / most_;
    }
    const auto wanted = static_cast<int64_t>(sections_.size());
    return fewest <= wanted && wanted <= most;
}

double StreamDivision::GetRank(const Group& group) const {
    return (rankSums_[group.end] - rankSums_[group.first]) / group.Count();
}

bool StreamDivision::TryGroups() {
    groups_.clear();
    for (size_t i = 1; i < cuts_.size(); ++i)
        groups_.push_back({cuts_[i - 1], cuts_[i]});
    // From here on groups_ stands in the order of the sections, not of the streams. Equal ranks
    // keep the order of the streams.
    std::ranges::stable_sort(groups_, std::greater(),
                             [&](const Group& group) { return GetRank(group); });
    for (size_t i = 0; i < groups_.size(); ++i)
        if (groups_[i].Count() < sections_[i].least || groups_[i].Count() > sections_[i].most)
            return false;
    return true;
}
