/*
 * Runs the property sheet for the look of the chosen parts and writes the outcome to the score.
 * ReadLooks fills two equal vectors: the pages are given one to edit, and Apply compares it with
 * the other to write just the parts that differ. Apply runs when the sheet is accepted and is
 * skipped when it is cancelled. A house style import does not wait for that: it writes to the
 * score at once, after which both vectors are read again.
 */
#include "dialogs/parts/virtual_part_appearance_dialog.h"

#include "components/house_style_importer.h"
#include "dialogs/layout/auto_layout_dialog.h"
#include "dialogs/parts/virtual_part_app_doc_setup_dialog.h"
#include "dialogs/parts/virtual_part_app_house_style_dialog.h"
#include "dialogs/parts/virtual_part_app_layout_dialog.h"
#include "dialogs/styles/import_house_style_dialog.h"
#include "dialogs/styles/text_styles_dialog.h"
#include "document/score.h"
#include "document/score_file.h"
#include "gui/dialogs/progress_dialog.h"
#include "gui/dialogs/tabbed_property_sheet.h"
#include "gui/message_box.h"
#include "platform/dialogs.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/undo/edit_history.h"
#include "texts/application.h"
#include "texts/house_styles.h"
#include "texts/parts.h"

#include <algorithm>

VirtualPartAppearanceDialog::VirtualPartAppearanceDialog(GuiWindow* parent, Score& score,
                                                         std::vector<int32_t> parts,
                                                         ScoreViewOwner* owner)
    : parent_(parent), score_(score), parts_(std::move(parts)), owner_(owner) {
    ReadLooks();
}

void VirtualPartAppearanceDialog::ReadLooks() {
    // Emptied and refilled in place, since the pages hold on to the looks by reference and have to
    // see the new ones. Index i means parts_[i] here and in before_.
    looks_.clear();
    for (const int32_t part : parts_)
        looks_.push_back(PartAppearance::ReadFromScore(score_, part));
    before_ = looks_;
}

bool VirtualPartAppearanceDialog::ImportHouseStyle(GuiWindow& page) {
    HouseStyleImport choice;
    choice.engravingRules = choice.spacing = true;
    ImportHouseStyleDialog dialog(&page, choice, true);
    if (!dialog.DoModal()) return false;
    const bool isImported = ImportIntoParts(page, dialog.GetChosenName(), choice);
    if (isImported) ReadLooks();
    return isImported;
}

// False when no part has it. Parts that have it keep it when the user stops.
bool VirtualPartAppearanceDialog::ImportIntoParts(GuiWindow& page, const String& name,
                                                  const HouseStyleImport& choice) {
    const auto show = [&](const String& text) { ShowMessageBox(page.GetHandle(), text, MB_OK); };
    bool isImported = false;
    const ScopedEdit edit(score_.GetMusic(), ResId(Texts::ImportHouseStyle).GetString());
    ProgressDialog progress(&page, ResId(Texts::ImportHouseStyle).GetString(),
                            ProgressDialog::Cancelling::AtOnce);
    // Positions are indices, so three parts give the range 0 to 2. Run turns away an empty list
    // before a page can lead here.
    progress.SetRange(0, static_cast<int>(parts_.size()) - 1);
    try {
        for (size_t i = 0; i < parts_.size(); ++i) {
            if (!progress.SetPosition(static_cast<int>(i))) break;
            ScoreInFile stream(HouseStyleImporter::Find(name));
            // Told with the first part only; otherwise the same message would come up again for
            // each part.
            if (stream.IsTreeNodeMode() && i == 0) show(ResId(Texts::OldHouseStyleIsUpdated));
            HouseStyleImporter(score_, parts_[i]).Import(stream, choice);
            isImported = true;
        }
    } catch (const std::exception&) {
        // The try block is around the loop, so an exception ends the import for the remaining
        // parts too. If the third of five parts fails, two are done and the result is still true,
        // which makes the caller read the looks again.
        show(ResId(Texts::CannotFind).GetString() + u' ' + name);
    }
    return isImported;
}

void VirtualPartAppearanceDialog::AutoLayout(GuiWindow& page) {
    AutoLayoutDialog(&page, score_.GetScoreOptions(), score_.GetMusic(), parts_).DoModal();
}

void VirtualPartAppearanceDialog::EditTextStyles(GuiWindow& page) {
    TextStylesDialog(&page, score_.GetMusic(), owner_).DoModal();
}

bool VirtualPartAppearanceDialog::Run() {
    if (parts_.empty()) return false;
    // Static, so that the sheet opens next time on the page that was left last, whatever the
    // score.
    static int lastPage = 0;
    PropertySheetPageList pages;
    // The list of pages is still empty here. Each page needs the sheet for its constructor, so the
    // list can be filled only afterwards, but before DoModal.
    TabbedPropertySheet sheet(parent_, ResId(Texts::LookOfParts).GetString(), pages, lastPage);
    VirtualPartAppDocSetupDialog setup(&sheet, looks_, score_);
    VirtualPartAppLayoutDialog layout(&sheet, looks_, *this);
    VirtualPartAppHouseStyleDialog houseStyle(&sheet, looks_, score_.GetMusic(), *this);
    pages = {&setup, &layout, &houseStyle};
    const bool isAccepted = sheet.DoModal();
    lastPage = std::max(sheet.GetCurrentPageIndex(), 0);
    if (isAccepted) Apply();
    return isAccepted;
}

bool VirtualPartAppearanceDialog::HasAllParts() const {
    const int count = score_.GetMusic().GetParts().GetPartIds().Count(); // with the full score
    // Only numbers are compared, so parts_ must hold no part twice and not the full score. With 5
    // ids in the score, 4 chosen parts are all of them.
    return static_cast<int>(parts_.size()) == count - 1;
}

// What all parts have in common, new ones get too.
void VirtualPartAppearanceDialog::Apply() const {
    const ScopedEdit edit(score_.GetMusic(), ResId(Texts::ChangeLookOfParts).GetString());
    for (size_t i = 0; i < parts_.size(); ++i)
        if (!looks_[i].Equals(before_[i]))
            looks_[i].ApplyToScore(score_, EditContext(PartSelection(parts_[i]), edit),
                                   &before_[i]);
    // With only some of the parts chosen, what they share says nothing about the rest, so the
    // default for new parts is left alone.
    if (!HasAllParts()) return;
    PartAppearance common;
    common.MergeCommon(looks_);
    score_.SetDefaultPartAppearance(common, edit);
}
