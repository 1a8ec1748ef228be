#include "dialogs/parts/part_look_page.h"

#include <algorithm>

void PartLookPage::ShowCheckBoxes() {
    states_.clear();
    for (const LookCheckBox& box : boxes_) {
        states_.push_back(GetCommon(box.value));
        CheckButton(box.id, states_.back().value_or(false), !states_.back());
    }
}

// Once clicked, it is on or off.
bool PartLookPage::ClickCheckBox(int id) {
    const auto box = std::ranges::find(boxes_, id, &LookCheckBox::id);
    if (box == boxes_.end()) return false;
    std::optional<bool>& state = states_[static_cast<size_t>(box - boxes_.begin())];
    state = !state.value_or(true);
    CheckButton(id, *state);
    return true;
}

void PartLookPage::StoreCheckBoxes() {
    for (size_t i = 0; i < boxes_.size(); ++i)
        if (states_[i] && IsEnabled(boxes_[i].id)) Store(boxes_[i].value, *states_[i]);
}
