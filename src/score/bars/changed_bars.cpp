/*
 * Keeps the lists of bars sorted and without duplicates, which the binary search in
 * HasChangedSigns relies on.
 */
#include "score/bars/changed_bars.h"

namespace {

void AddOnce(std::vector<int>& bars, int bar) {
    const auto place = std::lower_bound(bars.begin(), bars.end(), bar);
    if (place == bars.end() || *place != bar) bars.insert(place, bar);
}

} // namespace

void ChangedBars::AddRespacedBar(int bar) {
    if (followUp_) AddOnce(respaced_, bar);
}

void ChangedBars::AddChangedSigns(int bar) {
    AddRespacedBar(bar);
    if (followUp_) AddOnce(changedSigns_, bar);
}

void ChangedBars::Reset() {
    // Must come before redraw_ is cleared, or FirstChangedInEdit would forget the bars changed so
    // far.
    firstBefore_ = static_cast<int16_t>(FirstChangedInEdit());
    redraw_ = {};
    recoloured_ = {};
    changes_ = 0;
    respaced_.clear();
    changedSigns_.clear();
}
