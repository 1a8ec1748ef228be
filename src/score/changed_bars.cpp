/*
 * Gathers what an edit touched into lists that hold each entry once, so that the work after the
 * edit is done once for each. When no follow-up is wanted, the adding methods here do nothing.
 */
#include "score/changed_bars.h"

#include <tuple>

namespace {

auto Order(const TouchedNoteRest& touched) {
    // The pointer comes last, to tell apart note-rests at the same position of a stave.
    return std::tuple(touched.staveNumber, touched.bar, touched.position, touched.noteRest);
}

void AddOnce(std::vector<int>& bars, int bar) {
    const auto place = std::lower_bound(bars.begin(), bars.end(), bar);
    if (place == bars.end() || *place != bar) bars.insert(place, bar);
}

} // namespace

void ChangedBars::AddTouchedNoteRest(const TouchedNoteRest& touched) {
    // A named range already stands for its note-rests.
    if (!followUp_ || editedRange_) return;
    auto place = std::lower_bound(
        touched_.begin(), touched_.end(), touched,
        [](const TouchedNoteRest& a, const TouchedNoteRest& b) { return Order(a) < Order(b); });
    if (place != touched_.end() && Order(*place) == Order(touched)) return;
    touched_.insert(place, touched);
}

void ChangedBars::AddRespacedBar(int bar) {
    if (followUp_) AddOnce(respaced_, bar);
}

void ChangedBars::AddChangedSigns(int bar) {
    AddRespacedBar(bar);
    // Has to stay sorted, as HasChangedSigns searches it by halves.
    if (followUp_) AddOnce(changedSigns_, bar);
}

void ChangedBars::AddSign(const StaveBase& stave, int bar) {
    if (!followUp_) return;
    signs_.Add(bar, bar);
    if (std::ranges::find(signStaves_, &stave) == signStaves_.end()) signStaves_.push_back(&stave);
}

// The edited range, the change flags and the wish for a follow-up stay.
void ChangedBars::Reset(bool clearTouched) {
    redraw_ = {};
    relayout_ = {};
    signs_ = {};
    signStaves_.clear();
    changes_ = 0;
    respaced_.clear();
    changedSigns_.clear();
    if (clearTouched) touched_.clear();
}
