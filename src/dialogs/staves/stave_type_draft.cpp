/*
 * Changes the number of lines and the tuning of the draft without losing strings. Before the lines
 * change, the present tuning is stored in pitches_ and steps_, which never get shorter; afterwards
 * the stored strings are laid over the new tuning.
 */
#include "dialogs/staves/stave_type_draft.h"

#include <algorithm>

namespace {

// The strings that are there take their places among those that have been.
void Remember(const StaveType::Tuning& strings, StaveType::Tuning& all) {
    // Never shrinks: with 6 strings stored and 4 present, the first 4 are overwritten and the last
    // 2 stay for later.
    all.resize(std::max(all.size(), strings.size()));
    std::ranges::copy(strings, all.begin());
}

} // namespace

void StaveTypeDraft::SetLines(int lines) {
    if (type_.IsTab()) lines = std::max(lines, 1); // notes stand on strings
    if (lines == type_.StaveLines) return;
    if (const StaveType::Tuning* const tuning = type_.GetTuning()) {
        Remember(*tuning, pitches_);
        Remember(type_.GetDiatonicTuning(), steps_);
    }
    type_.SetStaveLines(lines);
    if (type_.GetTuning()) SetStrings();
}

void StaveTypeDraft::SetStrings() {
    StaveType::Tuning pitches = *type_.GetTuning();
    StaveType::Tuning steps = type_.GetDiatonicTuning();
    // Counts for the steps too, so both tunings need the same length. Strings beyond it keep what
    // SetStaveLines gave them.
    const auto known = static_cast<std::ptrdiff_t>(std::min(pitches.size(), pitches_.size()));
    std::copy(pitches_.begin(), pitches_.begin() + known, pitches.begin());
    std::copy(steps_.begin(), steps_.begin() + known, steps.begin());
    type_.SetTuning(pitches, steps);
}

void StaveTypeDraft::SetString(int string, int pitch, int step) {
    StaveType::Tuning pitches = *type_.GetTuning();
    StaveType::Tuning steps = type_.GetDiatonicTuning();
    pitches[static_cast<size_t>(string)] = static_cast<uint8_t>(pitch);
    steps[static_cast<size_t>(string)] = static_cast<uint8_t>(step);
    type_.SetTuning(pitches, steps);
}
