/*
 * Edits its own copy of a notehead style, which the caller fetches with GetStyle after the dialog
 * has ended with true. The offset fields show one head at a time, the one in kind_, and are stored
 * when another head is chosen and on Accept. The name and the switches belong to the whole style
 * and are read only on Accept. A new head goes into the copy at once, since the preview draws from
 * it.
 */
#include "dialogs/styles/note_style_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/controls/space_edit.h"
#include "dialogs/styles/symbols_dialog.h"
#include "platform/dialogs.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "texts/signs.h"

#include <algorithm>

namespace {

enum Control {
    kPreview = 100,
    kChoose = 101,
    kName = 102,
    kHasStem = 1002,
    kStemUp = 1005,
    kStemDown = 1008,
};

// Pairs each check box with the member it stands for, so that BuildControls and Accept go through
// the same list and a new switch needs only a row here.
constexpr struct {
    int button;
    bool NoteStyle::*value;
} kSwitches[] = {
    {1000, &NoteStyle::Playable},      {1001, &NoteStyle::Transposable},
    {kHasStem, &NoteStyle::HasStem},   {1003, &NoteStyle::HasAccidentals},
    {1004, &NoteStyle::HasLegerLines},
};

// offsets_ is built in this order, and StoreOffsets and ShowOffsets match the two by index.
constexpr struct {
    int field;
    int16_t NoteheadOptions::*value;
} kOffsets[] = {
    {kStemUp, &NoteheadOptions::StemUp_Stem_Offset},
    {1006, &NoteheadOptions::StemUp_Notehead_RightOffset},
    {1007, &NoteheadOptions::StemUp_Notehead_UpOffset},
    {kStemDown, &NoteheadOptions::StemDown_Stem_Offset},
    {1010, &NoteheadOptions::StemDown_Notehead_LeftOffset},
    {1011, &NoteheadOptions::StemDown_Notehead_DownOffset},
};

constexpr int16_t kFarthest = 128; // 1/32 spaces

} // namespace

NoteStyleDialog::NoteStyleDialog(GuiWindow* parent, Music& music, const NoteStyle& style,
                                 const VellomarCommandSet* commands)
    : GuiDialog(ResId(830_dialog), parent), music_(music), style_(style), commands_(commands) {}

NoteStyleDialog::~NoteStyleDialog() = default;

void NoteStyleDialog::BuildControls() {
    preview_ = std::make_unique<NoteStyleControl>(this, kPreview, music_, style_, *this);
    SetControlText(kName, style_.GetName());
    for (const auto& [button, value] : kSwitches)
        CheckButton(button, style_.*value);
    // The fields are given values while offsets_ is still being filled; the flag keeps EditChanged
    // from treating these as typed.
    isShowing_ = true;
    for (const auto& [field, value] : kOffsets)
        offsets_.push_back(std::make_unique<SpaceEdit>(this, this, field,
                                                       style_.GetNoteheadOptions(kind_).*value));
    isShowing_ = false;
    EnableStems();
}

// Only the fields for the stem depend on the switch. Their values stay and are still stored while
// they are disabled.
void NoteStyleDialog::EnableStems() {
    for (const int field : {kStemUp, kStemDown})
        EnableControl(field, IsButtonChecked(kHasStem));
}

void NoteStyleDialog::EditChanged(EditControl* edit) {
    if (isShowing_) return;
    // Holds because the edits that get this dialog as their callback are the SpaceEdits of
    // BuildControls.
    auto& field = static_cast<SpaceEdit&>(*edit);
    const int16_t value = field.GetValue();
    // Four spaces either way: 200 becomes 128 and -300 becomes -128. The field is written only if
    // the value was out of range, and under the flag, so that the correction does not come back
    // here as another change.
    const int16_t allowed = std::clamp<int16_t>(value, -kFarthest, kFarthest);
    if (value == allowed) return;
    isShowing_ = true;
    field.SetValue(allowed);
    isShowing_ = false;
}

void NoteStyleDialog::StoreOffsets() {
    // Starts from the present options, so that whatever kOffsets does not list is kept.
    NoteheadOptions options = style_.GetNoteheadOptions(kind_);
    for (size_t i = 0; i < offsets_.size(); ++i)
        options.*kOffsets[i].value = offsets_[i]->GetValue();
    style_.SetNoteheadOptions(kind_, options);
}

void NoteStyleDialog::ShowOffsets() {
    isShowing_ = true;
    for (size_t i = 0; i < offsets_.size(); ++i)
        offsets_[i]->SetValue(style_.GetNoteheadOptions(kind_).*kOffsets[i].value);
    isShowing_ = false;
}

void NoteStyleDialog::OnKindChanged(int kind) {
    // Must come before kind_ changes: the fields still hold the offsets of the old head, and would
    // otherwise be stored for the new one.
    StoreOffsets();
    kind_ = kind;
    ShowOffsets();
}

void NoteStyleDialog::ChooseHead() {
    const SymbolList& symbols = music_.GetHouseStyle().Symbols();
    const Symbol* const head = style_.GetNotehead(kind_);
    SymbolsDialog dialog(this, music_, ResId(Texts::ChooseSymbol).GetString(),
                         SymbolsDialog::Form::Choose, commands_,
                         head ? symbols.PositionOf(*head) : -1);
    if (!dialog.DoModal() || dialog.GetChosenIndex() < 0) return;
    style_.SetNotehead(kind_, &symbols.At(dialog.GetChosenIndex()));
    preview_->Invalidate();
}

void NoteStyleDialog::Accept() {
    style_.SetName(GetControlText(kName));
    // Writes the switches into the copy through the same pointers to members that filled the check
    // boxes.
    for (const auto& [button, value] : kSwitches)
        style_.*value = IsButtonChecked(button);
    StoreOffsets();
    EndModal(true);
}

bool NoteStyleDialog::OnCommand(int id, int code, HWND control) {
    // Both ids are still passed on to GuiDialog below.
    if (id == kChoose) ChooseHead();
    if (id == kHasStem) EnableStems();
    return GuiDialog::OnCommand(id, code, control);
}
