/*
 * Narrows the selection to the objects of one kind, chosen by a command number. A table pairs each
 * command with a SelectionFilter; IsFilterCommand looks whether a number is in it, and
 * DoFilterCommand hands the filter found there to FilterSelection. A new filter command needs only
 * another row.
 */
#include "view/commands/filter_commands.h"

#include "commands/command.h"
#include "gui/cursor.h"
#include "score/music.h"
#include "score/selection/selection_filter.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/commands/selection_commands.h"
#include "view/score_view.h"

#include <algorithm>
#include <iterator>

namespace {

using Notes = SelectionFilter::Notes;
using Player = SelectionFilter::Player;

// One row of the table: the number that a command is called by, and what stays selected.
struct FilterCommand {
    int command;
    SelectionFilter filter;
};

// Answers null for a command that is no filter. The row belongs to a static table, so the pointer
// stays valid and is not to be deleted.
const FilterCommand* FindFilter(int command) {
    // Shared by the filters for hairpins and for dynamics, and declared first because the table
    // copies it when it is built.
    static const std::vector<StyleId> hairpins = {StyleIds::LineStaffHairpinCrescendo,
                                                  StyleIds::LineStaffHairpinDiminuendo};
    // Voices are bits and not numbers: voice 3 is 1 << 2 = 4 and voice 4 is 8. Members that a row
    // does not name keep their defaults.
    static const FilterCommand commands[] = {
        {Command::FilterEverything, {}},
        {Command::FilterExpressionText, {.textStyles = {StyleIds::TextStaffExpression}}},
        {Command::FilterFretNumbers, {.textStyles = {StyleIds::TextStaffSpaceFretnumbers}}},
        {Command::FilterSlurs,
         {.lineStyles = {StyleIds::LineStaffSlurUp, StyleIds::LineStaffSlurDown}}},
        {Command::FilterLyrics, {.hasLyrics = true}},
        {Command::FilterHairpins, {.lineStyles = hairpins}},
        {Command::FilterVoice1, {.voices = 1}},
        {Command::FilterVoice2, {.voices = 2}},
        {Command::FilterVoice3, {.voices = 4}},
        {Command::FilterVoice4, {.voices = 8}},
        {Command::FilterBottomNotesOfChords, {.notes = Notes::Bottom}},
        {Command::FilterTopNotesOfChords, {.notes = Notes::Top}},
        {Command::FilterSecondNotesOfChords, {.notes = Notes::Second}},
        {Command::FilterThirdNotesOfChords, {.notes = Notes::Third}},
        {Command::FilterVoice1Only, {.voices = 1, .isOfVoicesAlone = true}},
        {Command::FilterVoice2Only, {.voices = 2, .isOfVoicesAlone = true}},
        {Command::FilterVoice3Only, {.voices = 4, .isOfVoicesAlone = true}},
        {Command::FilterVoice4Only, {.voices = 8, .isOfVoicesAlone = true}},
        {Command::FilterPlayers1Of2, {.player = Player::FirstOfTwo}},
        {Command::FilterPlayers2Of2, {.player = Player::SecondOfTwo}},
        {Command::FilterTopNotes, {.player = Player::Top}},
        {Command::FilterSecondNotes, {.player = Player::Second}},
        {Command::FilterDynamics,
         {.textStyles = {StyleIds::TextStaffExpression}, .lineStyles = hairpins}},
        {Command::FilterTuplets, {.lineStyles = {StyleIds::LineStaffTuplet}}},
        {Command::FilterChordSymbols, {.textStyles = {StyleIds::TextStaffSpaceChordsymbol}}},
        {Command::FilterTextOfStaves, {.hasStaveTexts = true}},
        {Command::FilterRests, {.hasRests = true}},
    };
    const auto found = std::find_if(std::begin(commands), std::end(commands),
                                    [&](const auto& each) { return each.command == command; });
    return found == std::end(commands) ? nullptr : found;
}

} // namespace

// A found row turns into true and null into false.
bool IsFilterCommand(int command) {
    return FindFilter(command);
}

// The command must be one that IsFilterCommand accepts, as the row is used without a check.
// Without a selection in the part it ends before an edit is opened.
void DoFilterCommand(ScoreView& view, int command) {
    if (!EnsureSelectionInPart(view)) return;
    const BusyCursor busy;
    // Carries the result out of the scope, so that the message comes after the edit has closed.
    bool isAnythingLeft = false;
    {
        const ScopedEdit edit = view.BeginEdit(Texts::Select);
        isAnythingLeft = FilterSelection(view.GetMusic(), FindFilter(command)->filter, edit);
    }
    if (!isAnythingLeft) view.ShowTextMessage(Texts::NothingOfThatKindSelected);
}
