#pragma once

#include "core/non_copyable.h"
#include "score/painting/slur_painting.h"

#include <list>
#include <memory>
#include <unordered_map>

// The dashes of slurs that were drawn lately: cutting them takes much longer than drawing them.
class SlurDashCache : NonCopyable {
public:
    explicit SlurDashCache(size_t mostDashes) : most_(mostDashes) {}

    using Dashes = std::shared_ptr<const std::vector<SlurDash>>;

    static SlurDashCache& Get(); // of the program

    // As from the curve's first point, so that a slur that moves keeps them.
    Dashes Find(const PointList& curve, int thickness, int dash, int gap);

private:
    using Key = std::vector<int32_t>; // the points, and how they are dashed
    struct Hash {
        size_t operator()(const Key& key) const;
    };
    struct Entry {
        Dashes dashes;
        std::list<const Key*>::iterator place;
    };
    void MakeRoom(size_t dashes);

    const size_t most_;
    std::unordered_map<Key, Entry, Hash> entries_;
    std::list<const Key*> order_; // the last one used in front
    size_t size_ = 0;             // in dashes
};
