/*
 * Runs the chord diagram command: reads the selection, lets the user choose a shape in a modal
 * dialog, then applies the result. A single selected diagram is replaced where it stands;
 * otherwise the chosen frame is handed to a tool. A cancelled dialog changes nothing here.
 */
#include "dialogs/chords/chord_commands.h"

#include "dialogs/chords/choose_chord_diagram_dialog.h"
#include "score/bars/bar.h"
#include "score/chords/guitar_frame.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "texts/chord_diagrams.h"
#include "view/score_view.h"
#include "view/tools/guitar_frame_tool.h"
#include "view/tools/tool_use.h"

namespace {

// Null unless the selection is exactly one entry, not a range, and that entry is a diagram in a
// bar.
std::shared_ptr<GuitarFrame> GetSelectedDiagram(ScoreView& view) {
    MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (selection.IsRange() || selection.GetNumEntries() != 1) return nullptr;
    const Selection* const entry = MusicSelectionListIterator(view.GetPart(), selection).Next();
    if (!entry || !entry->GetBar() || entry->GetObject()->TypeId() != TypeCode::GuitarFrame)
        return nullptr;
    // Shared ownership keeps the old diagram alive through the dialog and while Replace takes it
    // out of its bar.
    return std::static_pointer_cast<GuitarFrame>(entry->GetBar()->Items().Share(entry->GetItem()));
}

// What the selected chord symbol says.
ChordName GetSelectedChord(ScoreView& view) {
    const Selection* const entry = view.GetFirstSelected();
    const auto* const text = entry ? As<Text>(entry->GetItem()) : nullptr;
    if (!text || !text->IsChordSymbol()) return ChordName();
    return ChordName(text->GetStyledString().GetPlainText(view.GetPart()));
}

// The new one stands where the old one stood, in every part.
void Replace(ScoreView& view, GuitarFrame& old, const GuitarFrame& chosen) {
    const ScopedEdit edit = view.BeginEdit(Texts::ChangeChord);
    // Fetched first, because the bar is still needed after the old diagram has left it.
    Bar& bar = *old.GetBar();
    const auto replacement = std::make_shared<GuitarFrame>(old, chosen);
    MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    // The selection lets go of the old diagram before the bar does, so it doesn't refer to an item
    // that is gone.
    selection.RemoveItem(old, edit);
    bar.RemoveItem(old, edit);
    bar.AddItemUndoable(replacement, edit);
    selection.SelectItem(bar.GetStave(), bar, *replacement, 0, edit);
}

} // namespace

void CreateChordDiagram(ScoreView& view) {
    const std::shared_ptr<GuitarFrame> existing = GetSelectedDiagram(view);
    ChooseChordDiagramDialog dialog(&view, view.GetMusic(), existing.get(), GetSelectedChord(view));
    if (!dialog.DoModal()) return;
    if (existing)
        Replace(view, *existing, *dialog.GetChosenFrame());
    else
        UseTool<GuitarFrameTool>(view, view.GetScore(), dialog.GetChosenFrame());
}
