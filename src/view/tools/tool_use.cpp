/*
 * Decides what happens when a tool is chosen and when a page is clicked with one in hand. UseTool
 * either places the object at the selection at once or gives the tool to the owner, where it waits
 * for the mouse. In the first case PlaceOfSelection turns the selected object into a stave, a bar
 * and a position. In the second, PassClickToTool hands on the click and then, for tools that do
 * not stay active, goes back to the default one.
 */
#include "view/tools/tool_use.h"

#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/edits/song_edits.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/whole_item.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/edit/selected_place.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/create_bars_tool.h"
#include "view/tools/placing_tool.h"
#include "view/tools/tool.h"

#include <algorithm>

namespace {

// The first note or rest of the passage; a title or a mark that belongs to it may stand elsewhere.
FoundPlace StartOfPassage(const ScoreView& view, int stave) {
    const Music& music = view.GetMusic();
    const SelectionRange& range = music.GetSelectionList().GetRange();
    FoundPlace place{.stave = stave, .bar = range.GetStartBar()};
    // A passage may begin before position 0 of its bar, where no note stands.
    place.position = std::max<int16_t>(range.GetStartSr(), 0);
    if (music.GetNumStaves() == 0) return place;
    const Item* const first = music.GetStaveAt(stave).GetBarAt(place.bar)->FindNextItem(
        place.position, Bar::kAnyType, Bar::Filter::RhythmOnly, kAllVoices);
    // The search can run past the end of the passage. A note found out there is not used, and the
    // start of the passage remains.
    if (first && range.ContainsPosition(place.bar, first->Position()))
        place.position = first->Position();
    return place;
}

// Where an object that is placed at the selection goes. A selected barline means the bar after it,
// unless the object is a barline too; new bars follow the barline at once.
FoundPlace PlaceOfSelection(const ScoreView& view, const Selection& entry, Tool& tool) {
    const int stave = FindSelectedStave(view);
    // A passage is dealt with before anything else, so the rules for barlines below hold only for
    // single objects.
    if (view.GetMusic().GetSelectionList().IsRange()) return StartOfPassage(view, stave);
    const Item* const note = tool.BelongsToNote() ? GetStartOfNote(entry) : nullptr;
    const Item* const item = note ? note : entry.GetItem();
    const int bar = note ? note->GetBar()->GetIndex() : entry.GetBarNumber();
    // Bars count from 1. An object with a lower bar number is placed in bar 1, and its own
    // position is ignored because it does not belong to that bar.
    FoundPlace place{.stave = stave, .bar = std::max(bar, 1)};
    if (item && bar > 0) place.position = std::max<int16_t>(item->Position(), 0);
    if (entry.GetObject()->TypeId() != TypeCode::BarSpacing) return place;
    const int before = FindBarBefore(view, entry);
    place.bar = before;
    // This tool gets the bar before the barline as it is, even 0 for the one in front of bar 1. An
    // object that stands at a bar end gets at least 1 instead.
    if (tool.GetCommand() == CreateBarsTool::kSingleBarCommand) return place;
    const std::shared_ptr<Item> created = tool.CreateItem();
    place.bar = std::max(before, 1);
    if (created && created->IsAtBarEnd()) return place;
    Music& music = view.GetMusic();
    place.bar = before + 1;
    // With the last barline of a song selected, the bar behind it may not exist. If the song ends
    // at 9 and the barline closes bar 8, bar 9 has to be reached here, as the tool will look for
    // it when it places its object.
    if (place.bar >= FindSong(music, std::max(bar, 1)).end) {
        const ScopedEdit edit = view.BeginEdit(Texts::AddBar);
        ReachNextBar(music, before, edit);
    }
    return place;
}

bool PlacesAtSelection(const ScoreView& view) {
    return !view.GetOwner().GetViewOptions().createWithMouse && view.GetMusic().GetNumBars() > 0;
}

} // namespace

void UseTool(ScoreView& view, std::unique_ptr<Tool> tool) {
    ScoreViewOwner& owner = view.GetOwner();
    // The tool belongs to this function, so it is gone after each return that has not passed it
    // on.
    if (tool->IsInvalid()) return;
    const Selection* const entry = view.GetFirstSelected();
    // With something selected, a view in another mode takes no tool at all. Without a selection
    // the tool goes on to wait for the mouse in any mode.
    if (entry && view.GetMode() != ScoreView::Normal) return;
    if (entry && PlacesAtSelection(view)) {
        const bool isShown = view.HasVisibleSelection();
        // When the selection is out of sight the user is asked first. If the answer is no, the
        // tool is not lost but goes to the owner below, to be placed with a click.
        if (isShown || owner.AskToolQuestion(ResId(Texts::AddOutOfSight).GetString())) {
            ToolResult result;
            const FoundPlace place = PlaceOfSelection(view, *entry, *tool);
            tool->Place({view.GetPart(), view.GetScore(), place, tool->GetVoiceMask(), false},
                        result);
            // The view moves only after such a question, and only if the tool reported what it
            // created.
            if (!isShown && result.item) view.GoToItem(place.stave, place.bar, *result.item);
            return;
        }
    }
    owner.SetTool(std::move(tool), EditContext(view.GetPart(), nullptr));
    owner.RefreshToolProperties();
}

void PutToolAway(ScoreView& view) {
    ScoreViewOwner& owner = view.GetOwner();
    const Tool* const tool = owner.GetTool();
    // The arrow and note input are modes and not tools for one object, so they stay, as does a
    // tool that takes all mouse buttons.
    const bool isInUse =
        tool && !tool->IsArrowTool() && !tool->IsNoteInputTool() && !tool->TakesAllButtons();
    if (isInUse) owner.SelectDefaultTool(EditContext(view.GetPart(), nullptr));
}

std::optional<int> GetBarNumberForNewSign(const ScoreView& view) {
    const Selection* const entry = view.GetFirstSelected();
    if (!entry || !PlacesAtSelection(view)) return std::nullopt;
    const bool isBarline = entry->GetObject()->TypeId() == TypeCode::BarSpacing;
    const FoundPlace place{.bar = std::max(entry->GetBarNumber(), 1)};
    // This follows the choice that placing would make, so that the number shown is that of the bar
    // the sign will get: for a selected barline, the bar behind it.
    const int bar =
        isBarline ? FindBarBefore(view, *entry) + 1
                  : PlacingTool::GetBarAtStart({view.GetPart(), view.GetScore(), place, 0, false});
    const Music& music = view.GetMusic();
    const SystemStave& system = music.GetSystemStave();
    const bool isThere = bar < FindSong(music, place.bar).end;
    // A bar that does not exist yet has no number to ask for. It gets one more than the bar before
    // it, so after a last bar numbered 8 the answer is 9. Unlike PlaceOfSelection, this adds no
    // bar.
    return isThere ? system.GetBarNumber(bar) : system.GetBarNumber(bar - 1) + 1;
}

void PassClickToTool(ScoreView& view, ScoreViewOwner& owner, const ToolClick& click,
                     ToolResult& result) {
    Tool* const tool = owner.GetTool();
    if (!tool) return;
    const EditContext edit(view.GetPart(), nullptr);
    // A tool made for one score refers to things in it, such as its styles, so a click on another
    // score is not passed on and the tool is put away.
    if (tool->GetScore() && tool->GetScore() != &view.GetScore()) {
        view.ShowTextMessage(Texts::ToolIsForOtherScore);
        return owner.SelectDefaultTool(edit);
    }
    // Both answers are read before the click is handled, so that nothing below touches the tool
    // again, even if the click made the owner replace it. Shift keeps a tool in hand only if it
    // allows for that.
    const bool staysActive =
        tool->StaysActive() || (click.keys.IsShift() && tool->StaysWithModifier());
    const bool usesNoteInputFocus = tool->UsesNoteInputFocus();
    tool->OnScoreClick(click, result);
    if (usesNoteInputFocus) view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
    if (!staysActive) owner.SelectDefaultTool(edit);
}
