/*
 * Keeps one state for each box, in the order of boxes_, so ShowCheckBoxes must run before a click
 * is handled or anything is stored.
 */
#include "dialogs/parts/part_look_page.h"

#include <algorithm>

void PartLookPage::ShowCheckBoxes() {
    states_.clear();
    for (const LookCheckBox& box : boxes_) {
        const std::optional<bool> isOn = GetCommon(box.value);
        states_.push_back({isOn});
        CheckButton(box.id, isOn.value_or(false), !isOn);
    }
}

// Once clicked, it is on or off.
bool PartLookPage::ClickCheckBox(int id) {
    const auto box = std::ranges::find(boxes_, id, &LookCheckBox::id);
    if (box == boxes_.end()) return false;
    State& state = states_[static_cast<size_t>(box - boxes_.begin())];
    // A box on which the parts differ counts as on here, so its first click turns it off for all
    // of them.
    state = {!state.isOn.value_or(true), true};
    CheckButton(id, *state.isOn);
    return true;
}

void PartLookPage::StoreCheckBoxes() {
    for (size_t i = 0; i < boxes_.size(); ++i)
        if (states_[i].isClicked && IsEnabled(boxes_[i].id))
            Store(boxes_[i].value, *states_[i].isOn);
}
