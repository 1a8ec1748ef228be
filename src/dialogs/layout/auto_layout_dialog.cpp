/*
 * Shows the automatic layout options of one or several parts and writes back those that the user
 * may have changed. Tables tie each control to a getter and a setter, so that boxes, pairs of
 * buttons and numbers are each handled by one loop. BuildControls fills the controls and notes
 * what they began with; each click goes through OnCommand, which updates what is enabled. OK runs
 * Validate and then Apply, which compares the fields with those notes and skips disabled controls,
 * so the enabled state also decides what is stored.
 */
#include "dialogs/layout/auto_layout_dialog.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "gui/controls/masked_edit_control.h"
#include "platform/dialogs.h"
#include "score/bars/changed_bars.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/options/score_options.h"
#include "score/undo/edit_history.h"
#include "texts/gui.h"
#include "texts/layout.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

namespace {

enum Control {
    kTacetText = 103,
    kWarningText = 105,
    kPageBreaks = 1001,
    kSystemBreaks = 1005,
    kWarnings = 1011,
    kAtBarRests = 1012,
    kMultirests = 1016,
    kTacet = 1017,
    kSplits = 1018,
    kEveryNBars = 1022,
    kAtEvents = 1023,
    kAtMultirests = 1028,
    kInGroups = 1030,
    kAtNumbers = 1031,
};

// A layout option as a number, whatever its type.
struct Option {
    double (*get)(const ScoreOptions& options, int32_t part);
    void (*set)(ScoreOptions& options, double value, const EditContext& edit);
};
// Makes both functions from the part of the name that getter and setter share. The lambdas capture
// nothing, so they turn into the plain function pointers of Option. The setter casts the number
// back to the type that the getter returns: for a bool, 1.0 becomes true.
#define OPTION(key)                                                                                \
    {                                                                                              \
        [](const ScoreOptions& options, int32_t part) {                                            \
            return static_cast<double>(options.Get##key(part));                                    \
        },                                                                                         \
            [](ScoreOptions& options, double value, const EditContext& edit) {                     \
                using Value = std::remove_cvref_t<decltype(options.Get##key(kFullScore))>;         \
                options.Set##key(static_cast<Value>(value), edit);                                 \
            }                                                                                      \
    }

struct Box {
    int id;
    Option option;
};
const Box kBoxes[] = {
    {kPageBreaks, OPTION(UseAutoPageBreaks)},
    {1002, OPTION(AutoPageBreaksAtFinalBarlines)},
    {kAtBarRests, OPTION(AutoPageBreaksAtBarRests)},
    {1014, OPTION(PreferLongerRestBeforeAutoPageBreak)},
    {kWarnings, OPTION(PrintBadAutoPageBreaks)},
    {kMultirests, OPTION(ShowMultiRests)},
    {kTacet, OPTION(UseTacetMultiRests)},
    {kSplits, OPTION(AutoSplitMultiRests)},
    {kSystemBreaks, OPTION(UseAutoSystemBreaks)},
    {1024, OPTION(AutoSystemBreaksAtRehearsalMarks)},
    {1025, OPTION(AutoSystemBreaksAtTempoText)},
    {1026, OPTION(AutoSystemBreaksAtDoubleBarlines)},
    {1027, OPTION(AutoSystemBreaksAtKeyChanges)},
    {kAtMultirests, OPTION(AutoSystemBreaksAtMultiRests)},
};

// Two buttons, the first of which stands for one value and the second for all others.
struct Pair {
    int first;
    int second;
    int firstValue;
    int secondValue;
    Option option;
};
const Pair kPairs[] = {
    {1006, 1007, 1, 0, OPTION(AutoPageBreaksEveryPage)},
    {1009, 1010, 1, 0, OPTION(BadAutoPageBreaksUseSymbol)},
    {kInGroups, kAtNumbers, 0, 1, OPTION(MultiRestSplittingRule)},
    {kEveryNBars, kAtEvents, 0, 1, OPTION(AutoSystemBreakRule)},
};

// Numbers in the order in which they are checked. Percentages are stored as parts of 1.
struct Number {
    int id;
    bool isPercentage;
    // Both limits are allowed themselves. They are in the unit that is typed, so a percentage runs
    // from 0 to 100 here and not from 0 to 1.
    int least;
    int most;
    int message;
    Option option;
};
const Number kNumbers[] = {
    {108, true, 0, 100, 12403_text, OPTION(AutoPageBreaksMinPageFull)},
    {101, false, 1, 32766, 12400_text, OPTION(AutoPageBreaksMinBarRests)},
    {106, false, 1, 32765, 12398_text, OPTION(MultiRestSplittingGroupSize)},
    {107, false, 1, 32765, 12399_text, OPTION(MultiRestSplittingMultiple)},
    {110, false, 1, 32765, 12397_text, OPTION(RegularAutoSystemBreakGroupSize)},
    {112, false, 0, 32765, 12401_text, OPTION(MinAutoSystemBreakMultiRestSize)},
    {114, true, 0, 100, 12402_text, OPTION(MinFullSystemForAutoSystemBreaks)},
};

// Whether all parts have the first one's value.
template <typename Get>
bool Agree(const std::vector<int32_t>& parts, Get get) {
    // The exact values are compared, not what would be shown: 0.551 and 0.554 differ, although
    // both would read 55.
    return std::all_of(parts.begin(), parts.end(),
                       [&](int32_t part) { return get(part) == get(parts.front()); });
}

} // namespace

// The options and the music are held by reference and must outlive the dialog. The list of parts
// must not be empty, since its first entry supplies the values to show.
AutoLayoutDialog::AutoLayoutDialog(GuiWindow* parent, ScoreOptions& options, Music& music,
                                   std::vector<int32_t> parts)
    : GuiDialog(ResId(2000_dialog), parent), options_(options), music_(music),
      parts_(std::move(parts)) {}

// Defined here because the header only declares MaskedEditControl, and deleting the fields needs
// the whole class.
AutoLayoutDialog::~AutoLayoutDialog() = default;

void AutoLayoutDialog::BuildControls() {
    const int32_t first = parts_.front();
    const auto agree = [&](const Option& option) {
        return Agree(parts_, [&](int32_t part) { return option.get(options_, part); });
    };
    const auto showText = [&](int id, const String& text) {
        SetControlText(id, text);
        shown_[id] = text;
    };
    for (const Box& box : kBoxes) {
        // The last argument makes the box undecided when the parts differ, whatever the first part
        // has.
        CheckButton(box.id, box.option.get(options_, first) != 0, !agree(box.option));
        // An undecided box is noted as on, which is why the first click on it gives off.
        isOn_[box.id] = IsOn(box.id);
    }
    for (const Pair& pair : kPairs) {
        // With neither button checked, Apply finds nothing to write for this pair unless the user
        // picks one.
        if (!agree(pair.option)) continue;
        const bool isFirst = pair.option.get(options_, first) == pair.firstValue;
        CheckButton(isFirst ? pair.first : pair.second, true);
    }
    const EditMask digits(ResId(Texts::Digits).GetString());
    for (const Number& number : kNumbers) {
        // When the parts differ, the field stays empty and gets no entry in shown_, by which
        // NeedsValue later knows it.
        if (agree(number.option)) {
            const double value = number.option.get(options_, first);
            // Rounding keeps a fraction that is stored slightly too low from losing one: 0.29
            // times 100 may come out just under 29 and would be cut to 28.
            showText(number.id, String(static_cast<int>(
                                    std::round(number.isPercentage ? value * 100 : value))));
        }
        fields_.push_back(std::make_unique<MaskedEditControl>(this, nullptr, number.id, digits));
    }
    const auto getWarning = [&](int32_t part) { return options_.GetBadAutoPageBreaksText(part); };
    const auto getTacet = [&](int32_t part) {
        return music_.GetEngravingRules().GetTacetMultiRestText(part);
    };
    if (Agree(parts_, getWarning)) showText(kWarningText, getWarning(first));
    if (Agree(parts_, getTacet)) showText(kTacetText, getTacet(first));
    // Has to come last, because it works from the states that the buttons were given above.
    UpdateEnabling();
}

// Undecided counts as on, so that the controls that depend on such a box can be used for the parts
// that have it on.
bool AutoLayoutDialog::IsOn(int id) const {
    return IsButtonChecked(id) || IsButtonIndeterminate(id);
}

void AutoLayoutDialog::UpdateEnabling() {
    const auto enable = [&](std::initializer_list<int> ids, bool isEnabled) {
        for (const int id : ids)
            EnableControl(id, isEnabled);
    };
    const bool breaksSystems = IsOn(kSystemBreaks);
    // Asks that the other button is not checked, rather than that its own is. When the parts
    // differ neither is checked, and the controls of both choices are then enabled. The tests for
    // 110, 106, 107 and the warning text work the same way.
    const bool breaksAtEvents = breaksSystems && !IsButtonChecked(kEveryNBars);
    enable({kEveryNBars, kAtEvents, 111}, breaksSystems);
    enable({110}, breaksSystems && !IsButtonChecked(kAtEvents));
    enable({1024, 1025, 1026, 1027, kAtMultirests, 113, 1029, 114, 115, 116}, breaksAtEvents);
    enable({112}, breaksAtEvents && IsOn(kAtMultirests));

    const bool breaksPages = IsOn(kPageBreaks);
    const bool warns = breaksPages && IsOn(kWarnings);
    enable({1002, kAtBarRests, kWarnings, 1008, 108, 104}, breaksPages);
    enable({1006, 1007, 101, 1004, 102, 1014}, breaksPages && IsOn(kAtBarRests));
    enable({1009, 1010}, warns);
    enable({kWarningText}, warns && !IsButtonChecked(1009));

    const bool joinsRests = IsOn(kMultirests);
    const bool splitsRests = joinsRests && IsOn(kSplits);
    enable({kTacet, kSplits}, joinsRests);
    enable({kTacetText}, IsOn(kTacet));
    enable({kInGroups, kAtNumbers, 109}, splitsRests);
    enable({106}, splitsRests && !IsButtonChecked(kAtNumbers));
    enable({107}, splitsRests && !IsButtonChecked(kInGroups));
}

// A field that began empty because the parts differ, and still is, has nothing to say.
bool AutoLayoutDialog::NeedsValue(int field) const {
    const auto shown = shown_.find(field);
    // A field that had a text and was emptied still needs a value, so Validate stops at it instead
    // of passing it over.
    const bool hadText = shown != shown_.end() && shown->second.IsNotEmpty();
    return IsEnabled(field) && (hadText || GetControlText(field).IsNotEmpty());
}

bool AutoLayoutDialog::Validate() {
    for (const Number& number : kNumbers) {
        // Disabled fields are not checked, so a bad number under an option that is switched off
        // does not keep the dialog open.
        if (!NeedsValue(number.id)) continue;
        const String text = GetControlText(number.id);
        const int value = text.ToInt();
        // An empty text is turned down by itself, because 0 is within the range of some fields and
        // could not tell it from a typed zero.
        if (text.IsNotEmpty() && value >= number.least && value <= number.most) continue;
        ShowMessage(ResId(number.message).GetString());
        // Only the first bad field is reported, and the focus goes there so that it can be
        // corrected at once.
        GuiWindow(*this, number.id).SetFocus();
        return false;
    }
    return true;
}

void AutoLayoutDialog::Apply() {
    // All that is written below for all parts belongs to this one edit, under one name.
    const ScopedEdit edit(music_, ResId(Texts::AutomaticLayout).GetString());
    const auto forEachPart = [&](auto write) {
        // Each part gets a context of its own, made from the shared edit, so that a setter changes
        // the value of that part alone.
        for (const int32_t part : parts_)
            write(EditContext(PartSelection(part), edit));
    };
    const auto write = [&](const Option& option, double value) {
        forEachPart([&](const EditContext& inPart) { option.set(options_, value, inPart); });
    };
    for (const Box& box : kBoxes)
        if (!IsButtonIndeterminate(box.id) && IsEnabled(box.id))
            write(box.option, IsButtonChecked(box.id));
    for (const Pair& pair : kPairs) {
        // Both buttons are tested, since an undecided pair has neither checked and must write
        // nothing.
        if (IsButtonChecked(pair.first) && IsEnabled(pair.first))
            write(pair.option, pair.firstValue);
        if (IsButtonChecked(pair.second) && IsEnabled(pair.second))
            write(pair.option, pair.secondValue);
    }
    // What is shown may have lost something of the value.
    const auto isTyped = [&](int id) {
        // A stored 0.333 is shown as 33; writing that back untouched would turn it into 0.33. Only
        // a text that differs from the first one is therefore written. For a field that began
        // empty, the lookup in shown_ adds an empty text, and what was typed differs from it.
        return NeedsValue(id) && !(GetControlText(id) == shown_[id]);
    };
    for (const Number& number : kNumbers) {
        if (!isTyped(number.id)) continue;
        const int value = GetControlText(number.id).ToInt();
        write(number.option,
              number.isPercentage ? double{static_cast<float>(value) * 0.01f} : double(value));
    }
    // Validate does not look at the two texts. One that was there and has been cleared counts as
    // typed and is stored empty.
    if (isTyped(kWarningText)) {
        forEachPart([&](const EditContext& inPart) {
            options_.SetBadAutoPageBreaksText(GetControlText(kWarningText), inPart);
        });
    }
    if (isTyped(kTacetText)) {
        forEachPart([&](const EditContext& inPart) {
            music_.GetEngravingRules().SetTacetMultiRestText(GetControlText(kTacetText), inPart);
        });
    }
    edit.Changes().SetOptionsChanged(true);
}

// A click on an undecided box switches it off.
bool AutoLayoutDialog::OnCommand(int id, int, HWND) {
    if (id == IDCANCEL) {
        EndModal(false);
        return false;
    }
    if (id == IDOK) {
        // After a failed check nothing has been written and the dialog stays open.
        if (!Validate()) return false;
        Apply();
        EndModal(true);
        return false;
    }
    if (const auto box = isOn_.find(id); box != isOn_.end()) {
        // The new state comes from the noted one and not from the button, which could be
        // undecided. From the first click on, the box is plainly on or off, and Apply writes it.
        box->second = !box->second;
        CheckButton(id, box->second);
    }
    UpdateEnabling();
    return false;
}
