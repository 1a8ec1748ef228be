/*
 * Owns effects in a vector sorted by SortKey, so that a walk from begin to end meets them in
 * performing order. Insert finds the place, Add builds an effect and hands it to Insert, and
 * copying a set clones each effect.
 */
#pragma once

#include "playback/effects/play_effect.h"

#include <algorithm>
#include <vector>

// Effects in their order; those with equal keys as they came.
class PlaySet {
public:
    PlaySet() = default;
    PlaySet(PlaySet&&) noexcept = default;
    PlaySet& operator=(PlaySet&&) noexcept = default;
    PlaySet(const PlaySet& other) {
        for (const auto& effect : other.effects_)
            effects_.push_back(effect->Clone());
    }
    PlaySet& operator=(const PlaySet& other) { return *this = PlaySet(other); }

    void Insert(std::unique_ptr<PlayEffect> effect) {
        // The search lands behind equal keys: a 32 added to 31, 32, 33 goes between 32 and 33.
        const auto place =
            std::upper_bound(effects_.begin(), effects_.end(), effect->SortKey(),
                             [](int key, const auto& other) { return key < other->SortKey(); });
        effects_.insert(place, std::move(effect));
    }
    template <typename Effect, typename... Arguments>
    Effect& Add(Arguments&&... arguments) {
        auto effect = std::make_unique<Effect>(std::forward<Arguments>(arguments)...);
        Effect& added = *effect;
        Insert(std::move(effect));
        // The reference holds until the effect is removed, as later insertions move only the
        // pointers.
        return added;
    }
    template <typename Condition>
    void RemoveIf(Condition condition) {
        std::erase_if(effects_, condition);
    }
    void Clear() { effects_.clear(); }

    bool IsEmpty() const { return effects_.empty(); }
    size_t Count() const { return effects_.size(); }
    auto begin() { return effects_.begin(); }
    auto end() { return effects_.end(); }
    auto begin() const { return effects_.begin(); }
    auto end() const { return effects_.end(); }

private:
    std::vector<std::unique_ptr<PlayEffect>> effects_;
};
