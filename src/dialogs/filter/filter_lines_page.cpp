/*
 * Lets the user choose one line style, from the list for staves or the one for systems, or any
 * line at all. The two lists act as one choice: selecting in one clears the other, and a click on
 * kAnyLine clears both. Apply then takes the style from whichever list has one.
 */
#include "dialogs/filter/filter_lines_page.h"

#include "core/resources/resource_number.h"
#include "dialogs/styles/line_style_list_control.h"
#include "score/housestyle/line_style.h"

namespace {

enum Control {
    kStaffLines = 1082,
    kSystemLines = 1083,
    kAnyLine = 1114,
    kStaffLabel = 1115,
    kSystemLabel = 1116,
};
constexpr int kRowHeight = 30; // pixels

} // namespace

FilterLinesPage::FilterLinesPage(GuiPropertySheet* sheet, Music& music, FilterSettings& settings)
    : FilterPage(ResId(3338_dialog), sheet, music, settings) {}

FilterLinesPage::~FilterLinesPage() = default;

void FilterLinesPage::OnMeasureItem(int, int& width, int& height) {
    width = 10;
    height = kRowHeight;
}

void FilterLinesPage::BuildControls() {
    const auto makeList = [&](int id, bool isForStaves) {
        return std::make_unique<LineStyleListControl>(this, this, id, GetMusic(), isForStaves,
                                                      LineStyleListControl::Shown::All, nullptr);
    };
    staffLines_ = makeList(kStaffLines, true);
    systemLines_ = makeList(kSystemLines, false);
    const FilterSettings& settings = GetSettings();
    CheckButton(kAnyLine, settings.isAnyLine);
    // Both lists must exist by now, as the selection callback of one reaches for the other. The
    // stored id may be of either kind, so both are asked for it.
    if (!settings.isAnyLine && !settings.lineStyles.empty()) {
        staffLines_->SelectStyleId(settings.lineStyles[0]);
        systemLines_->SelectStyleId(settings.lineStyles[0]);
    }
    EnableControls();
}

void FilterLinesPage::EnableControls() {
    const bool areChosen = !IsButtonChecked(kAnyLine);
    for (const int id : {kStaffLines, kSystemLines, kStaffLabel, kSystemLabel})
        EnableControl(id, areChosen);
}

// One line is looked for: the other list loses its own.
void FilterLinesPage::OnListViewSelectionChanged(ListViewControl* list) {
    // A list that has just been cleared has index -1. Its callback must not go on to clear the
    // other list, where the user made the new choice.
    if (list->GetSelectedIndex() < 0) return;
    if (list == staffLines_.get())
        systemLines_->SelectItem(-1);
    else
        staffLines_->SelectItem(-1);
}

bool FilterLinesPage::OnCommand(int id, int, HWND) {
    if (id != kAnyLine) return false;
    staffLines_->SelectItem(-1);
    systemLines_->SelectItem(-1);
    EnableControls();
    return false;
}

void FilterLinesPage::Reset() {
    CheckButton(kAnyLine, true);
    // Runs the box's own handler to clear both lists and grey them.
    OnCommand(kAnyLine, 0, nullptr);
}

bool FilterLinesPage::Apply() {
    FilterSettings& settings = GetSettings();
    const LineStyle* style = staffLines_->GetSelectedStyle();
    if (!style) style = systemLines_->GetSelectedStyle();
    if (style) settings.lineStyles = {style->GetId()};
    // Without a style any line is taken, even if the box is off. The old lineStyles then stay, but
    // BuildControls ignores them.
    settings.isAnyLine = IsButtonChecked(kAnyLine) || !style;
    return true;
}
