/*
 * Reads and changes whether the selected items are hidden. Both walks pass over entries that
 * IsHiddenAlong rejects, so the toggle decides by the same items that it then changes.
 */
#include "view/commands/visibility_commands.h"

#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/passage_edge.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/score_view.h"

bool IsSelectionHidden(const ScoreView& view) {
    // Stays false when no entry counts, so that the toggle then asks for hiding. One item that is
    // shown is enough for false.
    bool isAny = false;
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    MusicSelectionListIterator walk(view.GetPart(), selection);
    while (const Selection* entry = walk.Next()) {
        if (!IsHiddenAlong(*entry, selection)) continue;
        if (!entry->GetItem()->IsPartHiddenIn(entry->GetMask(), view.GetPart())) return false;
        isAny = true;
    }
    return isAny;
}

void ToggleSelectionHidden(ScoreView& view) {
    SetSelectionVisibility(view, IsSelectionHidden(view) ? ItemVisibility::Shown
                                                         : ItemVisibility::Hidden);
}

void SetSelectionVisibility(ScoreView& view, ItemVisibility visibility, bool everywhere) {
    Music& music = view.GetMusic();
    // Checked before BeginEdit, so that an empty selection starts no edit.
    if (!music.GetSelectionList().GetFirst(view.GetPart())) return view.ShowNothingSelected();
    const ScopedEdit edit = view.BeginEdit(Texts::HideOrShow);
    const bool hides = visibility == ItemVisibility::Hidden;
    MusicSelectionListIterator walk(edit, music.GetSelectionList());
    while (const Selection* entry = walk.Next()) {
        if (!IsHiddenAlong(*entry, music.GetSelectionList())) continue;
        const BarEditContext context = entry->GetBar()->Context(edit);
        Item& item = *entry->GetItem();
        // True means that the selected part of the item took the change by its mask. The item as a
        // whole is then left alone, whatever everywhere says.
        if (item.SetPartHidden(entry->GetMask(), hides, context)) continue;
        if (everywhere)
            item.SetHiddenEverywhere(hides, context);
        else
            item.SetVisibility(visibility, context);
    }
}
