/*
 * Lists a score's symbols in one of three forms: to place one in the music, to pick one for a
 * style, or to maintain the house style. BuildControls hides what the form does not need. In the
 * first two forms Accept leads to Choose, which stores the answer for the getters and ends the
 * dialog with true. In the house style form, adding and editing run a SymbolDialog first, and each
 * change is then made in a ScopedEdit of its own before the list is refreshed.
 */
#include "dialogs/styles/symbols_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/styles/dialog_buttons.h"
#include "dialogs/styles/symbol_dialog.h"
#include "dialogs/styles/symbol_list_control.h"
#include "dialogs/styles/text_styles_dialog.h"
#include "platform/dialogs.h"
#include "score/edits/numbered_style_deletion.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/numbered_style_edits.h"
#include "score/music.h"
#include "score/undo/edit_history.h"
#include "texts/signs.h"

#include <algorithm>
#include <iterator>

namespace {

enum Control {
    kList = 100,
    kEdit,
    kDelete,
    kTextStyles,
    kNew,
    kSizes,
    kNormal,
    kGraceSize,
    kCueSize,
    kCueGraceSize,
    kForStave,
    kForSystem,
    kPlaces = 2046,
};
constexpr int kCreating[] = {kSizes,        kNormal,   kGraceSize, kCueSize,
                             kCueGraceSize, kForStave, kForSystem, kPlaces};
constexpr int kEditing[] = {kEdit, kDelete, kTextStyles, kNew};

// The sizes of SymbolItem.
constexpr struct {
    int button;
    uint8_t size;
} kSizeButtons[] = {{kNormal, 0}, {kGraceSize, 4}, {kCueSize, 2}, {kCueGraceSize, 6}};

// Symbols of every house style, by their numbers there: they tell all players where to go on.
enum JumpSign {
    Segno = 1,
    Coda = 2,
    ToCoda = 3,
    SmallSegno = 4,
    LargeSegno = 5,
    SquareCoda = 8,
    DaCapo = 10,
    Fine = 11
};

// Takes an index in the house style's list; -1, for no selection, matches none of the signs.
bool IsForAllPlayers(int symbol) {
    constexpr int signs[] = {Segno, Coda, ToCoda, SmallSegno, LargeSegno, SquareCoda, DaCapo, Fine};
    return std::ranges::find(signs, symbol) != std::end(signs);
}

// For the next time.
int editedRemembered = -1;
int chosenRemembered = -1;
bool isForSystemRemembered = false;

} // namespace

SymbolsDialog::SymbolsDialog(GuiWindow* parent, Music& music, const String& title, Form form,
                             const VellomarCommandSet* commands, int chosen)
    : StylesDialog(ResId(1162_dialog), parent, {kNew, kEdit, kDelete}), music_(music),
      title_(title), form_(form), commands_(commands), painter_(music), chosen_(chosen) {}

SymbolsDialog::~SymbolsDialog() = default;

void SymbolsDialog::OnMeasureItem(int, int& width, int& height) {
    width = SymbolListControl::kUsualCellWidth;
    height = SymbolListControl::kUsualRowHeight;
}

void SymbolsDialog::BuildControls() {
    SetText(title_);
    list_ = std::make_unique<SymbolListControl>(this, this, kList, painter_,
                                                SymbolListControl::Content::Symbols);
    const int remembered = form_ == Form::HouseStyle ? editedRemembered : chosenRemembered;
    // Choose starts from the caller's symbol, not the remembered one, though Accept does store its
    // result for the next Create.
    list_->Select(form_ == Form::Choose ? chosen_ : remembered);
    if (form_ != Form::Create)
        for (const int id : kCreating)
            ShowControl(id, false);
    if (form_ != Form::HouseStyle)
        for (const int id : kEditing)
            ShowControl(id, false);
    if (form_ == Form::HouseStyle) LeaveOnlyClose(*this);
    CheckButton(kNormal, true);
    SuggestPlace();
    // Until here chosen_ held the symbol to start with. From now on it is the answer, so a
    // cancelled dialog reports no symbol.
    chosen_ = -1;
}

void SymbolsDialog::SuggestPlace() {
    isJumpSign_ = IsForAllPlayers(list_->GetSelectedIndex());
    // A jump sign suggests the whole system whatever was remembered. Needs the list's selection,
    // so it runs after Select.
    const bool isForSystem = isForSystemRemembered || isJumpSign_;
    CheckButton(kForSystem, isForSystem);
    CheckButton(kForStave, !isForSystem);
}

void SymbolsDialog::OnListViewSelectionChanged(ListViewControl*) {
    // list_ stays null until the control's constructor has returned, so notifications sent before
    // that are ignored.
    if (form_ != Form::Create || !list_) return;
    // What the user chose before the symbol stays.
    if (IsForAllPlayers(list_->GetSelectedIndex()) != isJumpSign_) SuggestPlace();
}

void SymbolsDialog::Choose() {
    chosen_ = list_->GetSelectedIndex();
    for (const auto& [button, size] : kSizeButtons)
        if (IsButtonChecked(button)) size_ = size;
    isForSystem_ = IsButtonChecked(kForSystem);
    EndModal(true);
}

void SymbolsDialog::Accept() {
    (form_ == Form::HouseStyle ? editedRemembered : chosenRemembered) = list_->GetSelectedIndex();
    // For a jump sign the system was merely suggested; remembering it would make it the default
    // for ordinary symbols as well.
    if (form_ == Form::Create && !IsForAllPlayers(list_->GetSelectedIndex()))
        isForSystemRemembered = IsButtonChecked(kForSystem);
    if (form_ == Form::HouseStyle)
        EndModal(false);
    else
        Choose();
}

void SymbolsDialog::EditSelected() {
    const int index = list_->GetSelectedIndex();
    if (index < 0) return;
    const Symbol& symbol = music_.GetHouseStyle().Symbols().At(index);
    SymbolDialog dialog(this, music_, symbol, painter_, commands_);
    if (!dialog.DoModal()) return;
    {
        // Opened only once the dialog was confirmed, so cancelling leaves no step to undo.
        const ScopedEdit edit(music_, ResId(Texts::EditSymbol).GetString());
        ChangeNumberedStyle(music_.GetHouseStyle(), index, dialog.GetSymbol(), edit);
    }
    list_->Invalidate();
}

void SymbolsDialog::DeleteSelected() {
    const int index = list_->GetSelectedIndex();
    if (index < 0) return;
    // Built-in symbols have the lowest indices, so one comparison recognises them.
    if (index < kBuiltInSymbolCount) return ShowMessage(ResId(Texts::SymbolIsBuiltIn).GetString());
    if (music_.GetHouseStyle().Symbols().At(index).IsInUse())
        return ShowMessage(ResId(Texts::SymbolIsInUse).GetString());
    {
        const ScopedEdit edit(music_, ResId(Texts::DeleteSymbol).GetString());
        DeleteSymbol(music_, index, edit);
    }
    list_->Fill();
    // Fill cleared the selection. The same index now belongs to the symbol after the deleted one,
    // or to none if that was the last.
    list_->Select(index);
}

void SymbolsDialog::MakeNew() {
    HouseStyle& house = music_.GetHouseStyle();
    // Must stay alive until the edit below is done, because SymbolDialog keeps a reference to it.
    const Symbol blank(ResId(Texts::NewSymbolName).GetString(), 0,
                       house.TextStyles().Find(StyleIds::TextStaffSymbolCommon), 0, 0);
    SymbolDialog dialog(this, music_, blank, painter_, commands_);
    if (!dialog.DoModal()) return;
    {
        const ScopedEdit edit(music_, ResId(Texts::NewSymbol).GetString());
        AddNumberedStyle(house, std::make_unique<Symbol>(dialog.GetSymbol()), edit);
    }
    list_->Fill();
    // The new symbol is expected at the end of the list.
    list_->Select(house.Symbols().Count() - 1);
}

void SymbolsDialog::EditTextStyles() {
    TextStylesDialog(this, music_, commands_, ResId(Texts::SymbolTextStyles).GetString()).DoModal();
    // No Fill is needed, as the number of symbols is the same; the list notices new text styles by
    // their version when it draws.
    list_->Invalidate();
}

void SymbolsDialog::OnListViewDoubleClicked(ListViewControl*) {
    if (list_->GetSelectedIndex() < 0) return;
    if (form_ == Form::HouseStyle)
        EditSelected();
    else
        Accept();
}

bool SymbolsDialog::OnCommand(int id, int code, HWND control) {
    if (id == kTextStyles) {
        EditTextStyles();
        return false;
    }
    return StylesDialog::OnCommand(id, code, control);
}
