/*
 * Carries groups of staves over a reordering in two steps. The constructor compares each group
 * with the coming order, notes what it is to keep and collects the players that fall off; once the
 * caller has placed those players, Restore rebuilds the groups from the notes. The notes share
 * ownership of their groups, so one that has left the list meanwhile can return. The list itself
 * is held by reference and must outlive the object.
 */
#pragma once

#include "score/instruments/instrument.h"
#include "score/instruments/stave_group.h"
#include "score/staves/stave.h"
#include "score/undo/shared_list.h"

#include <algorithm>
#include <memory>
#include <set>
#include <type_traits>
#include <vector>

// What becomes of the groups of a list when the staves get another order: those whose staves still
// stand side by side keep them all. Others keep the most that do; the rest is loose.
template <typename Group>
class KeptGroups {
public:
    using Staves = StaveGroup::Staves;

    // Players are added to loose, which is not emptied first, so one set can serve several lists.
    KeptGroups(SharedList<Group>& groups, const Staves& order, std::set<Instrument*>& loose)
        : groups_(groups) {
        for (const auto& group : groups) {
            const std::vector<Staves> runs = FindRuns(*group, order);
            if (runs.empty()) continue;
            // Of runs of equal length the first wins: if a group of four is split into two pairs,
            // the players of the second pair become loose.
            const auto longest = std::ranges::max_element(runs, {}, &Staves::size);
            // Only an unbroken group is noted for Restore; a split one is not rebuilt there.
            if (runs.size() == 1) kept_.push_back({group, *longest});
            for (auto run = runs.begin(); run != runs.end(); ++run)
                for (const Stave* const stave : *run)
                    if (run != longest && stave->GetInstrument())
                        loose.insert(stave->GetInstrument());
        }
    }

    // After the loose players have left their groups and joined others. Each stave has its barlines
    // from one group alone.
    void Restore(const EditContext& edit) const {
        for (const auto& [group, staves] : kept_) {
            if (group->GetStaves() == staves && groups_.IndexOf(*group) >= 0) continue;
            if (group->TypeId() == TypeCode::Barline) LeaveOthers(*group, staves, edit);
            // The loop needs a copy, as RemoveStave changes the list of the group while it runs.
            const Staves before = group->GetStaves();
            for (Stave* const stave : before)
                group->RemoveStave(*stave, edit);
            // The group is empty now, so each index is also the place of the stave in the new
            // order.
            for (size_t i = 0; i < staves.size(); ++i)
                group->InsertStaveAtIndex(*staves[i], static_cast<int>(i), edit);
            if (groups_.IndexOf(*group) < 0 && !HasSame(*group)) groups_.Append(group, edit);
        }
    }

private:
    // A run starts at each stave of the group that does not follow another one of it. With staves
    // 1, 2 and 4 in the group and the order 1, 2, 3, 4, the runs are {1, 2} and {4}.
    static std::vector<Staves> FindRuns(const Group& group, const Staves& order) {
        std::vector<Staves> runs;
        bool isBeside = false;
        for (Stave* const stave : order) {
            const bool isIn = group.Contains(*stave);
            if (isIn && !isBeside) runs.emplace_back();
            if (isIn) runs.back().push_back(stave);
            isBeside = isIn;
        }
        return runs;
    }
    void LeaveOthers(const Group& group, const Staves& staves, const EditContext& edit) const {
        // Going backwards keeps the remaining indices valid when an emptied group is removed.
        for (int i = groups_.Count() - 1; i >= 0; --i) {
            if (&groups_[i] == &group) continue;
            for (Stave* const stave : staves)
                if (groups_[i].Contains(*stave)) groups_[i].RemoveStave(*stave, edit);
            if (groups_[i].IsEmpty()) groups_.RemoveAt(i, edit);
        }
    }
    bool HasSame(const Group& group) const {
        // Brackets must also agree in type, so a brace and a bracket around the same staves can
        // both stay. The order of the staves counts too.
        const auto isSame = [&](const auto& other) {
            if constexpr (std::is_same_v<Group, Bracket>)
                if (other->GetBracketType() != group.GetBracketType()) return false;
            return other->GetStaves() == group.GetStaves();
        };
        return std::ranges::any_of(groups_, isSame);
    }

    struct Kept {
        std::shared_ptr<Group> group;
        Staves staves; // in their new order
    };
    SharedList<Group>& groups_;
    std::vector<Kept> kept_;
};
