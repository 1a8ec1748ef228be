/*
 * Edits a table whose rows each give a font, a character and the number of a diagram. The rows
 * live in rows_, and the list on screen is only a copy of them: edits of cells go into rows_
 * through ListCellEdited, while adding or removing rows changes rows_ first and then rebuilds the
 * list with ShowRows. Write turns rows_ into the same tree shape that the constructor reads.
 */
#include "dialogs/chords/guitar_frames_map_control.h"

#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "texts/chord_diagrams.h"
#include "texts/gui.h"

#include <algorithm>

namespace {

// The values are column indices, so their order must be that of Columns().
enum Column { kFont, kCharacter, kFrame };

const VellomarListViewControl::ColumnSpecs& Columns() {
    static const VellomarListViewControl::ColumnSpecs columns{
        {Texts::FontColumn, 96, ListCellKind::Text},
        {Texts::CharacterColumn, 60, ListCellKind::Text},
        {Texts::DiagramColumn, 60, ListCellKind::Text},
    };
    return columns;
}

} // namespace

GuitarFramesMapControl::GuitarFramesMapControl(EventWindow* dialog,
                                               ListViewControlCallback* callback, int id,
                                               const TreeNode* characters)
    : VellomarListViewControl(dialog, id, callback, Columns(), false) {
    // The object is its own callback for cells, which brings ListCellEdited and ListCellEditMask
    // here.
    SetCallback(this);
    for (int i = 0; characters && i < characters->ChildCount(); ++i) {
        const TreeNode& row = *characters->GetChild(i);
        // A child without a source still becomes a row, with an empty font and character 0 as the
        // fallbacks. Validate then points the user to it.
        const TreeNode* const source = row.FindChild(u"Source");
        const TreeNode* const character = source ? source->GetChild(0) : nullptr;
        rows_.push_back({TreeNode::GetString(character, u"Font", String()),
                         TreeNode::GetInt(character, u"Character", 0), row.GetInt(u"MapTo")});
    }
    ShowRows();
}

std::unique_ptr<TreeNode> GuitarFramesMapControl::Write() const {
    auto characters = std::make_unique<TreeNode>(u"Characters"_s);
    for (const MapInfo& row : rows_) {
        TreeNode& node = *characters->AddChild(String());
        TreeNode& character = *node.AddChild(u"Source")->AddChild(String());
        character.AddChild(u"Font", row.font);
        character.AddChild(u"Character", int32_t{row.character});
        node.AddChild(u"MapTo", int32_t{row.mapTo});
    }
    return characters;
}

String GuitarFramesMapControl::Validate(int frameCount) {
    // With 3 diagrams, 0 to 2 pass while -1 and 3 do not. If the font is missing as well, the font
    // is what gets selected and reported.
    const auto isBad = [&](const MapInfo& row) {
        return row.font.IsEmpty() || row.mapTo < 0 || row.mapTo >= frameCount;
    };
    const auto bad = std::find_if(rows_.begin(), rows_.end(), isBad);
    if (bad == rows_.end()) return {};
    const int row = static_cast<int>(bad - rows_.begin());
    SelectCellAndNotify(row, bad->font.IsEmpty() ? kFont : kFrame);
    return String(
        ResId(bad->font.IsEmpty() ? Texts::CharacterNeedsFont : Texts::CharacterHasNoDiagram),
        String(row));
}

void GuitarFramesMapControl::ShowRows() {
    ClearItems();
    int index = 0;
    for (const MapInfo& row : rows_) {
        InsertItem(index, 0);
        SetItemText(index, kFont, row.font);
        SetItemText(index, kCharacter, String(row.character));
        SetItemText(index, kFrame, String(row.mapTo));
        ++index;
    }
}

void GuitarFramesMapControl::AddRow() {
    // The new row has no font, so Validate rejects it until the user enters one.
    rows_.emplace_back();
    ShowRows();
    SelectCellAndNotify(static_cast<int>(rows_.size()) - 1, kFont);
}

void GuitarFramesMapControl::RemoveSelectedRow() {
    const std::vector<int> selected = GetSelectedRows();
    if (selected.empty()) return;
    rows_.erase(rows_.begin() + selected.front());
    // Row -1 is no row: the selection must not stay on an index that may be gone after the
    // removal.
    SelectCell(-1, 0);
    ShowRows();
}

bool GuitarFramesMapControl::RefersToFrame(int frame) const {
    return std::any_of(rows_.begin(), rows_.end(),
                       [&](const MapInfo& row) { return row.mapTo == frame; });
}

void GuitarFramesMapControl::RemoveFrameReferences(int frame) {
    // Erasing has to come before the renumbering, or rows for the next diagram would take the
    // number being erased and go too. Removing 2 from 1, 2, 3, 5 leaves 1, 2, 4.
    std::erase_if(rows_, [&](const MapInfo& row) { return row.mapTo == frame; });
    for (MapInfo& row : rows_)
        if (row.mapTo > frame) --row.mapTo;
    SelectCell(-1, 0);
    ShowRows();
}

void GuitarFramesMapControl::ListCellEdited(const String& text, int row, int column, intptr_t) {
    MapInfo& edited = rows_[static_cast<size_t>(row)];
    if (column == kFont) edited.font = text;
    if (column == kCharacter) edited.character = text.ToInt();
    if (column == kFrame) edited.mapTo = text.ToInt();
}

void GuitarFramesMapControl::ListCellEditMask(int, int column, EditMask& mask) {
    // A sign can be typed in the number columns, so a negative diagram number gets as far as
    // Validate.
    mask =
        column == kFont ? EditMask() : EditMask(ResId(Texts::SignedDecimalCharacters).GetString());
}
