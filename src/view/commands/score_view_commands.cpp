/*
 * Turns command numbers, key presses, key releases and media-key codes into actions on a score
 * view. A constant table pairs commands with functions; FindRun looks there first and then asks a
 * chain of predicates for whole families of commands, such as filters and tools. DoViewCommand is
 * where the paths meet: it checks whether the command may run, offers it to the text editor,
 * interrupts or commits an open text, and then runs it in the view or passes it to the owner. The
 * key handlers translate a key into a command first, and HandleViewKeyDown settles some commands
 * before they get that far.
 */
#include "view/commands/score_view_commands.h"

#include "commands/command.h"
#include "commands/command_table.h"
#include "core/logging/file_logger.h"
#include "core/resources/res_id.h"
#include "platform/keys.h"
#include "score/bars/changed_bars.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "texts/tool_windows.h"
#include "view/commands/chord_symbol_command.h"
#include "view/commands/clipboard_commands.h"
#include "view/commands/display_commands.h"
#include "view/commands/edit_commands.h"
#include "view/commands/filter_commands.h"
#include "view/commands/item_commands.h"
#include "view/commands/layout_commands.h"
#include "view/commands/line_commands.h"
#include "view/commands/navigation_commands.h"
#include "view/commands/notation_commands.h"
#include "view/commands/note_step_commands.h"
#include "view/commands/number_entry.h"
#include "view/commands/picture_commands.h"
#include "view/commands/selection_commands.h"
#include "view/commands/stave_commands.h"
#include "view/commands/take_back_note.h"
#include "view/commands/text_commands.h"
#include "view/commands/tool_commands.h"
#include "view/commands/visibility_commands.h"
#include "view/commands/voice_commands.h"
#include "view/edit/context_menu.h"
#include "view/focus/goto_policies.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/scroll_behaviour.h"
#include "view/text/score_view_text.h"
#include "view/tools/tool.h"

#include <algorithm>
#include <iterator>

namespace {

// The functions take the view alone, so a command that needs a further value, such as a direction
// or a voice, has a lambda in its row that fixes the value.
struct ViewCommand {
    int command;
    void (*run)(ScoreView& view);
};

// What its key does. Menus and buttons go to the owner instead.
void ExtendLineOrPlay(ScoreView& view) {
    // Playback is asked about first: while it is active, the key reaches PlayOrStop and no line is
    // lengthened. Otherwise PlayOrStop follows only when ExtendLine returns false.
    ScoreViewOwner& owner = view.GetOwner();
    if (owner.IsPlaybackActive() || !ExtendLine(view, true))
        owner.ExecuteCommand(Command::PlayOrStop, 0);
}

// Another spelling of the notes; a text that is selected alone is edited.
void EditTextOrRespell(ScoreView& view) {
    // The text editor has the first try. Notes are respelled only when EditSelection returns
    // false, so one key press doesn't do both.
    if (!view.GetTextEditor().EditSelection()) RespellSelection(view);
}

// Whether the view follows what is edited.
void ToggleLockedView(ScoreView& view) {
    // A reference, so that the flip changes the owner's setting and not a copy. No edit is begun
    // for it, unlike in ToggleLivePlayback, which changes the music.
    bool& isLocked = view.GetOwner().GetScrollBehaviour().lockView;
    isLocked = !isLocked;
}

// Notes that were recorded sound as they were played, or as they are written.
void ToggleLivePlayback(ScoreView& view) {
    Music& music = view.GetMusic();
    const ScopedEdit edit(music, ResId(Texts::SwitchLivePlayback));
    PlayingOptions& options = music.GetPlaybackData().options;
    options.SetLiveMode(!options.GetLiveMode(), edit);
    // Has to come while the edit is still open, as the mark goes into that edit's own record of
    // changes.
    edit.Changes().SetPlaybackChanged();
}

void GoToPlaybackLine(ScoreView& view) {
    // Without a playback place nothing happens, and no message is shown.
    if (const BarPlace* const place = view.GetPlaybackPlace())
        view.ApplyFocusPolicy(std::make_unique<GotoPlaybackPosFocusPolicy>(*place));
}

// FindViewCommand takes the first row that matches, so a second row for the same command would
// never run. Two commands may share a function, as AllVoices and AllVoicesButton do. Voices count
// from 0: Voice1Button passes 0, and ExchangeVoices2And4 passes 1 and 3. A row here also wins over
// the families that FindRun asks about afterwards.
constexpr ViewCommand kViewCommands[] = {
    {Command::Undo, UndoEdit},
    {Command::Redo, RedoEdit},
    {Command::Delete, DeleteSelection},
    {Command::AddBarAtEnd, AddBarAtEnd},
    {Command::HitPoint, AddHitPoint},
    {Command::Copy, CopySelection},
    {Command::Cut, CutSelection},
    {Command::SelectGraphic, StartGraphicSelection},
    {Command::ZoomOut, [](ScoreView& view) { view.ZoomOneStep(false); }},
    {Command::ZoomIn, [](ScoreView& view) { view.ZoomOneStep(true); }},
    {Command::SelectAll, SelectAll},
    {Command::EditText, EditSelectedText},
    {Command::Repeat, RepeatSelection},
    {Command::ResetBeamGroups, ResetBeamGroups},
    {Command::LockLayout, LockLayout},
    {Command::UnlockLayout, UnlockLayout},
    {Command::MakeIntoPage, MakeIntoPage},
    {Command::HideEmptyStaves, HideEmptyStaves},
    {Command::ExtraStaveAbove, [](ScoreView& view) { AddExtraStave(view, false); }},
    {Command::ExtraStaveBelow, [](ScoreView& view) { AddExtraStave(view, true); }},
    {Command::OssiaAbove, [](ScoreView& view) { AddOssia(view, false); }},
    {Command::OssiaBelow, [](ScoreView& view) { AddOssia(view, true); }},
    {Command::ResetNoteSpacing, ResetNoteSpacing},
    {Command::RespellNotesUpwards, RespellSelection},
    {Command::RespellNotesDownwards, RespellSelection},
    {Command::AddSlurArc, AddSlurArc},
    {Command::ResetStemsAndBeams, ResetStemsAndBeams},
    {Command::SplitSystem, SplitSystem},
    {Command::MakeIntoSystem, MakeIntoSystem},
    {Command::SystemBreakOrText, ToggleSystemBreak},
    {Command::PageBreak, TogglePageBreak},
    {Command::TransposingScore, ToggleTransposingScore},
    {Command::LayoutMarks, ToggleLayoutMarks},
    {Command::AlignInARow, [](ScoreView& view) { AlignSelection(view, true); }},
    {Command::AlignInAColumn, [](ScoreView& view) { AlignSelection(view, false); }},
    {Command::ResetPosition, ResetPositionOfSelection},
    {Command::ResetDesign, ResetDesignOfSelection},
    {Command::ContextMenu, ShowMenuAtSelection},
    {Command::SelectNone, SelectNone},
    {Command::MoveToStaveBelow, [](ScoreView& view) { MoveNotesToStave(view, CrossStave::Below); }},
    {Command::MoveToStaveAbove, [](ScoreView& view) { MoveNotesToStave(view, CrossStave::Above); }},
    {Command::Play, ExtendLineOrPlay},
    {Command::MoveToOriginalStave,
     [](ScoreView& view) { MoveNotesToStave(view, CrossStave::Own); }},
    {Command::ShowMultirests, ToggleMultirests},
    {Command::SplitMultirest, SplitMultirest},
    {Command::Flip, FlipSelection},
    {Command::HideOrShow, ToggleSelectionHidden},
    {Command::ShowInParts,
     [](ScoreView& view) { SetSelectionVisibility(view, ItemVisibility::PartsOnly); }},
    {Command::ShowInScore,
     [](ScoreView& view) { SetSelectionVisibility(view, ItemVisibility::ScoreOnly); }},
    {Command::SelectMore, SelectMore},
    {Command::ExtendLineToNote, ShortenLine},
    {Command::ExchangeVoices1And2, [](ScoreView& view) { ExchangeVoices(view, 0, 1); }},
    {Command::ExchangeVoices1And3, [](ScoreView& view) { ExchangeVoices(view, 0, 2); }},
    {Command::ExchangeVoices1And4, [](ScoreView& view) { ExchangeVoices(view, 0, 3); }},
    {Command::ExchangeVoices2And3, [](ScoreView& view) { ExchangeVoices(view, 1, 2); }},
    {Command::ExchangeVoices2And4, [](ScoreView& view) { ExchangeVoices(view, 1, 3); }},
    {Command::ExchangeVoices3And4, [](ScoreView& view) { ExchangeVoices(view, 2, 3); }},
    {Command::ResetNotesOrText, EditTextOrRespell},
    {Command::ResetSpaceAboveStave, ResetSpaceAboveStaves},
    {Command::ResetSpaceBelowStave, ResetSpaceBelowStaves},
    {Command::ApplyKeypadAgain, ApplyKeypadAgain},
    {Command::ClearArticulations, ClearArticulations},
    {Command::Duplet, [](ScoreView& view) { MakeQuickTuplet(view, 2); }},
    {Command::Triplet, [](ScoreView& view) { MakeQuickTuplet(view, 3); }},
    {Command::Quadruplet, [](ScoreView& view) { MakeQuickTuplet(view, 4); }},
    {Command::Quintuplet, [](ScoreView& view) { MakeQuickTuplet(view, 5); }},
    {Command::Sextuplet, [](ScoreView& view) { MakeQuickTuplet(view, 6); }},
    {Command::Septuplet, [](ScoreView& view) { MakeQuickTuplet(view, 7); }},
    {Command::Octuplet, [](ScoreView& view) { MakeQuickTuplet(view, 8); }},
    {Command::Nonuplet, [](ScoreView& view) { MakeQuickTuplet(view, 9); }},
    {Command::StepObjectsUp, [](ScoreView& view) { StepSelectedNotes(view, true); }},
    {Command::StepObjectsDown, [](ScoreView& view) { StepSelectedNotes(view, false); }},
    {Command::SelectBar, SelectSystemPassage},
    {Command::AllVoices, PutIntoAllVoices},
    {Command::KeepBarsTogether, KeepBarsTogether},
    {Command::Colour, ChooseColour},
    {Command::LivePlayback, ToggleLivePlayback},
    {Command::ReapplyColour, ReapplyColour},
    {Command::ReinputPitches, ToggleRepitching},
    {Command::RedoTablatureFingering, RedoTablatureFingering},
    {Command::AllVoicesButton, PutIntoAllVoices},
    {Command::Voice1Button, [](ScoreView& view) { ToggleVoice(view, 0); }},
    {Command::Voice2Button, [](ScoreView& view) { ToggleVoice(view, 1); }},
    {Command::Voice3Button, [](ScoreView& view) { ToggleVoice(view, 2); }},
    {Command::Voice4Button, [](ScoreView& view) { ToggleVoice(view, 3); }},
    {Command::ZoomInWithKeypad, [](ScoreView& view) { view.ZoomOneStep(true); }},
    {Command::ChordSymbolFromNotes, NameSelectedChord},
    {Command::FocusOnStaves, ToggleFocusOnStaves},
    {Command::ShowInAll,
     [](ScoreView& view) { SetSelectionVisibility(view, ItemVisibility::Shown, true); }},
    {Command::GoToPlaybackLine, GoToPlaybackLine},
    {Command::GoToSelection,
     [](ScoreView& view) {
         // Start is named here, while the row for the end of the selection relies on the policy's
         // default argument.
         view.ApplyFocusPolicy(
             std::make_unique<GotoSelectionFocusPolicy>(GotoSelectionFocusPolicy::Start));
     }},
    {Command::GoToEndOfSelection,
     [](ScoreView& view) { view.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>()); }},
    {Command::LockView, ToggleLockedView},
    {Command::ResetDesignInAllParts, ResetDesignInAllParts},
    {Command::ResetPositionInAllParts, ResetPositionInAllParts},
    {Command::ExtendLineToNextNote, [](ScoreView& view) { ExtendLine(view, true); }},
    {Command::SystemBreak, ToggleSystemBreak},
    {Command::NoteInPlaceOfRest, MakeNotesOfRests},
    {Command::CaretAfterSelection, PutCaretAfterSelection},
};

const ViewCommand* FindViewCommand(int command) {
    // Compares the command field of each row by projection. The result points into a constant
    // table, so it stays valid as long as the program runs; null means that no row has the
    // command.
    const auto* const found = std::ranges::find(kViewCommands, command, &ViewCommand::command);
    return found == std::end(kViewCommands) ? nullptr : found;
}

using Run = void (*)(ScoreView& view, int command);

// What views do for a command. Null: they leave it to the main window.
Run FindRun(int command) {
    // Run is a plain function pointer, so the lambda can't capture the row and looks it up again
    // by number. That lookup finds a row only if the caller passes the number it gave to FindRun,
    // as DoViewCommand does.
    if (FindViewCommand(command))
        return [](ScoreView& view, int number) { FindViewCommand(number)->run(view); };
    // From here on the order decides: a command that two predicates accept goes to the first of
    // them.
    if (IsNumberCommand(command)) return EnterNumberByCommand;
    if (IsFilterCommand(command)) return DoFilterCommand;
    // A command that comes by number has no key repeat, so it moves once. HandleViewKeyDown calls
    // DoNavigationCommand itself when it has a repeat count to pass on.
    if (IsNavigationCommand(command))
        return [](ScoreView& view, int number) { DoNavigationCommand(view, number, 1); };
    if (IsToolCommand(command)) return DoToolCommand;
    if (IsKeypadButton(command)) return PressKeypadButton;
    if (ChangesItems(command)) return DoItemCommand;
    return nullptr;
}

} // namespace

bool IsViewCommand(int command) {
    // Asks the function that DoViewCommand runs from, so the two can't disagree about which
    // commands belong to views. Whether the command is enabled at the moment plays no part.
    return FindRun(command) != nullptr;
}

// The order matters: a refused command changes nothing, the text editor is asked before its text
// is closed, and the text is committed before the command reaches the score. For the view's own
// commands true means only that the function was called, as a Run returns nothing.
bool DoViewCommand(ScoreView& view, int command, int argument) {
    ScoreViewOwner& owner = view.GetOwner();
    // Logged before the checks, so refused commands appear in the log as well.
    LogLine(u"command") << CommandTable::Get().GetCommandName(command);
    if (!owner.IsCommandEnabled(command)) return false;
    // Key releases and media keys are held back here too, since their handlers come through this
    // function.
    if (view.IsPlayingThisScore() && !CommandTable::Get().RunsDuringPlayback(command)) return false;
    ScoreViewText& text = view.GetTextEditor();
    if (text.DoCommand(command)) return true;
    if (text.IsEditing() && CommandTable::Get().KeepsTextOpen(command)) {
        bool isDone = false;
        // The nested call goes through all checks again and hands its result out through isDone.
        // It relies on IsEditing being false inside Interrupt: were it still true, the call could
        // end up here again without end.
        text.Interrupt([&] { isDone = DoViewCommand(view, command, argument); });
        return isDone;
    }
    // Reached by the commands that don't keep a text open, including those that go to the owner
    // below.
    view.CommitTextEdit();
    const Run run = FindRun(command);
    // Only the owner gets the argument; functions of the view see just the command number.
    if (!run) return owner.ExecuteCommand(command, argument);
    run(view, command);
    return true;
}

// Characters may need Ctrl and Alt together.
bool IsShortcutWhileTyping(const ScoreView& view, KeyCode key) {
    // With Ctrl these are the usual editing keys of a text field, so they are left to it. The test
    // further down doesn't ask which of Ctrl and Alt is held, so Alt+C is left out as well as
    // Ctrl+C.
    constexpr int ofFields[] = {'A', 'C', 'V', 'X', 'Y', 'Z'};
    const int code = key.GetKey();
    const bool isFunctionKey = code >= VK_F1 && code <= VK_F24;
    // Digits count as letters here. Windows gives these keys the codes of the capital letters and
    // digits, whatever case is typed.
    const bool isLetter = (code >= 'A' && code <= 'Z') || (code >= '0' && code <= '9');
    // The two flags must differ, so exactly one of Ctrl and Alt is held: Ctrl+S passes, but plain
    // S and Ctrl+Alt+S don't.
    const bool isShortcut =
        isLetter && key.IsCtrl() != key.IsAlt() &&
        std::find(std::begin(ofFields), std::end(ofFields), code) == std::end(ofFields);
    // Function keys need no Ctrl or Alt, as they write no character. Either kind must also have a
    // command; a number below 0 means that the key has none.
    return (isFunctionKey || isShortcut) && view.GetOwner().GetKeyPressCommand(key) >= 0;
}

// Whoever chose a text and hasn't clicked yet would write notes with it.
static bool IsMeantForText(const ScoreView& view, KeyCode key) {
    const Tool* const tool = view.GetOwner().GetTool();
    const int code = key.GetKey();
    const bool isCharacter = (code >= 'A' && code <= 'Z') || (code >= '0' && code <= '9');
    // Only letters and digits without Ctrl and Alt are held back, so shortcuts still work while
    // the tool waits. With no tool the answer is false.
    return tool && tool->AwaitsTyping() && isCharacter && !key.IsCtrl() && !key.IsAlt();
}

// Finds the command in stages: a fret first, then the owner's keys, then a change of meaning for
// the key that breaks systems. Once a command is found the result is false, even if DoViewCommand
// refuses it, so the key of a disabled command goes no further.
bool HandleViewKeyDown(ScoreView& view, KeyCode key, int repeat) {
    if (IsMeantForText(view, key)) {
        view.ShowTextMessage(Texts::ClickWhereTextStarts);
        return false;
    }
    // A fret wins over the owner's command for the same key. While a text is edited no fret is
    // looked for, and -1 sends the key on to the owner's table.
    const int fret = view.GetTextEditor().IsEditing() ? -1 : FindFretCommand(view, key);
    int command = fret >= 0 ? fret : view.GetOwner().GetKeyPressCommand(key);
    // Nothing has been changed up to here: a key without a command leaves an open text open and
    // goes on to others.
    if (command < 0) return true;
    // The key that ends systems has something to do for texts and notes, too.
    if (command == Command::SystemBreakOrText && !IsBarlineSelected(view))
        command = Command::ResetNotesOrText;
    // The command may be the replaced one by now. If the text editor doesn't take
    // ResetNotesOrText, it ends in EditTextOrRespell.
    if (view.GetTextEditor().DoCommand(command)) return false;
    // Has to come before the commit below, which would close the text that such a command leaves
    // open. DoViewCommand interrupts the text instead.
    if (CommandTable::Get().KeepsTextOpen(command)) {
        DoViewCommand(view, command);
        return false;
    }
    view.CommitTextEdit();
    // Looks at the key as well as the command, so a Delete that comes from another key doesn't
    // take back a note.
    const bool isBackspace = key.GetValue() == VK_BACK && command == Command::Delete;
    // When TakeBackNote returns false, the key goes on as an ordinary Delete. While this score is
    // playing it isn't tried, and DoViewCommand decides whether Delete may run.
    if (isBackspace && !view.IsPlayingThisScore() && TakeBackNote(view)) return false;
    if (IsNavigationCommand(command))
        DoNavigationCommand(view, command, repeat);
    else
        DoViewCommand(view, command);
    return false;
}

// Releases have their own mapping in the owner, and their commands go straight to DoViewCommand,
// without the fret and Backspace steps of a key press. The result means the same as there.
bool HandleViewKeyUp(ScoreView& view, KeyCode key) {
    const int command = view.GetOwner().GetKeyReleaseCommand(key);
    if (command < 0) return true;
    DoViewCommand(view, command);
    return false;
}

// The result is the reverse of the key handlers': true means that the code is in the table, even
// if DoViewCommand refused the command.
bool HandleViewAppCommand(ScoreView& view, int appCommand) {
    struct AppCommand {
        int appCommand;
        int command;
    };
    // By the platform's codes of media and editing keys.
    constexpr AppCommand commands[] = {
        {13, Command::Stop},      {14, Command::Play},     {27, Command::Help},
        {28, Command::Find},      {29, Command::NewScore}, {30, Command::Open},
        {31, Command::CloseView}, {32, Command::Save},     {33, Command::Print},
        {34, Command::Undo},      {35, Command::Redo},     {36, Command::Copy},
        {37, Command::Cut},       {38, Command::Paste},    {46, Command::Play},
    };
    // Codes occur once each, while commands may repeat: 14 and 46 both run Play. A code that isn't
    // listed does nothing and gives false.
    for (const AppCommand& each : commands) {
        if (each.appCommand != appCommand) continue;
        DoViewCommand(view, each.command);
        return true;
    }
    return false;
}
