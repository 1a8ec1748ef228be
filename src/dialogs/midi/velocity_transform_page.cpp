/*
 * Checks, remembers and carries out changes to the velocities of recorded notes. Apply tests the
 * fields before it touches anything: either all numbers are in range and Transform runs, or
 * nothing changes and isRefused_ tells the timing page to hold back too. The numbers applied last
 * are kept outside the page for the next opening in the same run. The velocities found at
 * construction are shown to the user and later passed on when fitting.
 */
#include "dialogs/midi/velocity_transform_page.h"

#include "core/resources/resource_number.h"
#include "gui/controls/int_edit_control.h"
#include "platform/dialogs.h"
#include "texts/live_playback.h"

#include <algorithm>
#include <iterator>

namespace {

enum Control {
    kFirstOfSelection = 1002,
    kFirstGiven = 1004,
    kFirst = 1006,
    kLastOfSelection = 1008,
    kInterpolates = 1010,
    kLastGiven = 1011,
    kLast = 1013,
    kFits = 1014,
    kLeaves = 1015,
    kLowest = 1016,
    kHighest = 1018,
    kAdds = 1022,
    kSubtracts = 1023,
    kAdded = 1024,
    kSubtracted = 1025,
    kSets = 1028,
    kVelocity = 1030,
    kHighestFound = 1033,
    kLowestFound = 1034,
};

// The highest velocity that a MIDI message can carry.
constexpr int kLoudest = 127;

// While the program runs, fields keep what they had.
struct Field {
    int control;
    int value;
};
// fields_ is built in this order, and GetNumber uses an index from here to look there.
Field fields[] = {{kFirst, 0}, {kLast, kLoudest}, {kLowest, 0},   {kHighest, kLoudest},
                  {kAdded, 0}, {kSubtracted, 0},  {kVelocity, 63}};
bool takesFirst = true; // from the selection
bool takesLast = true;

// What makes sense only while another one is checked.
constexpr struct {
    int control;
    int button;
} kDependents[] = {{kLowest, kFits},
                   {kHighest, kFits},
                   {kAdded, kAdds},
                   {kSubtracted, kSubtracts},
                   {kVelocity, kSets}};

} // namespace

VelocityTransformPage::VelocityTransformPage(GuiPropertySheet* sheet, LivePlaybackEditor& editor)
    : PropertySheetPage(ResId(1031_dialog), sheet, ResId(Texts::VelocitiesPage)), editor_(editor),
      found_(editor.FindVelocities()) {}

VelocityTransformPage::~VelocityTransformPage() = default;

void VelocityTransformPage::BuildControls() {
    for (const Field& field : fields) {
        fields_.push_back(
            std::make_unique<IntEditControl>(this, nullptr, field.control, 0, kLoudest));
        fields_.back()->SetValue(field.value);
    }
    CheckButton(takesFirst ? kFirstOfSelection : kFirstGiven, true);
    CheckButton(takesLast ? kLastOfSelection : kLastGiven, true);
    // What to do is not remembered, only the numbers, so each opening starts with no change
    // chosen.
    CheckButton(kLeaves, true);
    // Without any velocity in use there is no lowest or highest to show, and the text stays empty.
    SetControlText(kLowestFound, found_.areUsed
                                     ? String(ResId(Texts::FoundVelocity), String(found_.lowest))
                                     : String());
    SetControlText(kHighestFound, found_.areUsed
                                      ? String(ResId(Texts::FoundVelocity), String(found_.highest))
                                      : String());
    EnableControls();
}

void VelocityTransformPage::EnableControls() {
    const bool interpolates = IsButtonChecked(kInterpolates);
    for (const int control : {kFirstOfSelection, kFirstGiven, kLastOfSelection, kLastGiven})
        EnableControl(control, interpolates);
    // An end of the slope needs a number only when it is not taken from the selection, so both
    // buttons must be checked.
    EnableControl(kFirst, interpolates && IsButtonChecked(kFirstGiven));
    EnableControl(kLast, interpolates && IsButtonChecked(kLastGiven));
    for (const auto& dependent : kDependents)
        EnableControl(dependent.control, IsButtonChecked(dependent.button));
}

bool VelocityTransformPage::OnCommand(int id, int code, HWND control) {
    EnableControls();
    return PropertySheetPage::OnCommand(id, code, control);
}

int VelocityTransformPage::GetNumber(int control) const {
    // The control must be in the table: an unknown one would give an index past the end of
    // fields_.
    const Field* const field = std::ranges::find(fields, control, &Field::control);
    return fields_[static_cast<size_t>(field - fields)]->GetText().ToInt();
}

bool VelocityTransformPage::Apply() {
    // Every field is tested, even one that is disabled: 200 in any of them refuses the whole page.
    isRefused_ = !std::ranges::all_of(fields, [&](const Field& field) {
        return GetNumber(field.control) >= 0 && GetNumber(field.control) <= kLoudest;
    });
    if (isRefused_) {
        ShowMessage(ResId(Texts::VelocityOutOfRange));
        return false;
    }
    for (Field& field : fields)
        field.value = GetNumber(field.control);
    // Both must be set before Transform, which reads them instead of the buttons.
    takesFirst = IsButtonChecked(kFirstOfSelection);
    takesLast = IsButtonChecked(kLastOfSelection);
    Transform();
    return true;
}

void VelocityTransformPage::Transform() {
    // An empty optional stands for an end that comes from the selection, a number for one that was
    // given.
    if (IsButtonChecked(kInterpolates))
        editor_.Interpolate(takesFirst ? std::nullopt : std::optional(GetNumber(kFirst)),
                            takesLast ? std::nullopt : std::optional(GetNumber(kLast)));
    if (IsButtonChecked(kFits))
        editor_.FitVelocities(GetNumber(kLowest), GetNumber(kHighest), found_);
    if (IsButtonChecked(kAdds)) editor_.AddToVelocities(GetNumber(kAdded));
    // The field holds the amount without a sign, so 5 is added as -5.
    if (IsButtonChecked(kSubtracts)) editor_.AddToVelocities(-GetNumber(kSubtracted));
    if (IsButtonChecked(kSets)) editor_.SetVelocities(GetNumber(kVelocity));
}
