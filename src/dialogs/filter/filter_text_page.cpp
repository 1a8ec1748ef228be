/*
 * Shows the text styles that can be chosen, sorted by name, beside a field for words, and moves
 * both between the controls and the shared FilterSettings. A row number of the list is also the
 * index into ids_, so both are filled in one loop and must keep the same order. An empty style
 * list in the settings is shown with every row selected.
 */
#include "dialogs/filter/filter_text_page.h"

#include "core/resources/resource_number.h"
#include "gui/controls/gui_list_box.h"
#include "platform/controls.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"

#include <algorithm>

namespace {

enum Control { kWords = 1014, kStyles = 1120, kSelectAll = 3339, kSelectNone = 3340 };

} // namespace

FilterTextPage::FilterTextPage(GuiPropertySheet* sheet, Music& music, FilterSettings& settings)
    : FilterPage(ResId(3337_dialog), sheet, music, settings) {}

FilterTextPage::~FilterTextPage() = default;

void FilterTextPage::BuildControls() {
    std::vector<std::pair<String, StyleId>> rows;
    for (const auto& style : GetMusic().GetHouseStyle().TextStyles()) {
        if (CanChooseTextStyle(style->GetId())) rows.emplace_back(style->GetName(), style->GetId());
    }
    // Lower-case copies are compared, so "lyrics" goes before "Title" whatever the capitals.
    std::ranges::sort(
        rows, [](const auto& a, const auto& b) { return a.first.ToLower() < b.first.ToLower(); });
    styles_ = std::make_unique<GuiListBox>(this, nullptr, kStyles);
    for (const auto& [name, id] : rows) {
        styles_->AddString(name);
        ids_.push_back(id);
    }
    SetControlText(kWords, GetSettings().text);
    Select(GetSettings().textStyles);
}

void FilterTextPage::Select(const std::vector<StyleId>& styles) {
    // The list shows the row that was set last.
    for (int row = static_cast<int>(ids_.size()) - 1; row >= 0; --row)
        styles_->SetItemSelected(row, styles.empty() ||
                                          std::ranges::find(styles, ids_[row]) != styles.end());
}

// What is typed, and a list without styles, also holds when the dialog is cancelled.
bool FilterTextPage::OnCommand(int id, int code, HWND) {
    if (id == kWords && code == EN_CHANGE) GetSettings().text = GetControlText(kWords);
    if (id == kSelectAll) Select({});
    if (id == kSelectNone) {
        GetSettings().textStyles.clear();
        for (int row = 0; row < static_cast<int>(ids_.size()); ++row)
            styles_->SetItemSelected(row, false);
    }
    return false;
}

void FilterTextPage::Reset() {
    // Emptying the field raises EN_CHANGE, and OnCommand answers by storing the empty text.
    // Putting the copy back keeps the old words in the settings until Apply.
    const String kept = GetSettings().text; // the field stores its own
    SetControlText(kWords, String());
    GetSettings().text = kept;
    Select({});
}

bool FilterTextPage::Apply() {
    FilterSettings& settings = GetSettings();
    settings.text = GetControlText(kWords);
    settings.textStyles.clear();
    const TVArray<int> rows = styles_->GetSelectedItems();
    // Rows 0 and 2 store ids_[0] and ids_[2], so the ids come out in the order of the rows.
    for (int i = 0; i < rows.Count(); ++i)
        settings.textStyles.push_back(ids_[static_cast<size_t>(rows[i])]);
    return true;
}
