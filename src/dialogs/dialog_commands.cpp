/*
 * Connects command numbers with the dialogs that they open. IsDialogCommand and DoDialogCommand
 * search the same table, so a new entry there is enough for both. The functions for going to a bar
 * or page also translate the number that the user sees into the position that the view expects.
 */
#include "dialogs/dialog_commands.h"

#include "dialogs/creating_commands.h"
#include "dialogs/goto_bar_dialog.h"
#include "dialogs/goto_page_dialog.h"
#include "dialogs/instrument_commands.h"
#include "document/score.h"
#include "score/music.h"
#include "score/system_stave.h"
#include "view/score_view.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int kHighestPage = 32767;

// The first bar with the number; the last bar when none has it.
int FindBarWithNumber(const Music& music, int number) {
    const SystemStave& system = music.GetSystemStave();
    // Needs at least one bar, which GoToBar makes sure of.
    if (number < system.GetBarNumber(1)) return 1;
    int bar = 1;
    // Looks for equality bar by bar, so the numbers need not rise steadily. With bars numbered 1,
    // 2, 3, 1, 2, the number 2 finds bar 2, and 9 ends at bar 5.
    while (bar < music.GetNumBars() && system.GetBarNumber(bar) != number)
        ++bar;
    return bar;
}

void GoToBar(ScoreView& view) {
    GotoBarDialog dialog(&view);
    if (!dialog.DoModal() || view.GetMusic().GetNumBars() < 1) return;
    view.GoToBar(FindBarWithNumber(view.GetMusic(), dialog.GetBarNumber()));
}

void GoToPage(ScoreView& view) {
    GotoPageDialog dialog(&view, kHighestPage);
    if (!dialog.DoModal()) return;
    const int first = view.GetScore().GetScoreOptions().GetFirstPageNumber(view.GetPart());
    // The view counts pages from 0. If the first page is number 5, typing 7 gives 2, and typing 3
    // gives 0 instead of -2.
    view.GoToPage(std::max(dialog.GetPageNumber() - first, 0));
}

struct DialogCommand {
    int command;
    void (*run)(ScoreView& view);
};
constexpr DialogCommand kDialogCommands[] = {
    {120, GoToPage}, {148, CreateTimeSignature}, {156, CreateClef}, {182, CreateKeySignature},
    {200, GoToBar},  {211, EditInstruments},
};

const DialogCommand* FindCommand(int command) {
    const auto* const found = std::ranges::find(kDialogCommands, command, &DialogCommand::command);
    return found != std::end(kDialogCommands) ? found : nullptr;
}

} // namespace

bool IsDialogCommand(int command) {
    return FindCommand(command) != nullptr;
}

bool DoDialogCommand(ScoreView& view, int command) {
    const DialogCommand* const found = FindCommand(command);
    if (found) found->run(view);
    // Tells whether the command belongs to the table, not whether the user confirmed the dialog.
    return found;
}
