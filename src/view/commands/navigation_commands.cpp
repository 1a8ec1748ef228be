/*
 * Turns command numbers into moves of the selection, the caret or the view. Zoom commands are told
 * by their range of numbers; the others stand in a table that gives each a function and says
 * whether note input ends first. DoNavigationCommand is the gate: it lets zoom through at once,
 * drops the rest while the mouse is editing or playback forbids them, then leaves note input where
 * the table asks for it, and runs the function. The helpers choose between CaretMover,
 * ScoreNavigator and the focus policies by input mode, tablature and kind of selection.
 */
#include "view/commands/navigation_commands.h"

#include "commands/command.h"
#include "commands/command_table.h"
#include "score/bars/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/commands/fret_entry.h"
#include "view/commands/score_navigator.h"
#include "view/edit/caret_mover.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/focus/navigation_policies.h"
#include "view/focus/zoom_levels.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <iterator>

namespace {

using Way = ScoreNavigator::Way;
using Items = ScoreNavigator::Items;
using Direction = SelectionMover::Direction;

// The edit is opened before the step and handed on, so whatever the caret's move changes is
// recorded under this one name.
void MoveCaret(ScoreView& view, CaretMover::Step step) {
    const ScopedEdit edit = view.BeginEdit(Texts::MoveSelection);
    CaretMover(view).Move(step, true, edit);
}

// Where it began at a bar rest, nothing is selected: the keys go on from there all the same.
void LeaveNoteInput(ScoreView& view) {
    // Asked before StopNoteInput, while the input mode and its caret still hold. A selection that
    // is there already is left as it is.
    if (view.GetOwner().GetInputMode() == Caret::NoteInput &&
        view.GetMusic().GetSelectionList().IsEmpty())
        SelectAtCaret(view);
    StopNoteInput(view);
}

// Left and right: along the notes, or the caret.
void GoSideways(ScoreView& view, Direction direction, int count) {
    // On tablature the caret takes one step for each call, whatever the count, and note input goes
    // on.
    if (IsWritingTablature(view))
        return MoveCaret(view, direction == Direction::Left ? CaretMover::Step::Left
                                                            : CaretMover::Step::Right);
    // The note just typed stays selected.
    const bool onlyStops =
        direction == Direction::Left && view.GetOwner().GetInputMode() == Caret::NoteInput;
    // The mode had to be read above this call, which ends it. Left with a count of 3 during note
    // input only stops the input, and the next Left moves; Right stops it and moves in the same
    // press.
    LeaveNoteInput(view);
    if (onlyStops) return;
    ScoreNavigator(view).MoveByKey(direction, false, count);
}

// With the caret on a string, to the next one: notes that were typed stay where they are.
void GoVertically(ScoreView& view, bool upwards, bool isLarge) {
    // Three cases: a small step on tablature during note input moves the caret by a string; any
    // other step on tablature goes to the navigator as a small one, even if a large one was asked
    // for; elsewhere isLarge is passed on as it came.
    const bool isOnTab = IsWritingTablature(view);
    if (isOnTab && !isLarge && view.GetOwner().GetInputMode() == Caret::NoteInput)
        return MoveCaret(view,
                         upwards ? CaretMover::Step::NextString : CaretMover::Step::PreviousString);
    ScoreNavigator(view).MoveVertically(upwards, isLarge && !isOnTab);
}

// The two paths use different arguments. For a passage isLarge counts and fromSelectedNote is
// ignored; for anything else it is the other way round, so the octave commands step through the
// chord there, just without starting from the selected note.
void StepNotes(ScoreView& view, bool upwards, int count, bool fromSelectedNote, bool isLarge) {
    ScoreNavigator navigator(view);
    if (view.GetMusic().GetSelectionList().IsRange())
        navigator.MoveByKey(upwards ? Direction::Up : Direction::Down, isLarge, count);
    else
        navigator.StepChordNote(upwards, count, fromSelectedNote);
}

// Without a passage nothing happens, and no message is shown. keepsBelow tells the plain commands
// from those that extend; the false before it is the argument that Nudge sets.
void MovePassage(ScoreView& view, bool upwards, int count, bool isLarge, bool keepsBelow) {
    if (view.GetMusic().GetSelectionList().IsRange())
        ScoreNavigator(view).MoveByKey(upwards ? Direction::Up : Direction::Down, isLarge, count,
                                       false, keepsBelow);
}

// The true at the end sets this apart from the other calls of MoveByKey here, which leave that
// argument at its default or pass false.
void Nudge(ScoreView& view, Direction direction, int count, bool isLarge) {
    ScoreNavigator(view).MoveByKey(direction, isLarge, count, true);
}

// In pages or screens, positive to the right and upwards. The count is multiplied into a single
// shift: UpALittle with a count of 3 gives 3 * 0.25 = 0.75 in one go, not three moves.
void ShiftPages(ScoreView& view, float across, float up) {
    view.ApplyFocusPolicy(std::make_unique<PageShiftNavigationFocusPolicy>(across, up));
}

// Only the signs matter to the callers: -1 across is the first page and 1 the last, 1 up is the
// top and -1 the bottom. The direction that is not meant gets 0.
void GoToEdge(ScoreView& view, int across, int up) {
    view.ApplyFocusPolicy(std::make_unique<PageAbsoluteNavigationFocusPolicy>(across, up));
}

// endsNoteInput is acted on before run is called, so a function that must see the input mode
// itself needs false here. The count that run receives is at least 1. The lambdas capture nothing,
// which lets them turn into plain function pointers and the table be constexpr.
struct NavigationCommand {
    int command;
    bool endsNoteInput;
    void (*run)(ScoreView& view, int count);
};

// Searched from the top, so the order is free as long as no command stands here twice; the first
// would win. MoveOrSelectLeft and MoveOrSelectRight must keep false: GoSideways asks for the mode
// and would find it ended. Rows whose lambda leaves the int unnamed move once, however often the
// key was repeated.
constexpr NavigationCommand kNavigationCommands[] = {
    {Command::CaretABarLeft, false,
     [](ScoreView& v, int) { ScoreNavigator(v).StepBar(Way::Back); }},
    {Command::CaretABarRight, false, [](ScoreView& v, int) { ScoreNavigator(v).StepBar(Way::On); }},
    {Command::ExtendSelectionLeft, true,
     [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByNote(Way::Back, n); }},
    {Command::ExtendSelectionRight, true,
     [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByNote(Way::On, n); }},
    {Command::ExtendSelectionLeftByABar, true,
     [](ScoreView& v, int) { ScoreNavigator(v).ExtendByBar(Way::Back); }},
    {Command::ExtendSelectionRightByABar, true,
     [](ScoreView& v, int) { ScoreNavigator(v).ExtendByBar(Way::On); }},
    {Command::NoteAboveInChord, false,
     [](ScoreView& v, int n) { StepNotes(v, true, n, true, false); }},
    {Command::NoteBelowInChord, false,
     [](ScoreView& v, int n) { StepNotes(v, false, n, true, false); }},
    {Command::ExtendSelectionUpAStave, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByStave(true, n); }},
    {Command::ExtendSelectionDownAStave, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByStave(false, n); }},
    {Command::SelectFirstObject, true,
     [](ScoreView& v, int) { ScoreNavigator(v).SelectFirstOrLastItem(true); }},
    {Command::SelectLastObject, true,
     [](ScoreView& v, int) { ScoreNavigator(v).SelectFirstOrLastItem(false); }},
    {Command::ExtendSelectionLeftByANote, true,
     [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByNote(Way::Back, n); }},
    {Command::ExtendSelectionRightByANote, true,
     [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByNote(Way::On, n); }},
    {Command::MoveUp, false, [](ScoreView& v, int) { GoVertically(v, true, false); }},
    {Command::MoveDown, false, [](ScoreView& v, int) { GoVertically(v, false, false); }},
    {Command::MoveUpALot, false, [](ScoreView& v, int) { GoVertically(v, true, true); }},
    {Command::MoveDownALot, false, [](ScoreView& v, int) { GoVertically(v, false, true); }},
    {Command::MoveOrSelectLeft, false,
     [](ScoreView& v, int n) { GoSideways(v, Direction::Left, n); }},
    {Command::NudgeLeft, false, [](ScoreView& v, int n) { Nudge(v, Direction::Left, n, false); }},
    {Command::MoveOrSelectRight, false,
     [](ScoreView& v, int n) { GoSideways(v, Direction::Right, n); }},
    {Command::NudgeRight, false, [](ScoreView& v, int n) { Nudge(v, Direction::Right, n, false); }},
    {Command::MoveLeftALot, true,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveByKey(Direction::Left, true, n); }},
    {Command::NudgeLeftALot, false,
     [](ScoreView& v, int n) { Nudge(v, Direction::Left, n, true); }},
    {Command::MoveRightALot, true,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveByKey(Direction::Right, true, n); }},
    {Command::NudgeRightALot, false,
     [](ScoreView& v, int n) { Nudge(v, Direction::Right, n, true); }},
    {Command::UpAScreen, false, [](ScoreView& v, int n) { ShiftPages(v, 0, n); }},
    {Command::DownAScreen, false, [](ScoreView& v, int n) { ShiftPages(v, 0, -n); }},
    {Command::LeftAPage, false, [](ScoreView& v, int n) { ShiftPages(v, -n, 0); }},
    {Command::RightAPage, false, [](ScoreView& v, int n) { ShiftPages(v, n, 0); }},
    {Command::FirstPage, false, [](ScoreView& v, int) { GoToEdge(v, -1, 0); }},
    {Command::LastPage, false, [](ScoreView& v, int) { GoToEdge(v, 1, 0); }},
    {Command::TopOfPage, false, [](ScoreView& v, int) { GoToEdge(v, 0, 1); }},
    {Command::BottomOfPage, false, [](ScoreView& v, int) { GoToEdge(v, 0, -1); }},
    {Command::NextObject, true,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveToItem(Way::On, n, Items::All); }},
    {Command::PreviousObject, true,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveToItem(Way::Back, n, Items::All); }},
    {Command::MovePassageUpAndExtend, false,
     [](ScoreView& v, int n) { MovePassage(v, true, n, false, true); }},
    {Command::MovePassageDownAndExtend, false,
     [](ScoreView& v, int n) { MovePassage(v, false, n, false, true); }},
    {Command::MovePassageUpAnOctaveAndExtend, false,
     [](ScoreView& v, int n) { MovePassage(v, true, n, true, true); }},
    {Command::MovePassageDownAnOctaveAndExtend, false,
     [](ScoreView& v, int n) { MovePassage(v, false, n, true, true); }},
    {Command::MovePassageUp, false,
     [](ScoreView& v, int n) { MovePassage(v, true, n, false, false); }},
    {Command::MovePassageDown, false,
     [](ScoreView& v, int n) { MovePassage(v, false, n, false, false); }},
    {Command::MovePassageUpAnOctave, false,
     [](ScoreView& v, int n) { StepNotes(v, true, n, false, true); }},
    {Command::MovePassageDownAnOctave, false,
     [](ScoreView& v, int n) { StepNotes(v, false, n, false, true); }},
    {Command::NextNoteOrObject, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveToNoteOrItem(Way::On, n); }},
    {Command::PreviousNoteOrObject, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveToNoteOrItem(Way::Back, n); }},
    {Command::UpALittle, false, [](ScoreView& v, int n) { ShiftPages(v, 0, n * 0.25F); }},
    {Command::DownALittle, false, [](ScoreView& v, int n) { ShiftPages(v, 0, n * -0.25F); }},
    {Command::LeftALittle, false, [](ScoreView& v, int n) { ShiftPages(v, n * -0.25F, 0); }},
    {Command::RightALittle, false, [](ScoreView& v, int n) { ShiftPages(v, n * 0.25F, 0); }},
};

// Relies on the zoom commands being numbered without a gap, the fixed levels first and the fitting
// ones last. A command put between them would be taken for a zoom.
bool IsZoomCommand(int command) {
    return command >= Command::Zoom12 && command <= Command::FitTextWidth;
}

// Both halves go by distance from their first command. FitPageWidth becomes mode 1 and the one
// after it mode 2, so the commands must keep the order of ZoomSetting::Mode; Zoom12 takes entry 0
// of kZoomLevels, which must keep the order of the commands. A fixed level leaves the mode at its
// default.
void DoZoomCommand(ScoreView& view, int command) {
    ZoomSetting zoom;
    if (command >= Command::FitPageWidth)
        zoom.mode = static_cast<ZoomSetting::Mode>(command - Command::FitPageWidth + 1);
    else
        zoom.requested = zoom.factor = kZoomLevels[command - Command::Zoom12];
    view.ZoomTo(zoom);
}

// Null for a number that is not in the table, zoom commands included.
const NavigationCommand* FindNavigationCommand(int command) {
    const auto found =
        std::find_if(std::begin(kNavigationCommands), std::end(kNavigationCommands),
                     [command](const NavigationCommand& each) { return each.command == command; });
    return found == std::end(kNavigationCommands) ? nullptr : found;
}

} // namespace

// To be asked before DoNavigationCommand, which takes the table entry for granted and dereferences
// it.
bool IsNavigationCommand(int command) {
    return IsZoomCommand(command) || FindNavigationCommand(command);
}

void DoNavigationCommand(ScoreView& view, int command, int repeat) {
    // Ahead of the checks below, so zooming works during playback and in the middle of a mouse
    // edit, and never ends note input.
    if (IsZoomCommand(command)) return DoZoomCommand(view, command);
    const NavigationCommand& found = *FindNavigationCommand(command);
    const bool isBusy = view.GetMouseEditor().GetState() != ScoreViewMouseEditor::Idle;
    // The command table is asked first; a command that it allows during playback goes on without a
    // look at the player.
    const bool isRefused =
        !CommandTable::Get().RunsDuringPlayback(command) && view.GetOwner().IsPlaybackActive();
    if (isBusy || isRefused) return;
    // Only after the refusals, so that a key that is dropped does not end note input either.
    if (found.endsNoteInput) LeaveNoteInput(view);
    // A repeat of 0 or less counts as one press. The page shifts multiply by it, so 0 would move
    // nothing and a negative number would go the wrong way.
    found.run(view, std::max(repeat, 1));
}
