/*
 * Lists the stave types of one category and lets the user make, edit or delete them. The editor
 * works on a copy, and only after OK does a scoped edit bring the result into the style table,
 * along with the loss of the default mark by other types. Each command then refills the list,
 * which also rebuilds ids_ and the state of the delete button. Rows are turned into types by way
 * of ids_, so list and ids must be filled together.
 */
#include "dialogs/staves/stave_types_dialog.h"

#include "core/resources/resource_number.h"
#include "dialogs/staves/stave_type_editor.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/style_edits.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/signs.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <utility>

namespace {

// The three buttons for the kinds must follow the order of the categories in StaveType, as
// BuildControls adds the category to kPitched.
enum Control { kNew = 100, kEdit, kDelete, kList, kPitched = 105, kPercussion, kTab };

// The stave whose drums let sounds of the type be heard; -1 when none has it.
int FindStaveOf(const Music& music, const StaveType& type) {
    // Compares addresses, not contents, so it needs the type from the style table. A copy would be
    // found on no stave.
    const auto stave = std::ranges::find_if(
        music.Staves(), [&](const auto& each) { return each->GetInitialStaveType() == &type; });
    return stave == music.Staves().end() ? -1 : static_cast<int>(stave - music.Staves().begin());
}

// New staves have one type: the others lose the mark.
void KeepOneDefault(StyleTable<StaveType>& types, const StaveType& changed,
                    const EditContext& edit) {
    if (!changed.Default) return;
    for (const auto& type : types) {
        // `changed` is recognised by its address and must therefore be the object in the table; a
        // copy of it would make the real one lose its mark too.
        if (!type->Default || type.get() == &changed) continue;
        // The change goes through a copy and ChangeStyle, within the caller's edit, so that one
        // undo step covers both the new default and the old one.
        StaveType other = *type;
        other.Default = false;
        ChangeStyle(types, *type, other, edit);
    }
}

} // namespace

StaveTypesDialog::StaveTypesDialog(ScoreView& view)
    : StylesDialog(ResId(1140_dialog), &view, {kNew, kEdit, kDelete}), view_(view),
      music_(view.GetMusic()) {}

StaveTypesDialog::~StaveTypesDialog() = default;

void StaveTypesDialog::BuildControls() {
    list_ = std::make_unique<GuiListBox>(this, this, kList);
    const StaveType* const type = GetTypeOfSelection();
    // Without a selected stave the category counts as 0, which checks kPitched. A button must be
    // checked before FillList, which asks for the category.
    CheckButton(kPitched + (type ? type->Category : 0), true);
    FillList(type ? type->GetId() : StyleId());
}

const StaveType* StaveTypesDialog::GetTypeOfSelection() const {
    const MusicSelectionList& selection = music_.GetSelectionList();
    if (!selection.IsRange()) return nullptr;
    const SelectionRange& range = selection.GetRange();
    // The first stave that isn't negative decides. Its type is taken at the start of the range,
    // because the type is looked up by bar and position.
    for (const int stave : range.FilteredStaves(music_, view_.GetPart()))
        if (stave >= 0)
            return music_.GetStaveAt(stave).GetStaveTypeAt(range.GetStartBar(), range.GetStartSr(),
                                                           view_.GetPart());
    return nullptr;
}

// --- The list ---

int StaveTypesDialog::GetCategory() const {
    if (IsButtonChecked(kPercussion)) return StaveType::Percussion;
    return IsButtonChecked(kTab) ? StaveType::Tab : StaveType::Pitched;
}

// With the type selected; when there is none, the row that was.
void StaveTypesDialog::FillList(const StyleId& selected) {
    // Read before the list is cleared, as it is what remains when the type isn't found.
    int row = list_->GetSelection();
    list_->SetRedraw(false);
    list_->Clear();
    ids_.clear();
    for (const auto& type : music_.GetHouseStyle().StaveTypes()) {
        if (type->Category != GetCategory()) continue;
        if (type->GetId() == selected) row = static_cast<int>(ids_.size());
        list_->AddString(type->GetName());
        ids_.push_back(type->GetId());
    }
    // Keeps the row within the new list. If the last of five rows (4) was deleted, min(4, 3)
    // selects row 3; an empty list gives -1, which is no selection.
    list_->SetSelection(std::min(row, static_cast<int>(ids_.size()) - 1));
    list_->SetRedraw(true);
    UpdateButtons();
}

StaveType* StaveTypesDialog::GetSelectedStaveType() const {
    const int row = list_->GetSelection();
    return row < 0 ? nullptr
                   : music_.GetHouseStyle().StaveTypes().Find(ids_[static_cast<size_t>(row)]);
}

void StaveTypesDialog::UpdateButtons() {
    const StaveType* const type = GetSelectedStaveType();
    // Stays enabled when nothing is selected, so that DeleteSelected can tell the user to select a
    // type.
    EnableControl(kDelete, !type || !(type->IsInUse() || type->IsCompulsory()));
}

// --- The buttons ---

std::optional<StaveType> StaveTypesDialog::RunEditor(const StaveType& type,
                                                     const StaveType& draft) {
    // `type` is the one in the table and serves only to find a stave for the sounds; `draft` is
    // what the editor starts with. For a new type they differ, since the draft isn't on a stave
    // yet.
    const int stave = FindStaveOf(music_, type);
    StaveTypeEditor editor(this, music_, draft,
                           [this, stave](uint8_t key) { view_.GetOwner().PlayDrum(stave, key); });
    if (!editor.Run()) return std::nullopt;
    return editor.GetStaveType();
}

void StaveTypesDialog::MakeNew() {
    const StaveType* const model = GetSelectedStaveType();
    if (!model) return view_.GetOwner().ShowToolMessage(ResId(Texts::SelectStaveType).GetString());
    StaveType draft = *model;
    // The copy doesn't inherit the mark, so a new type takes over as default only if the user says
    // so in the editor.
    draft.Default = false;
    const std::optional<StaveType> made = RunEditor(*model, draft);
    if (!made) return;
    StyleId id;
    {
        const ScopedEdit edit(music_, ResId(Texts::NewStaveType).GetString());
        StyleTable<StaveType>& types = music_.GetHouseStyle().StaveTypes();
        auto type = std::make_unique<StaveType>(*made);
        types.MakeNameUnique(*type);
        const StaveType* const added = AddStyle(types, std::move(type), NewStyleId::Derive, edit);
        // Without an added type the id stays empty, and FillList falls back on the row that was
        // selected.
        if (added) {
            id = added->GetId();
            KeepOneDefault(types, *added, edit);
        }
    }
    // Comes after the block, so the edit is closed before the list is read again.
    FillList(id);
}

void StaveTypesDialog::EditSelected() {
    StaveType* const type = GetSelectedStaveType();
    if (!type) return view_.GetOwner().ShowToolMessage(ResId(Texts::SelectStaveType).GetString());
    // The type is its own draft here: the editor copies it, so Cancel leaves the table untouched.
    const std::optional<StaveType> changed = RunEditor(*type, *type);
    if (!changed) return;
    {
        const ScopedEdit edit(music_, ResId(Texts::EditStaveType).GetString());
        StyleTable<StaveType>& types = music_.GetHouseStyle().StaveTypes();
        ChangeStyle(types, *type, *changed, edit);
        KeepOneDefault(types, *type, edit);
    }
    FillList(type->GetId());
}

void StaveTypesDialog::DeleteSelected() {
    StaveType* const type = GetSelectedStaveType();
    if (!type) return view_.GetOwner().ShowToolMessage(ResId(Texts::SelectStaveType).GetString());
    // Checked here as well, so the rule doesn't depend on the state of the button.
    if (type->IsInUse() || type->IsCompulsory()) return;
    {
        const ScopedEdit edit(music_, ResId(Texts::DeleteStaveType).GetString());
        DeleteStyle(music_.GetHouseStyle().StaveTypes(), *type, edit);
    }
    FillList(StyleId());
}

bool StaveTypesDialog::OnCommand(int id, int code, HWND control) {
    // Only the three buttons for the kinds are handled here, 105 to 107; other commands go to the
    // base class.
    if (id < kPitched || id > kTab) return StylesDialog::OnCommand(id, code, control);
    FillList(StyleId());
    return false;
}
