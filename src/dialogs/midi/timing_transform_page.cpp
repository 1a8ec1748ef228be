/*
 * Changes starts and durations of recorded notes through LivePlaybackEditor. A table gives each
 * choice its button, number field, upper limit, last number and edit, and BuildControls,
 * EnableControls and Apply all walk it. The numbers live outside the page, so a page opened later
 * in the same run shows those last applied. Apply relies on the velocity page having been applied
 * before it.
 */
#include "dialogs/midi/timing_transform_page.h"

#include "core/resources/resource_number.h"
#include "dialogs/midi/velocity_transform_page.h"
#include "gui/controls/int_edit_control.h"
#include "score/edits/live_playback_editor.h"
#include "texts/live_playback.h"

namespace {

constexpr int kLeaves = 1001;
constexpr int kKeepsDurations = 1017; // when starts are scaled
constexpr int kScalesStarts = 1012;

constexpr int kMostPercent = 10000;
constexpr int kLongest = INT16_MAX;

bool keepsDurations = true; // while the program runs, as the numbers below

struct Change {
    int button;
    int field;
    int highest;
    int value;
    // A plain function pointer, so the functions below can capture nothing and read keepsDurations
    // from the file instead.
    void (*apply)(LivePlaybackEditor& editor, int value);
};
// fields_ follows this order. The first two rows differ only in sign, which lets both fields start
// at 0: 50 in the second moves starts by -50.
Change changes[] = {
    {1023, 1019, kLongest, 0, [](auto& editor, int value) { editor.MoveStarts(value); }},
    {1025, 1021, kLongest, 0, [](auto& editor, int value) { editor.MoveStarts(-value); }},
    {kScalesStarts, 1027, kMostPercent, 100,
     [](auto& editor, int value) { editor.ScaleStarts(value, keepsDurations); }},
    {1026, 1003, kMostPercent, 100, [](auto& editor, int value) { editor.ScaleDurations(value); }},
    {1005, 1007, kMostPercent, 100,
     [](auto& editor, int value) { editor.SetDurationsToWritten(value); }},
    {1009, 1029, kLongest, 256, [](auto& editor, int value) { editor.SetDurations(value); }},
};

} // namespace

TimingTransformPage::TimingTransformPage(GuiPropertySheet* sheet, LivePlaybackEditor& editor,
                                         const VelocityTransformPage& velocities)
    : PropertySheetPage(ResId(1032_dialog), sheet, ResId(Texts::TimingPage)), editor_(editor),
      velocities_(velocities) {}

TimingTransformPage::~TimingTransformPage() = default;

void TimingTransformPage::BuildControls() {
    for (const Change& change : changes) {
        fields_.push_back(
            std::make_unique<IntEditControl>(this, nullptr, change.field, 0, change.highest));
        fields_.back()->SetValue(change.value);
    }
    // The numbers are remembered but not the choice, so nothing changes until the user picks a
    // button.
    CheckButton(kLeaves, true);
    CheckButton(kKeepsDurations, keepsDurations);
    EnableControls();
}

void TimingTransformPage::EnableControls() {
    for (const Change& change : changes)
        EnableControl(change.field, IsButtonChecked(change.button));
    EnableControl(kKeepsDurations, IsButtonChecked(kScalesStarts));
}

bool TimingTransformPage::OnCommand(int id, int code, HWND control) {
    EnableControls();
    return PropertySheetPage::OnCommand(id, code, control);
}

bool TimingTransformPage::Apply() {
    // Keeps the two pages together: if the velocities were refused, the timing must not change
    // either.
    if (velocities_.IsRefused()) return false;
    // Set before the loop, because the edit that scales starts reads it.
    keepsDurations = IsButtonChecked(kKeepsDurations);
    for (size_t i = 0; Change & change : changes) {
        // Each number is remembered, even one whose button is not checked and whose edit is not
        // run.
        change.value = fields_[i++]->GetValue();
        if (IsButtonChecked(change.button)) change.apply(editor_, change.value);
    }
    return true;
}
