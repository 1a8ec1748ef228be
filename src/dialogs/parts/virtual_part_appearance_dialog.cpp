#include "dialogs/parts/virtual_part_appearance_dialog.h"

#include "core/resource_number.h"
#include "dialogs/parts/virtual_part_app_doc_setup_dialog.h"
#include "dialogs/parts/virtual_part_app_house_style_dialog.h"
#include "dialogs/parts/virtual_part_app_layout_dialog.h"
#include "document/score.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/undo/edit_history.h"

#include <algorithm>

VirtualPartAppearanceDialog::VirtualPartAppearanceDialog(GuiWindow* parent, Score& score,
                                                         std::vector<int32_t> parts)
    : parent_(parent), score_(score), parts_(std::move(parts)) {
    for (const int32_t part : parts_)
        before_.push_back(PartAppearance::ReadFromScore(score, part));
    looks_ = before_;
}

bool VirtualPartAppearanceDialog::Run() {
    if (parts_.empty()) return false;
    static int lastPage = 0;
    PropertySheetPageList pages;
    TabbedPropertySheet sheet(parent_, ResId(12385_text).GetString(), pages, lastPage);
    VirtualPartAppDocSetupDialog setup(&sheet, looks_, score_);
    VirtualPartAppLayoutDialog layout(&sheet, looks_);
    VirtualPartAppHouseStyleDialog houseStyle(&sheet, looks_, score_.GetMusic());
    pages = {&setup, &layout, &houseStyle};
    const bool isAccepted = sheet.DoModal();
    lastPage = std::max(sheet.GetCurrentPageIndex(), 0);
    if (isAccepted) Apply();
    return isAccepted;
}

bool VirtualPartAppearanceDialog::HasAllParts() const {
    const int count = score_.GetMusic().GetParts().GetPartIds().Count(); // with the full score
    return static_cast<int>(parts_.size()) == count - 1;
}

// What all parts have in common, new ones get too.
void VirtualPartAppearanceDialog::Apply() const {
    const auto areEqual = [](const PartAppearance& a, const PartAppearance& b) {
        return a.Equals(b);
    };
    if (std::ranges::equal(looks_, before_, areEqual)) return;
    const ScopedEdit edit(score_.GetMusic(), ResId(5140_text).GetString());
    for (size_t i = 0; i < parts_.size(); ++i)
        looks_[i].ApplyToScore(score_, EditContext(PartSelection(parts_[i]), edit), &before_[i]);
    if (!HasAllParts()) return;
    PartAppearance common;
    common.MergeCommon(looks_);
    score_.SetDefaultPartAppearance(common, edit);
}
