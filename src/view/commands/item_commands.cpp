/*
 * Carries out the commands that change what is selected or choose what is entered next, and gives
 * a button of the numeric keypad the command that its page assigns. DoItemCommand wraps
 * RunItemCommand, which hands the tool commands to their own functions, begins note input where
 * that is needed, and turns other commands into property values for ApplyItemCreateSpec. The
 * values chosen last are kept in one list that all views share, and ApplyKeypadAgain reads it.
 * Selection and input mode are read before a command runs, because running it can change both.
 */
#include "view/commands/item_commands.h"

#include "commands/command.h"
#include "document/file_clipboard.h"
#include "score/music.h"
#include "score/notes/note_properties.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "texts/score_commands.h"
#include "view/commands/clipboard_commands.h"
#include "view/commands/keypad_commands.h"
#include "view/edit/caret_mover.h"
#include "view/edit/keypad_input.h"
#include "view/edit/selected_place.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/arrow_tool.h"
#include "view/tools/note_rest_tool.h"
#include "view/tools/paste_tool.h"
#include "view/tools/zoom_tool.h"

#include <algorithm>
#include <iterator>

namespace {

// What the keypad was used for last.
std::vector<ItemCreateSpec>& LastKeypadValues() {
    // Made on first use and not destroyed, so the order of destruction at exit does not matter.
    static auto* const values = new std::vector<ItemCreateSpec>;
    return *values;
}

void ToggleNoteInput(ScoreView& view) {
    if (view.GetOwner().GetInputMode() != Caret::NoteInput) {
        StartNoteInput(view, view.BeginEdit(Texts::EnterNotes));
    } else {
        // Frets that were typed go on to be edited.
        if (view.GetOwner().GetCaret().isOnTab) SelectAtCaret(view);
        // Input stops after SelectAtCaret, which needs the caret still in its place.
        StopNoteInput(view);
    }
    view.RepaintFeedback();
}

// Where something is selected, else where the user clicks next. An empty score has nothing to
// click.
void Paste(ScoreView& view, bool isSelected) {
    if (isSelected || view.GetMusic().GetNumBars() == 0) return PasteAtSelection(view);
    // Checked before the tool is made, so that the user is not left holding a tool with nothing to
    // place.
    if (!FileClipboard::Get().HasContents()) return view.ShowTextMessage(Texts::NothingToPaste);
    ScoreViewOwner& owner = view.GetOwner();
    owner.SetTool(std::make_unique<PasteTool>(view.GetPart(), owner),
                  EditContext(view.GetPart(), nullptr));
}

void ToggleZoomTool(ScoreView& view) {
    ScoreViewOwner& owner = view.GetOwner();
    const EditContext edit(view.GetPart(), nullptr);
    if (owner.GetTool() && owner.GetTool()->GetCommand() == Command::ZoomTool)
        return owner.SelectDefaultTool(edit);
    owner.SetTool(std::make_unique<ZoomTool>(view.GetPart(), owner), edit);
    view.SetFocus();
}

void BeginNoteInput(ScoreView& view) {
    ScoreViewOwner& owner = view.GetOwner();
    // Held until the function returns, so the caret, the mode and the tool change within one edit.
    const ScopedEdit edit = view.BeginEdit(Texts::EnterNotes);
    CaretMover(view).PlaceInSight(edit);
    owner.SetInputMode(Caret::NoteInput, edit);
    owner.SetTool(std::make_unique<NoteRestTool>(view.GetPart(), owner, view.GetScore()), edit);
}

bool EntersRests(const ScoreViewOwner& owner) {
    const NoteRestTool* const tool = NoteRestTool::GetChosen(owner);
    return tool && tool->GetInput() == NoteRestTool::Input::Rest;
}

void RunItemCommand(ScoreView& view, int command) {
    ScoreViewOwner& owner = view.GetOwner();
    const bool isSelected = view.GetFirstSelected() != nullptr;
    // The mode from before the command, which BeginNoteInput below does not update. With no caret
    // and nothing selected, Rest therefore begins input and goes on to its keypad value; it enters
    // a rest at once when input was already under way and there is a selection or a tablature
    // caret.
    const Caret::Mode mode = owner.GetInputMode();
    if (command == Command::InputNotes) return ToggleNoteInput(view);
    if (command == Command::Paste) return Paste(view, isSelected);
    if (command == Command::ZoomTool) return ToggleZoomTool(view);

    if (StartsNoteInput(command) && !isSelected && mode != Caret::NoteInput) BeginNoteInput(view);
    // A tool that enters rests goes back to notes.
    const bool isPlaced = isSelected || owner.GetCaret().isOnTab;
    if (command == Command::Rest && mode != Caret::None && isPlaced && !EntersRests(owner)) {
        if (NoteRestTool* const tool = NoteRestTool::GetChosen(owner)) tool->LeaveBarRests();
        owner.ExecuteCommand(Command::EnterRest, 0);
        return;
    }
    // Unlike Rest, this asks for no selection or tablature caret, but it does need the note and
    // rest tool. The tool gets its value before EnterRest runs.
    if (command == Command::BarRest && mode != Caret::None) {
        NoteRestTool* const tool = NoteRestTool::GetChosen(owner);
        if (!tool) return;
        tool->ApplySpec(ItemCreateSpec::FromSwitches(UserProperty::Rest, 2));
        owner.ExecuteCommand(Command::EnterRest, 0);
        return;
    }
    const std::vector<ItemCreateSpec> values = GetKeypadValues(command);
    // A command without values leaves the remembered ones as they are. The two rest branches above
    // return earlier, so what they enter is not remembered.
    if (!values.empty()) LastKeypadValues() = values;
    for (const ItemCreateSpec& value : values)
        ApplyItemCreateSpec(view, value);
}

} // namespace

bool ChangesItems(int command) {
    // These three have no keypad value and do not count as starting note input, so they have to be
    // named.
    constexpr int tools[] = {Command::InputNotes, Command::Paste, Command::ZoomTool};
    return std::find(std::begin(tools), std::end(tools), command) != std::end(tools) ||
           StartsNoteInput(command) || !GetKeypadValues(command).empty();
}

// Chosen again, a value would be taken away where it is there already.
void ApplyKeypadAgain(ScoreView& view) {
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (!selection.GetFirst(view.GetPart())) return view.ShowNothingSelected();
    for (const ItemCreateSpec& value : LastKeypadValues()) {
        // Read again for each value, since applying the one before can change what the notes have
        // in common.
        const ItemCreateSpec present =
            selection.GetCommonProperties(view.GetPart()).GetValue(value.Id());
        // Switches are there when all their bits are: 6 contains 2 but not 8. Other values must be
        // equal, so a note with two dots does not count as having one.
        const bool isThere =
            !present.IsEmpty() && (value.GetKind() == ItemCreateSpec::Kind::Switches
                                       ? (present.AsInt() & value.AsInt()) == value.AsInt()
                                       : present.AsInt() == value.AsInt());
        if (!isThere) ApplyItemCreateSpec(view, value);
    }
}

// Does not pass through RunItemCommand, so ApplyKeypadAgain will not repeat it.
void MakeNotesOfRests(ScoreView& view) {
    ApplyItemCreateSpec(view, ItemCreateSpec::FromSwitches(UserProperty::IsNote, 1));
}

// With a selection, the caret goes after it; with none, a caret that is entering notes moves one
// step right. With neither, it returns before an edit is begun.
void PutCaretAfterSelection(ScoreView& view) {
    const bool isSelected = view.GetFirstSelected() != nullptr;
    const bool hasCaret = view.GetOwner().GetInputMode() == Caret::NoteInput;
    if (!isSelected && !hasCaret) return;
    {
        // The block closes this edit before the focus policy is applied.
        const ScopedEdit edit = view.BeginEdit(Texts::PlaceCaret);
        if (!isSelected) {
            CaretMover(view).Move(CaretMover::Step::Right, true, edit);
        } else {
            StartNoteInput(view, edit);
            // An empty bar is no longer selected: notes go to its start.
            if (!view.GetMusic().GetSelectionList().IsEmpty())
                CaretMover(view).PlaceAt(CaretMover::Where::AfterSelection, edit);
        }
    }
    view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
}

// When note input begins, the user sees where the first letter will go. With nothing selected, note
// values begin it in sight.
void DoItemCommand(ScoreView& view, int command) {
    const ScoreViewOwner& owner = view.GetOwner();
    // Taken before the command runs, while the test after it reads the new mode through the same
    // reference. The view is moved just when the command itself brought the caret.
    const bool hadCaret = owner.GetInputMode() != Caret::None;
    const bool mayBeElsewhere =
        command == Command::InputNotes || view.GetFirstSelected() || !FindFirstInSight(view);
    RunItemCommand(view, command);
    if (mayBeElsewhere && !hadCaret && owner.GetInputMode() != Caret::None)
        view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
}

bool IsKeypadButton(int command) {
    return command >= Command::Keypad0 && command <= Command::KeypadRightButton;
}

void PressKeypadButton(ScoreView& view, int command) {
    ScoreViewOwner& owner = view.GetOwner();
    // The button commands must be numbered without gaps, as the difference is the index of the
    // button: Keypad0 gives 0 and the one after it 1. A negative meaning stands for a button with
    // nothing to do.
    const int meaning = owner.GetKeypadCommand(command - Command::Keypad0);
    if (meaning == Command::FirstKeypadPage || meaning == Command::NextKeypadPage)
        owner.ExecuteCommand(meaning, 0);
    else if (meaning >= 0)
        DoItemCommand(view, meaning);
}
