/*
 * Turns the rows of two lists, an interval and a number of octaves, into two transposing
 * intervals. The same lists serve the transposed and the concert choice: while one is shown, the
 * other waits in other_, and the radio buttons swap them. Accept sorts out which is which, keeps
 * both for the next dialog and adds up the intervals.
 */
#include "dialogs/signatures/transposition_dialog.h"

#include "core/resources/resource_number.h"
#include "platform/dialogs.h"

#include <iterator>
#include <utility>

namespace {

enum Control { kTransposed = 100, kConcert = 101, kInterval = 102, kOctave = 103 };

constexpr int kFirstIntervalText = 1000_text;
constexpr int kFirstOctaveText = 1020_text;

// From C up to the notes that texts name.
constexpr TransposingInterval kIntervals[] = {
    {0, 0},  {0, 2},  {1, 2},  {1, 4},  {1, 6},  {2, 6},  {2, 8},  {2, 10}, {3, 8},  {3, 10},
    {3, 12}, {4, 12}, {4, 14}, {4, 16}, {5, 16}, {5, 18}, {5, 20}, {6, 20}, {6, 22}, {7, 22},
};
// An octave is 7 in diat and 24 in chrom2, so chrom2 counts two for a semitone. Row 2 is no shift,
// the default of Choice.
constexpr TransposingInterval kOctaves[] = {{-14, -48}, {-7, -24}, {0, 0}, {7, 24}, {14, 48}};

// For the next time.
TranspositionDialog::Choice lastTransposed;
TranspositionDialog::Choice lastConcert;

template <size_t Count>
void Fill(GuiComboBox& list, const TransposingInterval (&)[Count], int firstText) {
    for (int i = 0; i < static_cast<int>(Count); ++i)
        list.AddString(ResId(firstText + i).GetString());
}

// Both rows must exist in the tables. Interval row 15, {5, 18}, with octave row 1, {-7, -24},
// gives {-2, -6}: three semitones down.
TransposingInterval IntervalOf(const TranspositionDialog::Choice& choice) {
    const TransposingInterval& interval = kIntervals[choice.interval];
    const TransposingInterval& octave = kOctaves[choice.octave];
    return {static_cast<int16_t>(interval.diat + octave.diat),
            static_cast<int16_t>(interval.chrom2 + octave.chrom2)};
}

} // namespace

TranspositionDialog::TranspositionDialog(GuiWindow* parent)
    : GuiDialog(ResId(1260_dialog), parent), other_(lastConcert) {}

void TranspositionDialog::BuildControls() {
    intervals_ = std::make_unique<GuiComboBox>(this, nullptr, kInterval);
    octaves_ = std::make_unique<GuiComboBox>(this, nullptr, kOctave);
    Fill(*intervals_, kIntervals, kFirstIntervalText);
    Fill(*octaves_, kOctaves, kFirstOctaveText);
    ShowLists(lastTransposed);
    CheckButton(kTransposed, true);
    CentreOnParent();
}

TranspositionDialog::Choice TranspositionDialog::ReadLists() const {
    return {intervals_->GetSelection(), octaves_->GetSelection()};
}

void TranspositionDialog::ShowLists(const Choice& choice) {
    intervals_->SetSelection(choice.interval);
    octaves_->SetSelection(choice.octave);
}

void TranspositionDialog::EditConcert(bool isOn) {
    // A click on the button that is already on mustn't swap the choices.
    if (isOn == editsConcert_) return;
    editsConcert_ = isOn;
    const Choice shown = std::exchange(other_, ReadLists());
    ShowLists(shown);
    // The concert choice starts with interval row 0, and the disabled list keeps it there, so only
    // octaves can be changed.
    EnableControl(kInterval, !isOn);
}

void TranspositionDialog::Accept() {
    lastTransposed = editsConcert_ ? other_ : ReadLists();
    lastConcert = editsConcert_ ? ReadLists() : other_;
    transposed_ = IntervalOf(lastTransposed);
    concert_ = IntervalOf(lastConcert);
    EndModal(true);
}

bool TranspositionDialog::OnCommand(int id, int code, HWND control) {
    if (id == kTransposed || id == kConcert) EditConcert(id == kConcert);
    return GuiDialog::OnCommand(id, code, control);
}
