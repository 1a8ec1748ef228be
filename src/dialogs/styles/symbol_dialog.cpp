/*
 * Edits a copy of a symbol: its name, character, text style, offset and parts. The controls write
 * to symbol_ as the user works and the preview draws from it, while original_ serves to keep a
 * symbol from being put inside itself. One pair of offset fields serves both the symbol and its
 * parts: the row selected in parts_ decides which, and -1 means the symbol as a whole. isFilling_
 * marks the times when the program writes to controls, so that their notices are not taken for the
 * user's.
 */
#include "dialogs/styles/symbol_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/space_edit.h"
#include "dialogs/controls/symbol_control.h"
#include "dialogs/styles/symbol_list_control.h"
#include "dialogs/styles/symbols_dialog.h"
#include "gui/controls/gui_combo_box.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/symbol_parts.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "texts/signs.h"

#include <algorithm>
#include <utility>

namespace {

enum Control {
    kName = 100,
    kY,
    kX,
    kPreview,
    kTextStyle = 110,
    kCode,
    kParts = 113,
    kAddPart,
    kRemovePart,
    kCharacters,
    kUp,
    kDown,
    kRight,
    kLeft,
};

constexpr int kStep = 2; // 1/32 spaces
// SetCharacter stores the code in a uint8_t, which holds no more.
constexpr int kHighestCode = 255;

} // namespace

SymbolDialog::SymbolDialog(GuiWindow* parent, Music& music, const Symbol& symbol,
                           MusicPainter& painter, const VellomarCommandSet* commands)
    : GuiDialog(ResId(1150_dialog), parent), music_(music), original_(symbol), symbol_(symbol),
      painter_(painter), commands_(commands) {}

SymbolDialog::~SymbolDialog() = default;

void SymbolDialog::OnMeasureItem(int, int& width, int& height) {
    width = SymbolListControl::kUsualCellWidth;
    height = SymbolListControl::kUsualRowHeight;
}

void SymbolDialog::BuildControls() {
    code_ = std::make_unique<EditControl>(this, this, kCode);
    x_ = std::make_unique<SpaceEdit>(this, this, kX, symbol_.GetDx());
    y_ = std::make_unique<SpaceEdit>(this, this, kY, symbol_.GetDy());
    name_ = std::make_unique<EditControl>(this, this, kName, EditControl::TextInput::Yes);
    name_->SetText(symbol_.GetName());
    preview_ = std::make_unique<SymbolControl>(this, kPreview, painter_, symbol_,
                                               SymbolControl::Stave::Shown);
    code_->SetText(String(static_cast<int>(symbol_.GetCharacter())));
    characters_ = std::make_unique<SymbolListControl>(this, this, kCharacters, painter_,
                                                      SymbolListControl::Content::Characters);
    characters_->SetCharacterStyle(symbol_.GetTextStyle(), symbol_.GetCharacter());
    FillStyles();
    parts_ = std::make_unique<GuiListBox>(this, this, kParts);
    FillParts(-1);
    // Cleared last, when every control exists: the handlers use parts_, characters_ and preview_
    // without testing for null.
    isFilling_ = false;
}

// Names may be equal: the entries hold the styles themselves.
void SymbolDialog::FillStyles() {
    styles_ = std::make_unique<GuiComboBox>(this, this, kTextStyle);
    for (const auto& style : music_.GetHouseStyle().TextStyles()) {
        // The character of a symbol is drawn from a music font, so other text styles are not
        // offered.
        if (!style->HasFlag(TextStyle::MusicFont)) continue;
        const int row = styles_->AddString(style->GetName());
        styles_->SetItemData(row, reinterpret_cast<intptr_t>(style.get()));
    }
    styles_->SelectItemData(reinterpret_cast<intptr_t>(symbol_.GetTextStyle()));
}

void SymbolDialog::FillParts(int selected) {
    parts_->Clear();
    // A part without a symbol still gets a row, with no text, because the row is used as the index
    // into SubSymbols().
    for (const SubSymbol& part : symbol_.SubSymbols())
        parts_->AddString(part.symbol ? part.symbol->GetName() : String());
    parts_->SetSelection(selected);
    EnableControl(kRemovePart, selected >= 0);
    ShowOffsets();
}

// --- Offsets ---

void SymbolDialog::ShowOffsets() {
    // The earlier value is put back at the end instead of false, so that a call from within
    // another filling does not end that one too soon.
    const bool wasFilling = std::exchange(isFilling_, true);
    const int part = parts_ ? parts_->GetSelection() : -1;
    if (part >= 0) {
        const SubSymbol& shown = symbol_.SubSymbols()[static_cast<size_t>(part)];
        x_->SetValue(shown.Dx);
        y_->SetValue(shown.Dy);
    } else {
        x_->SetValue(symbol_.GetDx());
        y_->SetValue(symbol_.GetDy());
    }
    isFilling_ = wasFilling;
}

// For the symbol as a whole both fields are stored. For a part only the axis of the changed field
// is, and since the part is changed through a reference, the symbol then has to be given its own
// offset again.
void SymbolDialog::ApplyOffsets(int controlId) {
    const int part = parts_->GetSelection();
    if (part < 0) {
        symbol_.SetOffset(x_->GetValue(), y_->GetValue());
    } else {
        SubSymbol& moved = symbol_.SubSymbols()[static_cast<size_t>(part)];
        if (controlId == kX)
            moved.Dx = x_->GetValue();
        else
            moved.Dy = y_->GetValue();
        symbol_.SetOffset(symbol_.GetDx(), symbol_.GetDy()); // it is measured again
    }
    preview_->Invalidate();
}

void SymbolDialog::StepOffset(SpaceEdit& field, int step) {
    // The sum is an int, so the limits hold: 32767 + 2 stays 32767 instead of wrapping round to a
    // negative offset.
    const int value = std::clamp<int>(field.GetValue() + step, INT16_MIN, INT16_MAX);
    const bool wasFilling = std::exchange(isFilling_, true);
    field.SetValue(static_cast<int16_t>(value));
    isFilling_ = wasFilling;
    // Called here because EditChanged passes over the value that was set under the flag.
    ApplyOffsets(field.GetControlId());
}

void SymbolDialog::EditChanged(EditControl* edit) {
    // The name and the code report here too, but they are taken only when they lose the focus, so
    // that a half-typed code does not change the symbol.
    if (isFilling_ || (edit != x_.get() && edit != y_.get())) return;
    ApplyOffsets(edit->GetControlId());
}

// --- The character ---

void SymbolDialog::EditLostFocus(EditControl* edit) {
    if (isFilling_) return;
    if (edit == name_.get()) symbol_.SetName(name_->GetText());
    if (edit != code_.get() || code_->GetText().IsEmpty()) return;
    // A code of 300 becomes 255. An empty field was passed over above and leaves the character as
    // it was.
    const int code = std::clamp(code_->GetText().ToInt(), 0, kHighestCode);
    if (code == symbol_.GetCharacter()) return;
    characters_->Select(code);
    SetCharacter(code);
}

// Both the code field and the list of characters end here. The selected part is given up, so that
// the offset fields show the symbol whose character has just changed.
void SymbolDialog::SetCharacter(int character) {
    symbol_.SetCharacter(static_cast<uint8_t>(character));
    const bool wasFilling = std::exchange(isFilling_, true);
    code_->SetText(String(character));
    isFilling_ = wasFilling;
    parts_->SetSelection(-1);
    EnableControl(kRemovePart, false);
    ShowOffsets();
    preview_->Invalidate();
}

void SymbolDialog::OnListViewSelectionChanged(ListViewControl*) {
    if (isFilling_) return;
    const int character = characters_->GetSelectedIndex();
    // Selecting the character that the symbol already has does nothing, which also stops a
    // selection made by the program from going round again.
    if (character >= 0 && character != symbol_.GetCharacter()) SetCharacter(character);
}

void SymbolDialog::OnComboSelectionChanged(GuiComboBox*) {
    if (isFilling_ || styles_->GetSelection() < 0) return;
    // The entries hold plain pointers to styles that the house style owns, as FillStyles put them
    // there.
    auto* const style = reinterpret_cast<TextStyle*>(styles_->GetItemData(styles_->GetSelection()));
    symbol_.SetTextStyle(style);
    // The list shows the characters of the new font, with the same code still selected.
    characters_->SetCharacterStyle(style, symbol_.GetCharacter());
    preview_->Invalidate();
}

// --- The parts ---

void SymbolDialog::OnListSelectionChanged(GuiListBox*) {
    EnableControl(kRemovePart, parts_->GetSelection() >= 0);
    ShowOffsets();
}

void SymbolDialog::AddPart() {
    SymbolsDialog dialog(this, music_, ResId(Texts::Symbols).GetString(),
                         SymbolsDialog::Form::Choose, commands_);
    // Below 1 covers both -1, for no choice, and entry 0.
    if (!dialog.DoModal() || dialog.GetChosenIndex() < 1) return; // the first is empty
    Symbol& chosen = music_.GetHouseStyle().Symbols().At(dialog.GetChosenIndex());
    // A symbol that holds the edited one would make it contain itself without end. The test takes
    // original_, as symbol_ is a copy that other symbols do not refer to.
    if (ContainsSymbol(chosen, original_))
        return ShowMessage(ResId(Texts::SymbolInsideItself).GetString());
    SubSymbol part(static_cast<uint16_t>(dialog.GetChosenIndex()), 0, 0);
    part.symbol = &chosen;
    symbol_.AddSubSymbol(part);
    // Selects the part just added, so that the offset fields apply to it at once: after two parts,
    // the new one is row 2.
    FillParts(static_cast<int>(symbol_.SubSymbols().size()) - 1);
    preview_->Invalidate();
}

void SymbolDialog::RemovePart() {
    const int part = parts_->GetSelection();
    if (part < 0) return;
    symbol_.SubSymbols().erase(symbol_.SubSymbols().begin() + part);
    symbol_.SetOffset(symbol_.GetDx(), symbol_.GetDy()); // it is measured again
    // No part is selected afterwards, so the fields go back to the offset of the symbol.
    FillParts(-1);
    preview_->Invalidate();
}

bool SymbolDialog::OnCommand(int id, int, HWND) {
    // Commands that controls send while they are being filled are not the user's.
    if (isFilling_) return false;
    switch (id) {
    case IDOK:
        // With the Return key, the field keeps the focus.
        EditLostFocus(name_.get());
        EditLostFocus(code_.get());
        EndModal(true);
        break;
    case IDCANCEL:
        EndModal(false);
        break;
    case kAddPart:
        AddPart();
        break;
    case kRemovePart:
        RemovePart();
        break;
    case kUp:
    case kDown:
        // Up adds 2 to the offset and down takes 2 away; right and left do the same for x. The
        // step goes to the selected part, or to the symbol if there is none.
        StepOffset(*y_, id == kUp ? kStep : -kStep);
        break;
    case kRight:
    case kLeft:
        StepOffset(*x_, id == kRight ? kStep : -kStep);
        break;
    }
    return false;
}
