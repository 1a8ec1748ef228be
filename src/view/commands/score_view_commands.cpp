#include "view/commands/score_view_commands.h"

#include "score/item.h"
#include "view/commands/clipboard_commands.h"
#include "view/commands/display_commands.h"
#include "view/commands/edit_commands.h"
#include "view/commands/filter_commands.h"
#include "view/commands/item_commands.h"
#include "view/commands/layout_commands.h"
#include "view/commands/line_commands.h"
#include "view/commands/navigation_commands.h"
#include "view/commands/number_entry.h"
#include "view/commands/selection_commands.h"
#include "view/commands/text_commands.h"
#include "view/commands/tool_commands.h"
#include "view/commands/visibility_commands.h"
#include "view/commands/voice_commands.h"
#include "view/focus/goto_policies.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"

#include <algorithm>
#include <iterator>

namespace {

struct ViewCommand {
    int command;
    void (*run)(ScoreView& view);
};

void ExtendLineOrPlay(ScoreView& view) {
    constexpr int play = 195;
    ScoreViewOwner& owner = view.GetOwner();
    if (owner.IsPlaybackActive() || !ExtendLine(view, true)) owner.ExecuteCommand(play, 0);
}

constexpr ViewCommand kViewCommands[] = {
    {105, UndoEdit},
    {106, RedoEdit},
    {112, DeleteSelection},
    {114, AddBarAtEnd},
    {118, CopySelection},
    {119, CutSelection},
    {146, [](ScoreView& view) { view.ZoomOneStep(false); }},
    {147, [](ScoreView& view) { view.ZoomOneStep(true); }},
    {150, SelectAll},
    {154, EditSelectedText},
    {158, RepeatSelection},
    {160, LockLayout},
    {161, UnlockLayout},
    {162, MakeIntoPage},
    {164, HideEmptyStaves},
    {171, ResetNoteSpacing},
    {173, RespellSelection},
    {174, RespellSelection},
    {175, AddSlurArc},
    {178, SplitSystem},
    {179, MakeIntoSystem},
    {180, EditTextOrToggleSystemBreak},
    {181, TogglePageBreak},
    {184, ToggleTransposingScore},
    {185, [](ScoreView& view) { AlignSelection(view, true); }},
    {186, [](ScoreView& view) { AlignSelection(view, false); }},
    {187, ResetPositionOfSelection},
    {188, ResetDesignOfSelection},
    {192, SelectNone},
    {193, [](ScoreView& view) { SetCrossStaveType(view, 2); }},
    {194, [](ScoreView& view) { SetCrossStaveType(view, 3); }},
    {195, ExtendLineOrPlay},
    {199, [](ScoreView& view) { SetCrossStaveType(view, 0); }},
    {201, ToggleMultirests},
    {206, SplitMultirest},
    {207, FlipSelection},
    {213, ToggleSelectionHidden},
    {214, [](ScoreView& view) { SetSelectionVisibility(view, ItemVisibility::PartsOnly); }},
    {215, [](ScoreView& view) { SetSelectionVisibility(view, ItemVisibility::ScoreOnly); }},
    {219, SelectMore},
    {240, [](ScoreView& view) { ExtendLine(view, false); }},
    {241, [](ScoreView& view) { ExchangeVoices(view, 0, 1); }},
    {242, [](ScoreView& view) { ExchangeVoices(view, 0, 2); }},
    {243, [](ScoreView& view) { ExchangeVoices(view, 0, 3); }},
    {244, [](ScoreView& view) { ExchangeVoices(view, 1, 2); }},
    {245, [](ScoreView& view) { ExchangeVoices(view, 1, 3); }},
    {246, [](ScoreView& view) { ExchangeVoices(view, 2, 3); }},
    {984, ResetSpaceAboveStaves},
    {985, ResetSpaceBelowStaves},
    {1232, [](ScoreView& view) { MakeQuickTuplet(view, 2); }},
    {1233, [](ScoreView& view) { MakeQuickTuplet(view, 3); }},
    {1234, [](ScoreView& view) { MakeQuickTuplet(view, 4); }},
    {1235, [](ScoreView& view) { MakeQuickTuplet(view, 5); }},
    {1236, [](ScoreView& view) { MakeQuickTuplet(view, 6); }},
    {1237, [](ScoreView& view) { MakeQuickTuplet(view, 7); }},
    {1238, [](ScoreView& view) { MakeQuickTuplet(view, 8); }},
    {1239, [](ScoreView& view) { MakeQuickTuplet(view, 9); }},
    {1594, SelectSystemPassage},
    {1703, KeepBarsTogether},
    {1711, ToggleRepitching},
    {1738, [](ScoreView& view) { view.ZoomOneStep(true); }},
    {1757, ToggleFocusOnStaves},
    {2777, [](ScoreView& view) { SetSelectionVisibility(view, ItemVisibility::Shown, true); }},
    {2781,
     [](ScoreView& view) {
         view.ApplyFocusPolicy(
             std::make_unique<GotoSelectionFocusPolicy>(GotoSelectionFocusPolicy::Start));
     }},
    {2782,
     [](ScoreView& view) { view.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>()); }},
    {2817, [](ScoreView& view) { ExtendLine(view, true); }},
    {2822, ToggleSystemBreak},
};

// Keypad buttons stand for what the keypad's page puts on them.
constexpr int kFirstKeypadButton = 370;
constexpr int kLastKeypadButton = 387;
constexpr int kFirstKeypadPage = 389;
constexpr int kNextKeypadPage = 390;

bool IsItemCommand(int command) {
    return command >= 357 && command <= 1240;
}

const ViewCommand* FindViewCommand(int command) {
    const auto found =
        std::find_if(std::begin(kViewCommands), std::end(kViewCommands),
                     [command](const ViewCommand& each) { return each.command == command; });
    return found == std::end(kViewCommands) ? nullptr : found;
}

} // namespace

bool IsViewCommand(int command) {
    return FindViewCommand(command) || IsNavigationCommand(command) || IsFilterCommand(command) ||
           IsToolCommand(command) || IsNumberCommand(command) || ChangesItems(command);
}

bool DoViewCommand(ScoreView& view, int command, int argument) {
    ScoreViewOwner& owner = view.GetOwner();
    if (!owner.IsCommandEnabled(command)) return false;
    if (view.GetTextEditor().DoCommand(command)) return true;
    view.CommitTextEdit();
    if (EnterNumberByCommand(view, command)) return owner.ExecuteCommand(command, argument);
    if (view.IsPlayingThisScore() && !owner.WorksDuringPlayback(command))
        return owner.ExecuteCommand(command, argument);

    if (const ViewCommand* const found = FindViewCommand(command)) {
        found->run(view);
        return true;
    }
    if (DoFilterCommand(view, command) || DoNavigationCommand(view, command, 1)) return true;
    if (DoToolCommand(view, command)) return true;
    if (!IsItemCommand(command)) return owner.ExecuteCommand(command, argument);
    if (command >= kFirstKeypadButton && command <= kLastKeypadButton) {
        const int onButton = owner.GetKeypadCommand(command - kFirstKeypadButton);
        if (onButton < 0) return false;
        if (onButton == kFirstKeypadPage || onButton == kNextKeypadPage)
            return owner.ExecuteCommand(onButton, argument);
        command = onButton;
    }
    DoItemCommand(view, command);
    return true;
}

bool HandleViewKeyDown(ScoreView& view, KeyCode key, int repeat) {
    const int command = view.GetOwner().GetKeyPressCommand(key);
    if (command < 0) return true;
    if (view.GetTextEditor().DoCommand(command)) return false;
    view.CommitTextEdit();
    if (!DoNavigationCommand(view, command, repeat)) DoViewCommand(view, command);
    return false;
}

bool HandleViewKeyUp(ScoreView& view, KeyCode key) {
    const int command = view.GetOwner().GetKeyReleaseCommand(key);
    if (command < 0) return true;
    DoViewCommand(view, command);
    return false;
}

bool HandleViewAppCommand(ScoreView& view, int appCommand) {
    struct AppCommand {
        int appCommand;
        int command;
    };
    // By the platform's codes of media and editing keys.
    constexpr AppCommand commands[] = {
        {13, 108}, {14, 195}, {27, 57},  {28, 5},   {29, 9},   {30, 10},  {31, 7},   {32, 11},
        {33, 12},  {34, 105}, {35, 106}, {36, 118}, {37, 119}, {38, 359}, {46, 195},
    };
    for (const AppCommand& each : commands) {
        if (each.appCommand != appCommand) continue;
        DoViewCommand(view, each.command);
        return true;
    }
    return false;
}
