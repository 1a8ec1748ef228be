/*
 * Fills a list with the keys from 126 down to 0 and turns the selected row back into a pitch or a
 * diatonic step. Row and key add up to 126 in either spelling, and the conversions rest on that.
 */
#include "dialogs/sounds/pitch_combo.h"

#include <algorithm>

namespace {

constexpr int kHighestKey = 126;
constexpr int kOctave = 12;
constexpr int kSteps = 7;

struct Spelling {
    const WChar* name;
    int step;
};
constexpr Spelling kSharps[kOctave] = {{u"C", 0},  {u"C#", 0}, {u"D", 1},  {u"D#", 1},
                                       {u"E", 2},  {u"F", 3},  {u"F#", 3}, {u"G", 4},
                                       {u"G#", 4}, {u"A", 5},  {u"A#", 5}, {u"B", 6}};
constexpr Spelling kFlats[kOctave] = {{u"C", 0},  {u"Db", 1}, {u"D", 1},  {u"Eb", 2},
                                      {u"E", 2},  {u"F", 3},  {u"Gb", 4}, {u"G", 4},
                                      {u"Ab", 5}, {u"A", 5},  {u"Bb", 6}, {u"B", 6}};

const Spelling& SpellingOf(int key, bool usesFlats) {
    const Spelling* const spellings = usesFlats ? kFlats : kSharps;
    return spellings[key % kOctave];
}

} // namespace

PitchCombo::PitchCombo(EventWindow* dialog, int id, ComboBoxCallback* callback, bool usesFlats)
    : GuiComboBox(dialog, callback, id), usesFlats_(usesFlats) {
    Fill();
}

// Clearing the list loses the selection, so it is put back by row; the spelling changes the names
// but not their order.
void PitchCombo::Fill() {
    const int selected = GetSelection();
    Clear();
    for (int key = kHighestKey; key >= 0; --key)
        AddString(SpellingOf(key, usesFlats_).name + String(key / kOctave - 1));
    SetSelection(selected);
}

void PitchCombo::SetUseFlats(bool usesFlats) {
    usesFlats_ = usesFlats;
    Fill();
}

int PitchCombo::GetKey() const {
    // No selection counts as row 0, the highest key.
    return kHighestKey - std::max(GetSelection(), 0);
}

int PitchCombo::GetPitch() const {
    return GetKey() * 2;
}

void PitchCombo::SetPitch(int pitch) {
    // Halving drops an odd quarter tone, and key 127 becomes 126. Pitch 121 gives key 60, which is
    // row 66.
    SetSelection(kHighestKey - std::min(pitch >> 1 & 127, kHighestKey));
}

int PitchCombo::GetDiatonicStep() const {
    // Key 61 is step 35 as C#4, but 36 as Db4.
    return GetKey() / kOctave * kSteps + SpellingOf(GetKey(), usesFlats_).step;
}
