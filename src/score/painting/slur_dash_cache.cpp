/*
 * Keeps cut dashes for reuse, up to a total number of dashes, and drops those that were used
 * longest ago. The map owns the keys and the list orders pointers to them; both hold because
 * neither container moves its elements when others come or go.
 */
#include "score/painting/slur_dash_cache.h"

#include <functional>

SlurDashCache& SlurDashCache::Get() {
    static SlurDashCache cache(5000); // half a megabyte
    return cache;
}

size_t SlurDashCache::Hash::operator()(const Key& key) const {
    constexpr size_t golden = 0x9E3779B97F4A7C15;
    size_t hash = 0;
    for (const int32_t value : key)
        hash ^= std::hash<int32_t>()(value) + golden + (hash << 6) + (hash >> 2);
    return hash;
}

SlurDashCache::Dashes SlurDashCache::Find(const PointList& curve, int thickness, int dash,
                                          int gap) {
    const PagePoint start = curve.front();
    PointList fromStart;
    Key key{thickness, dash, gap};
    for (const PagePoint& point : curve) {
        // A curve from (100, 50) to (140, 50) and one from (300, 80) to (340, 80) both become (0,
        // 0) to (40, 0), so they share an entry.
        fromStart.push_back({point.x - start.x, point.y - start.y});
        key.insert(key.end(), {fromStart.back().x, fromStart.back().y});
    }
    const auto known = entries_.find(key);
    if (known != entries_.end()) {
        order_.splice(order_.begin(), order_, known->second.place);
        return known->second.dashes;
    }
    const auto dashes = std::make_shared<const std::vector<SlurDash>>(
        MakeSlurDashes(fromStart, thickness, dash, gap));
    // Room is made before the new entry goes in, so it cannot be dropped itself, even if it alone
    // exceeds the limit.
    MakeRoom(dashes->size());
    const auto added = entries_.emplace(std::move(key), Entry{dashes, {}}).first;
    order_.push_front(&added->first);
    added->second.place = order_.begin();
    size_ += dashes->size();
    return dashes;
}

// The oldest go, whatever the size of the new one.
void SlurDashCache::MakeRoom(size_t dashes) {
    while (size_ + dashes > most_ && !order_.empty()) {
        const auto oldest = entries_.find(*order_.back());
        size_ -= oldest->second.dashes->size();
        order_.pop_back();
        entries_.erase(oldest);
    }
}
