#include "view/commands/filter_commands.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "gui/cursor.h"
#include "score/music.h"
#include "score/selection/selection_filter.h"
#include "score/undo/edit_history.h"
#include "view/commands/selection_commands.h"
#include "view/score_view.h"

#include <algorithm>
#include <iterator>

namespace {

using Notes = SelectionFilter::Notes;

struct FilterCommand {
    int command;
    SelectionFilter filter;
};

const FilterCommand* FindFilter(int command) {
    static const std::vector<StyleId> hairpins = {StyleIds::LineStaffHairpinCrescendo,
                                                  StyleIds::LineStaffHairpinDiminuendo};
    static const FilterCommand commands[] = {
        {73, {}},
        {74, {.textStyles = {StyleIds::TextStaffExpression}}},
        {75, {.textStyles = {StyleIds::TextStaffSpaceFretnumbers}}},
        {76, {.lineStyles = {StyleIds::LineStaffSlurUp, StyleIds::LineStaffSlurDown}}},
        {77, {.hasLyrics = true}},
        {78, {.lineStyles = hairpins}},
        {79, {.voices = 1}},
        {80, {.voices = 2}},
        {81, {.voices = 4}},
        {82, {.voices = 8}},
        {83, {.notes = Notes::Bottom}},
        {84, {.notes = Notes::Top}},
        {85, {.notes = Notes::Second}},
        {86, {.notes = Notes::Third}},
        {1567, {.voices = 1, .isOfVoicesAlone = true}},
        {1568, {.voices = 2, .isOfVoicesAlone = true}},
        {1569, {.voices = 4, .isOfVoicesAlone = true}},
        {1570, {.voices = 8, .isOfVoicesAlone = true}},
        {1575, {.textStyles = {StyleIds::TextStaffExpression}, .lineStyles = hairpins}},
        {1576, {.lineStyles = {StyleIds::LineStaffTuplet}}},
        {1577, {.textStyles = {StyleIds::TextStaffSpaceChordsymbol}}},
    };
    const auto found = std::find_if(std::begin(commands), std::end(commands),
                                    [&](const auto& each) { return each.command == command; });
    return found == std::end(commands) ? nullptr : found;
}

} // namespace

bool IsFilterCommand(int command) {
    return FindFilter(command);
}

bool DoFilterCommand(ScoreView& view, int command) {
    const FilterCommand* const found = FindFilter(command);
    if (!found) return false;
    if (!EnsureSelectionInPart(view)) return true;
    const BusyCursor busy;
    bool isAnythingLeft = false;
    {
        const ScopedEdit edit(view.GetMusic(), ResId(5036_text).GetString(), view.GetPart().part);
        isAnythingLeft = FilterSelection(view.GetMusic(), found->filter, edit);
    }
    if (!isAnythingLeft) view.ShowTextMessage(9487_text);
    return true;
}
