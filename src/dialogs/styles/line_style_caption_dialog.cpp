/*
 * Edits the caption of a line style on copies made in the constructor. BuildControls shows the
 * copies, Accept checks the fields and reads them back, and ApplyTo writes the result to a style.
 * The style given to the constructor is not changed by the dialog itself, so Cancel needs no
 * undoing.
 */
#include "dialogs/styles/line_style_caption_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/space_edit.h"
#include "document/import/score_texts.h"
#include "gui/controls/gui_combo_box.h"
#include "platform/dialogs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/music.h"
#include "texts/signs.h"

namespace {

enum Control { kText = 101, kTextStyle = 102, kY = 103, kX = 104, kLaterSystems = 1000 };

} // namespace

LineStyleCaptionDialog::LineStyleCaptionDialog(GuiWindow* parent, Music& music,
                                               const LineStyle& style)
    : GuiDialog(ResId(700_dialog), parent), music_(music), caption_(style.GetCaption()),
      dx_(style.CaptionDx), dy_(style.CaptionDy), isOnLaterSystems_(style.CaptionOn2ndSystem) {
    // A caption in use is shown as it is. One that is switched off starts with no offsets and is
    // set to appear on later systems; its text stays, and the first text style is filled in if it
    // has none.
    if (style.CaptionEnabled) return;
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    if (!caption_.GetTextStyle() && !styles.IsEmpty()) caption_.SetTextStyle(&styles.At(0));
    dx_ = dy_ = 0;
    isOnLaterSystems_ = true;
}

LineStyleCaptionDialog::~LineStyleCaptionDialog() = default;

void LineStyleCaptionDialog::ApplyTo(LineStyle& style) const {
    style.SetCaption(caption_);
    style.CaptionDx = dx_;
    style.CaptionDy = dy_;
    style.CaptionOn2ndSystem = isOnLaterSystems_;
}

void LineStyleCaptionDialog::BuildControls() {
    SetControlText(kText, caption_.GetPlainText(PartSelection()));
    FillStyles();
    xField_ = std::make_unique<SpaceEdit>(this, nullptr, kX, dx_);
    yField_ = std::make_unique<SpaceEdit>(this, nullptr, kY, dy_);
    CheckButton(kLaterSystems, isOnLaterSystems_);
}

// Names may be equal: the entries hold the styles themselves.
void LineStyleCaptionDialog::FillStyles() {
    styles_ = std::make_unique<GuiComboBox>(this, nullptr, kTextStyle);
    for (const auto& style : music_.GetHouseStyle().TextStyles()) {
        const int row = styles_->AddString(style->GetName());
        // The list borrows these pointers, so the house style must keep its text styles while the
        // dialog is open.
        styles_->SetItemData(row, reinterpret_cast<intptr_t>(style.get()));
    }
    styles_->SelectItemData(reinterpret_cast<intptr_t>(caption_.GetTextStyle()));
}

TextStyle* LineStyleCaptionDialog::GetChosenStyle() const {
    const int row = styles_->GetSelection();
    // Null means that no row is selected, which Accept permits for an empty text alone.
    return row < 0 ? nullptr : reinterpret_cast<TextStyle*>(styles_->GetItemData(row));
}

void LineStyleCaptionDialog::Accept() {
    const String text = GetControlText(kText);
    TextStyle* const style = GetChosenStyle();
    // Checked before anything is stored, so a refused OK leaves the copies untouched and the
    // dialog open.
    if (text.IsNotEmpty() && !style)
        return ShowMessage(ResId(Texts::CaptionNeedsTextStyle).GetString());
    // A text that was not touched keeps its fonts and signs.
    if (text != caption_.GetPlainText(PartSelection())) caption_.SetText(EscapeCodes(text));
    caption_.SetTextStyle(style);
    dx_ = xField_->GetValue();
    dy_ = yField_->GetValue();
    isOnLaterSystems_ = IsButtonChecked(kLaterSystems);
    EndModal(true);
}
