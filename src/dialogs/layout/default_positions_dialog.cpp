/*
 * Edits the default positions of text styles, line styles and other objects, for one or several
 * selected rows at a time. BuildControls makes the fields and fills three lists of items, of which
 * current_ is shown; ShowValues displays what the selected items share, and EditChanged and
 * BoxPressed write a change to all of them. Until ApplyAll is called, everything stays in the
 * items and in steps_. ApplyAll then brings the items into the score and the steps into the
 * program's own table.
 */
#include "dialogs/layout/default_positions_dialog.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "dialogs/controls/space_edit.h"
#include "dialogs/layout/default_position_item.h"
#include "gui/controls/gui_list_box.h"
#include "platform/dialogs.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/edits/moved_signs.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/options/music_options.h"

#include <algorithm>

namespace {

enum Control {
    kList = 1000,
    kDx = 1001,
    kDy = 1002,
    kOwnDx = 1003, // also where the mouse puts the object
    kOwnDy = 1004,
    kThreshold = 1005,
    kStep = 1006,
    kLargeStep = 1007,
    kRhDx = 1008,
    kAtBeats = 1009,
    kPartDx = 1010,
    kPartDy = 1011,
    kAtNotes = 1838,
    kLyrics = 1853,
    // The button for entry i of kSnaps is kFirstSnap + i, so the table has to follow the order of
    // the buttons.
    kFirstSnap = 2000,
    // The buttons follow the order of List: 2010 is TextStyles, 2011 LineStyles and 2012 Objects.
    kFirstList = 2010,
};

// The values also serve as indexes into items_ and lastSelections.
enum List { TextStyles, LineStyles, Objects };

// By their buttons.
constexpr TextStyle::Snap kSnaps[] = {TextStyle::Snap::OverStaveHeight,
                                      TextStyle::Snap::UnderStaveHeight,
                                      TextStyle::Snap::AboveStave, TextStyle::Snap::BelowStave};

constexpr struct {
    int id;
    int16_t EditableTypeOptions::*value;
} kOffsets[] = {
    {kDx, &EditableTypeOptions::DefaultDx},
    {kDy, &EditableTypeOptions::DefaultDy},
    {kPartDx, &EditableTypeOptions::DefaultDxInParts},
    {kPartDy, &EditableTypeOptions::DefaultDyInParts},
};

constexpr struct {
    int id;
    PositionSteps::Pair PositionSteps::*pair;
} kStepFields[] = {
    {kThreshold, &PositionSteps::Threshold},
    {kStep, &PositionSteps::Step},
    {kLargeStep, &PositionSteps::LargeStep},
};

constexpr struct {
    int id;
    uint32_t flag;
} kOptionBoxes[] = {{kOwnDx, 1}, {kOwnDy, 2}};

constexpr struct {
    int id;
    TextStyle::Flag flag;
} kStyleBoxes[] = {{kLyrics, TextStyle::Lyrics},
                   {kAtNotes, TextStyle::AtNotes},
                   {kAtBeats, TextStyle::ChordSymbols}};

constexpr struct {
    int typeCode;
    int name;
} kObjects[] = {
    {TypeCode::BarNumber, 14700_text},        {TypeCode::Clef, 14701_text},
    {TypeCode::Graphic, 14702_text},          {TypeCode::GuitarFrame, 14703_text},
    {TypeCode::KeySignature, 14704_text},     {TypeCode::RehearsalMark, 14705_text},
    {TypeCode::BarRest, 14706_text},          {TypeCode::SpecialBarline, 14707_text},
    {TypeCode::StaveTypeChange, 14708_text},  {TypeCode::SymbolItem, 14709_text},
    {TypeCode::SystemSymbolItem, 14710_text}, {TypeCode::TimeSignature, 14711_text},
    {TypeCode::Transposition, 14712_text},
};

// For the next time, while the program runs.
int lastList = TextStyles;
// Row numbers, one set for each list, so switching between the lists keeps the selection of each.
std::vector<int> lastSelections[3];

// The unnamed last parameter only tells the compiler the type of the entries. The tables have
// unnamed struct types, and &Entry::id could not be written without it.
template <typename Table, typename Entry>
const Entry* Find(const Table& table, int id, const Entry*) {
    const auto* const found = std::ranges::find(table, id, &Entry::id);
    return found != std::end(table) ? found : nullptr;
}
template <typename Table>
auto FindRow(const Table& table, int id) {
    return Find(table, id, std::begin(table));
}

// What all have; -1, which no value stands for, when they differ.
template <typename Get>
bool GetShared(const std::vector<DefaultPositionItem*>& items, const Get& get, int& shared) {
    // Without a selection nothing is shared. When the values differ, shared still holds that of
    // the first item, so callers must look at the result first.
    if (items.empty()) return false;
    shared = get(*items.front());
    return std::all_of(items.begin(), items.end(),
                       [&](DefaultPositionItem* item) { return get(*item) == shared; });
}

} // namespace

DefaultPositionsDialog::DefaultPositionsDialog(GuiWindow* parent, Music& music)
    : GuiDialog(ResId(702_dialog), parent), music_(music), current_(lastList) {}

DefaultPositionsDialog::~DefaultPositionsDialog() = default;

void DefaultPositionsDialog::BuildControls() {
    for (const int id : {kDx, kDy, kPartDx, kPartDy, kThreshold, kStep, kLargeStep, kRhDx})
        fields_[id] = std::make_unique<SpaceEdit>(this, this, id, int16_t{0});
    // The list and the fields must exist before FillList, which selects rows and then shows their
    // values.
    list_ = std::make_unique<GuiListBox>(this, this, kList);
    CheckButton(kFirstList + current_, true);
    FillItems();
    FillList();
}

void DefaultPositionsDialog::FillItems() {
    const HouseStyle& house = music_.GetHouseStyle();
    for (const auto& style : house.TextStyles())
        items_[TextStyles].push_back(std::make_unique<TextStylePositionItem>(*style));
    for (const auto& style : house.LineStyles())
        items_[LineStyles].push_back(std::make_unique<LineStylePositionItem>(*style));
    for (const auto& object : kObjects)
        items_[Objects].push_back(std::make_unique<EditablePositionItem>(
            object.typeCode, ResId(object.name).GetString(),
            music_.GetEngravingRules().GetDefaultPosition(object.typeCode)));
    // The order is settled here once for all, because from now on the number of a row is the index
    // of its item. Items with equal names keep the order of the house style.
    for (Items& items : items_)
        std::stable_sort(items.begin(), items.end(),
                         [](const auto& a, const auto& b) { return a->GetName() < b->GetName(); });
}

void DefaultPositionsDialog::FillList() {
    list_->SetRedraw(false);
    list_->Clear();
    for (const auto& item : items_[current_])
        list_->AddString(item->GetName());
    const int count = list_->GetCount();
    bool isAnySelected = false;
    for (const int row : lastSelections[current_]) {
        // The rows may come from a score with more styles: a remembered row 12 is passed over when
        // there are only 9. If no row is left, the first one is selected.
        if (row >= count) continue;
        list_->SetItemSelected(row, true);
        isAnySelected = true;
    }
    if (!isAnySelected && count > 0) list_->SetItemSelected(0, true);
    list_->SetRedraw(true);
    ShowValues();
}

void DefaultPositionsDialog::KeepSelection() const {
    std::vector<int>& kept = lastSelections[current_];
    kept.clear();
    for (const int row : list_->GetSelectedItems())
        kept.push_back(row);
}

void DefaultPositionsDialog::ChooseList(int list) {
    // Has to come before current_ changes, or the rows would be stored under the wrong list.
    KeepSelection();
    current_ = list;
    FillList();
}

std::vector<DefaultPositionItem*> DefaultPositionsDialog::GetSelected() const {
    std::vector<DefaultPositionItem*> selected;
    for (const int row : list_->GetSelectedItems())
        selected.push_back(items_[current_][static_cast<size_t>(row)].get());
    return selected;
}

void DefaultPositionsDialog::ForEachSelected(
    const std::function<void(DefaultPositionItem&)>& change) {
    for (DefaultPositionItem* item : GetSelected())
        change(*item);
}

PositionSteps& DefaultPositionsDialog::StepsOf(const DefaultPositionItem& item) {
    const int type = item.GetTypeCode();
    // The steps are copied from the program's table when a type is first asked for; later calls
    // return the same, perhaps edited, copy. Items of one type share it, so a new step for one
    // staff text style holds for all of them.
    return steps_.try_emplace(type, GetPositionSteps()[static_cast<size_t>(type)]).first->second;
}

// --- Showing ---

void DefaultPositionsDialog::ShowDistance(int id,
                                          const std::function<int(DefaultPositionItem&)>& get) {
    int shared = 0;
    // An empty field means that the values differ or that nothing is selected.
    if (GetShared(GetSelected(), get, shared))
        fields_[id]->SetValue(static_cast<int16_t>(shared));
    else
        fields_[id]->SetText(String());
}

void DefaultPositionsDialog::ShowBox(int id, bool isUsed,
                                     const std::function<bool(DefaultPositionItem&)>& get) {
    int shared = 0;
    // The order of the tests matters: when the box does not apply, get is not called, and it may
    // rely on a text style that the items do not have. Differing values leave the box unchecked.
    CheckButton(id, isUsed && GetShared(GetSelected(), get, shared) && shared);
    EnableControl(id, isUsed);
}

void DefaultPositionsDialog::ShowSnap(bool isUsed) {
    int shared = 0;
    // As with the boxes, isUsed is tested first, because only text styles have a snap type to ask
    // for.
    const bool isShared =
        isUsed && GetShared(
                      GetSelected(),
                      [](DefaultPositionItem& item) {
                          return static_cast<int>(item.GetTextStyle()->GetSnapType());
                      },
                      shared);
    for (int i = 0; i < static_cast<int>(std::size(kSnaps)); ++i) {
        CheckButton(kFirstSnap + i, isShared && static_cast<int>(kSnaps[i]) == shared);
        EnableControl(kFirstSnap + i, isUsed);
    }
}

void DefaultPositionsDialog::ShowValues() {
    // Without this mark, filling a field would come back through EditChanged and be written to the
    // selected items as if it had been typed.
    isShowing_ = true; // fields tell of these changes too
    const bool isAny = !GetSelected().empty();
    const bool isText = isAny && current_ == TextStyles;
    const bool isLine = isAny && current_ == LineStyles;
    for (const auto& offset : kOffsets)
        ShowDistance(offset.id, [&](auto& item) { return item.GetPosition().*offset.value; });
    // One number stands for both directions; x is shown, and EditChanged sets x and y alike.
    for (const auto& step : kStepFields)
        ShowDistance(step.id, [&](auto& item) { return (StepsOf(item).*step.pair).x; });
    if (isLine)
        ShowDistance(kRhDx, [](auto& item) { return item.GetLineStyle()->DefaultRhsDx; });
    else
        fields_[kRhDx]->SetText(String());
    // The field for the right end is for lines only, and EditChanged relies on that when it uses
    // the line style without a check.
    for (const auto& [id, field] : fields_)
        field->Enable(id == kRhDx ? isLine : isAny);

    for (const auto& box : kOptionBoxes)
        ShowBox(box.id, isAny,
                [&](auto& item) { return (item.GetPosition().OptionFlags & box.flag) != 0; });
    for (const auto& box : kStyleBoxes)
        ShowBox(box.id, isText, [&](auto& item) { return item.GetTextStyle()->HasFlag(box.flag); });
    ShowSnap(isText);
    isShowing_ = false;
}

void DefaultPositionsDialog::OnListSelectionChanged(GuiListBox*) {
    ShowValues();
}

// --- Editing ---

void DefaultPositionsDialog::EditChanged(EditControl* edit) {
    // An empty field is left alone, so clearing it to type another number does not set the
    // selected items to zero in between.
    if (isShowing_ || edit->GetText().IsEmpty()) return;
    const int id = edit->GetControlId();
    const int16_t value = fields_[id]->GetValue();
    ForEachSelected([&](DefaultPositionItem& item) {
        // An id is in one of the two tables at most, and the lookup gives null for the others, so
        // one field changes one value.
        if (const auto* const offset = FindRow(kOffsets, id)) {
            EditableTypeOptions position = item.GetPosition();
            position.*offset->value = value;
            item.SetPosition(position);
        }
        // Typing 4 stores the pair {4, 4}.
        if (const auto* const step = FindRow(kStepFields, id))
            StepsOf(item).*step->pair = {value, value};
        if (id == kRhDx) item.GetLineStyle()->DefaultRhsDx = value;
    });
}

void DefaultPositionsDialog::BoxPressed(int id) {
    const bool isOn = IsButtonChecked(id);
    ForEachSelected([&](DefaultPositionItem& item) {
        if (const auto* const box = FindRow(kOptionBoxes, id)) {
            EditableTypeOptions position = item.GetPosition();
            // Only the bit of this box changes: with flags 3, switching off kOwnDy gives 3 & ~2,
            // which is 1, and kOwnDx stays on.
            position.OptionFlags =
                isOn ? position.OptionFlags | box->flag : position.OptionFlags & ~box->flag;
            item.SetPosition(position);
        }
        TextStyle* const style = item.GetTextStyle();
        // What follows exists only for text styles; the option boxes above serve every kind of
        // item.
        if (!style) return;
        if (const auto* const box = FindRow(kStyleBoxes, id)) style->SetFlag(box->flag, isOn);
        // The distance from the first button picks the snap: 2002 is entry 2, AboveStave.
        if (id >= kFirstSnap && id < kFirstSnap + static_cast<int>(std::size(kSnaps)))
            style->SetSnapType(kSnaps[id - kFirstSnap]);
    });
}

bool DefaultPositionsDialog::OnCommand(int id, int, HWND) {
    if (id == IDOK) {
        // OK stores nothing in the score. It remembers the list and its rows for next time, while
        // the items wait for ApplyAll.
        KeepSelection();
        lastList = current_;
        EndModal(true);
    } else if (id == IDCANCEL) {
        EndModal(false);
    } else if (id >= kFirstList && id < kFirstList + std::ssize(items_)) {
        ChooseList(id - kFirstList);
    } else {
        // Any other control ends up here; an id that is in none of the tables and is no snap
        // button changes nothing.
        BoxPressed(id);
    }
    return false;
}

void DefaultPositionsDialog::ApplyAll(const EditContext& edit) {
    // Made before the first item is applied, while the score still has its old positions.
    const MovedSigns moved(music_);
    for (const int list : {Objects, TextStyles, LineStyles})
        for (const auto& item : items_[list])
            item->Apply(music_, edit);
    // If no item differed from the score, no action was recorded, and neither the signs nor the
    // drawing need any work.
    if (edit.GetActionCount() > 0) {
        moved.KeepMoved(edit);
        edit.Changes().RedrawAllStaves();
    }
    // The steps belong to the program and not to the score, so they are written outside the edit,
    // even when no position has changed.
    for (const auto& [type, steps] : steps_)
        GetPositionSteps()[static_cast<size_t>(type)] = steps;
}
