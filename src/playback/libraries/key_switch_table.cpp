/*
 * Finds the action that stands for the techniques in force. Select first drops those that have no
 * row of the wanted kind, and FindExactly then looks for a row with just the rest. Find stops
 * there, while Choose goes on with fewer techniques. The answers point into the table's rows, so
 * they hold as long as the table is neither changed nor destroyed.
 */
#include "playback/libraries/key_switch_table.h"

#include <algorithm>

namespace {

bool Has(const Techniques& techniques, Technique technique) {
    return std::find(techniques.begin(), techniques.end(), technique) != techniques.end();
}

} // namespace

bool KeySwitchTable::Lists(Technique technique) const {
    return std::any_of(rows_.begin(), rows_.end(),
                       [&](const Row& row) { return Has(row.techniques, technique); });
}

// Keeps the order of the techniques, on which Choose depends to drop the oldest first.
Techniques KeySwitchTable::Select(const Techniques& techniques, KeySwitchAction::Kind kind) const {
    Techniques selected;
    for (const Technique technique : techniques)
        if (std::any_of(rows_.begin(), rows_.end(), [&](const Row& row) {
                return row.action.kind == kind && Has(row.techniques, technique);
            }))
            selected.push_back(technique);
    return selected;
}

const KeySwitchAction* KeySwitchTable::FindExactly(const Techniques& techniques,
                                                   KeySwitchAction::Kind kind) const {
    const auto row = std::find_if(rows_.begin(), rows_.end(), [&](const Row& each) {
        // Order does not matter but number does: Roll and Mute match a row for Mute and Roll, not
        // one for Mute alone.
        return each.action.kind == kind &&
               std::is_permutation(each.techniques.begin(), each.techniques.end(),
                                   techniques.begin(), techniques.end());
    });
    return row == rows_.end() ? nullptr : &row->action;
}

const KeySwitchAction* KeySwitchTable::Find(const Techniques& techniques,
                                            KeySwitchAction::Kind kind) const {
    return FindExactly(Select(techniques, kind), kind);
}

const KeySwitchAction* KeySwitchTable::Choose(const Techniques& techniques,
                                              KeySwitchAction::Kind kind) const {
    Techniques left = Select(techniques, kind);
    // With Mute, then Pizzicato, and no row for the two together, Mute is erased and the row for
    // Pizzicato is found.
    for (; !left.empty(); left.erase(left.begin()))
        if (const KeySwitchAction* const action = FindExactly(left, kind)) return action;
    return FindExactly({Technique::Ordinary}, kind);
}
