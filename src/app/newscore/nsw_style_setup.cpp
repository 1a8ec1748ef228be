/*
 * Puts a house style and a main text font on the score the wizard is making. A chosen style is
 * imported straight into that score, after the paper has been reloaded if another style was on it,
 * and a chosen font is set by an edit of its own. applied_ holds the name last chosen, so choosing
 * it again changes nothing. New paper just raises a flag, and the next Activate puts both lists
 * back to none.
 */
#include "app/newscore/nsw_style_setup.h"

#include "core/logging/exceptions.h"
#include "dialogs/controls/component_lists.h"
#include "document/manuscript_paper.h"
#include "document/score.h"
#include "document/score_file.h"
#include "document/score_house_style.h"
#include "gui/controls/font_name_combo_box.h"
#include "score/edit_context.h"
#include "score/edits/score_fonts.h"
#include "score/music.h"
#include "texts/application.h"
#include "texts/files.h"
#include "texts/house_styles.h"
#include "texts/importing.h"

namespace {

enum Control { kStyles = 1011, kFonts = 1012 };

} // namespace

NSWStyleSetup::NSWStyleSetup(NewScoreWizard& wizard)
    : NewScoreWizardPage(wizard, ResId(1041_dialog), ResId(Texts::ChooseHouseStylePage)),
      applied_(ResId(Texts::None).GetString()) {}

NSWStyleSetup::~NSWStyleSetup() = default;

void NSWStyleSetup::BuildControls() {
    styles_.Rescan();
    list_ = std::make_unique<TemplatesListBox>(this, this, kStyles, String(), styles_);
    list_->InsertString(ResId(Texts::None), 0);
    list_->SetSelection(0);
    fonts_ = std::make_unique<FontNameComboBox>(this, this, kFonts);
    ShowOwnFont();
}

// On top of the fonts stands what the paper has.
void NSWStyleSetup::ShowOwnFont() {
    const String own = ResId(Texts::None);
    // The entry for the paper's own font is deleted once another font is chosen, so it is put back
    // here if it is missing, and not added twice if it is still there.
    if (fonts_->GetItemText(0) != own) fonts_->InsertString(own, 0);
    fonts_->SetSelection(0);
}

void NSWStyleSetup::Activate() {
    // The exchange clears the flag, so the lists are reset once for new paper, and later visits to
    // the page keep the choice.
    if (!std::exchange(isPaperNew_, false)) return;
    applied_ = ResId(Texts::None);
    list_->SetSelection(0);
    ShowOwnFont();
}

void NSWStyleSetup::ImportStyle(const String& name) {
    Score& score = GetWizard().GetScore();
    try {
        ScoreInFile stream(styles_.GetFile(name));
        if (stream.IsTreeNodeMode()) ShowMessage(ResId(Texts::OldHouseStyleIsUpdated));
        ImportHouseStyle(stream, score, GetStyleOfNewScore(), EditContext());
    } catch (const Exception&) {
        ShowMessage(ResId(Texts::CannotFind).GetString() + name);
    }
    GetWizard().RestorePage();
    const EditContext edit;
    ShrinkStaves(GetWizard().GetMusic(), edit); // styles have the size of few staves
    GetWizard().ScoreChanged(edit);
}

void NSWStyleSetup::OnListSelectionChanged(GuiListBox*) {
    const String none = ResId(Texts::None);
    // With no row selected there is nothing to import, and the list goes back to the style last
    // applied.
    if (list_->GetSelection() < 0) {
        list_->SelectString(applied_);
        return;
    }
    const String chosen = list_->GetSelectedText();
    if (chosen == applied_) return;
    // Styles do not pile up: going from style A to B reloads the paper and then imports B, and
    // going from A to none just reloads it.
    if (applied_ != none) GetWizard().ReloadPaper();
    if (chosen != none) ImportStyle(chosen);
    applied_ = chosen;
    ShowOwnFont();
}

void NSWStyleSetup::OnComboSelectionChanged(GuiComboBox*) {
    const String own = ResId(Texts::None);
    const String font = fonts_->GetText();
    if (font == own) return;
    if (fonts_->GetItemText(0) == own) { // there is no way back to it
        fonts_->DeleteString(0);
        fonts_->SelectString(font);
    }
    const EditContext edit;
    SetMainTextFont(GetWizard().GetMusic(), font, edit);
    GetWizard().ScoreChanged(edit);
}
