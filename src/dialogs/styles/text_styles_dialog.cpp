/*
 * Lists the text styles of a score and makes, edits or deletes them. Each row has the id of its
 * style at the same index in ids_, and the style is looked up by that id whenever it is needed.
 * The buttons change the score at once, each in its own edit, after which the list is filled anew
 * and the buttons are updated. Closing therefore has nothing to store and only remembers the
 * selected style.
 */
#include "dialogs/styles/text_styles_dialog.h"

#include "commands/command.h"
#include "commands/vellomar_command_set.h"
#include "core/resources/resource_number.h"
#include "dialogs/styles/text_style_dialog.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_edits.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/undo/edit_history.h"
#include "texts/text_styles.h"
#include "view/score_view_owner.h"

#include <algorithm>

namespace {

enum Control { kList = 1701, kNew, kEdit, kDelete };

// For the next time.
StyleId& RememberedStyle() {
    // Shared by both forms of the dialog while the program runs. The id may be of a style that the
    // next list does not show: BuildControls then takes the first row.
    static StyleId id;
    return id;
}

// In the full score or in one of its parts.
bool IsNamedByRule(const StyleId& id, const Music& music) {
    const MusicOptions& rules = music.GetEngravingRules();
    return std::ranges::any_of(music.GetParts().GetPartIds(), [&](int32_t part) {
        return id == rules.GetTimeSignatureTextStyle(PartSelection(part)) ||
               id == rules.GetBarNumberTextStyleId(PartSelection(part));
    });
}

// "Title" gives "Title (2)", or the next number that is free.
String FreeName(const StyleTable<TextStyle>& styles, const String& name) {
    // Has no upper limit: it ends at the first number whose name no style has. With "Title (2)"
    // taken, "Title (3)" is tried next.
    for (int number = 2;; ++number) {
        const String candidate = StyleTable<TextStyle>::NumberName(name, number);
        if (!styles.FindByName(candidate)) return candidate;
    }
}

} // namespace

TextStylesDialog::TextStylesDialog(GuiWindow* parent, Music& music, ScoreViewOwner* owner)
    : StylesDialog(ResId(1220_dialog), parent, {kNew, kEdit, kDelete}), music_(music),
      owner_(owner), commands_(owner ? owner->GetCommandSet() : nullptr) {}

TextStylesDialog::TextStylesDialog(GuiWindow* parent, Music& music,
                                   const VellomarCommandSet* commands, const String& caption)
    : StylesDialog(ResId(1220_dialog), parent, {kNew, kEdit, kDelete}), music_(music),
      commands_(commands), isForSigns_(true), caption_(caption) {}

TextStylesDialog::~TextStylesDialog() = default;

void TextStylesDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kList);
    if (isForSigns_) ShowControl(kDelete, false);
    if (caption_.IsNotEmpty()) SetText(caption_);
    Fill(RememberedStyle());
    // The remembered style may be deleted, of another score or left out by the filter for signs.
    // In an empty list there is still no style after this, and UpdateButtons disables all three
    // buttons.
    if (!GetSelectedStyle()) list_->SetSelection(0);
    UpdateButtons();
}

// --- The list ---

String TextStylesDialog::GetLabel(const TextStyle& style) const {
    KeyCode key;
    const int command = commands_ ? commands_->FindCommandByStyleId(style.GetId()) : 0;
    // A style without a command, or a command without a key, is listed by its name alone.
    if (command <= 0 || !commands_->GetShortcutMap().FindKey(command, key)) return style.GetName();
    return style.GetName() + u" (" + key.ToString() + u")";
}

void TextStylesDialog::Fill(const StyleId& selected) {
    list_->SetRedraw(false);
    list_->Clear();
    ids_.clear();
    for (const auto& style : music_.GetHouseStyle().TextStyles()) {
        if (isForSigns_ && !style->HasFlag(TextStyle::MusicFont)) continue;
        const int row = list_->AddString(GetLabel(*style)); // the list may be sorted
        // The id goes in where the list put the label. If a new label lands at row 1, the ids from
        // 1 on move down as their rows did; appending it would make later rows point to wrong
        // styles.
        ids_.insert(ids_.begin() + row, style->GetId());
    }
    // An id that is not listed leaves the choice of a row to the caller.
    const auto row = std::find(ids_.begin(), ids_.end(), selected);
    if (row != ids_.end()) list_->SetSelection(static_cast<int>(row - ids_.begin()));
    list_->SetRedraw(true);
    list_->Invalidate();
}

TextStyle* TextStylesDialog::GetSelectedStyle() const {
    const int row = list_->GetSelection();
    return row < 0 ? nullptr
                   : music_.GetHouseStyle().TextStyles().Find(ids_[static_cast<size_t>(row)]);
}

void TextStylesDialog::UpdateButtons() {
    const TextStyle* const style = GetSelectedStyle();
    // A new style needs a selected one too, as its model.
    EnableControl(kNew, style);
    EnableControl(kEdit, style);
    EnableControl(kDelete, style && !style->IsCompulsory());
}

// --- The buttons ---

void TextStylesDialog::Accept() {
    // Cancel comes here as well: the changes are already in the score, and undoing them is left to
    // its history.
    if (const TextStyle* const style = GetSelectedStyle()) RememberedStyle() = style->GetId();
    EndModal(false);
}

void TextStylesDialog::MakeNew() {
    const TextStyle* const model = GetSelectedStyle();
    if (!model || !AskYesNo(String(ResId(Texts::NewTextStyleLike), model->GetName()))) return;
    StyleTable<TextStyle>& styles = music_.GetHouseStyle().TextStyles();
    // The dialog writes into this copy, so cancelling leaves both the model and the table as they
    // were.
    TextStyle values(*model);
    values.SetName(FreeName(styles, model->GetName()));
    if (!TextStyleDialog(this, values, music_).Run()) return;
    // Declared outside the block, so that the edit is closed before the list is filled. It keeps
    // its default value when no style was added.
    StyleId id;
    {
        const ScopedEdit edit(music_, ResId(Texts::NewTextStyle).GetString());
        const TextStyle* const added =
            AddStyle(styles, std::make_unique<TextStyle>(values), NewStyleId::Derive, edit);
        if (added) id = added->GetId();
    }
    Fill(id);
    UpdateButtons();
}

void TextStylesDialog::EditSelected() {
    TextStyle* const style = GetSelectedStyle();
    if (!style || !EditTextStyle(this, *style, music_)) return;
    // The name may have changed, and with it the label and its place in a sorted list.
    Fill(style->GetId());
    UpdateButtons();
}

void TextStylesDialog::DeleteSelected() {
    TextStyle* const style = GetSelectedStyle();
    if (!style || style->IsCompulsory()) return;
    // Engraving rules refer to styles by id, which is checked apart from the style's own mark of
    // being in use. Either one prevents the deletion.
    if (style->IsInUse() || IsNamedByRule(style->GetId(), music_)) {
        if (owner_) owner_->ShowToolMessage(ResId(Texts::TextStyleIsInUse));
        return;
    }
    if (!AskYesNo(String(ResId(Texts::DeleteThisTextStyle), style->GetName()))) return;
    {
        const ScopedEdit edit(music_, ResId(Texts::DeleteTextStyle).GetString());
        DeleteStyle(music_.GetHouseStyle().TextStyles(), *style, edit);
    }
    // The deleted style can no longer be selected, so a fixed one takes its place.
    Fill(StyleIds::TextStaffSymbolCommon);
    UpdateButtons();
}
