/*
 * Maps command numbers to the tools that carry them out. One table holds a range of commands and a
 * function for each family, and both public functions search it through FindFamily, so they agree
 * on what a tool command is. DoToolCommand uses the result without a check: it must be given a
 * command that IsToolCommand accepts.
 */
#include "view/commands/tool_commands.h"

#include "commands/command.h"
#include "view/commands/line_commands.h"
#include "view/commands/text_commands.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/bracket_tool.h"
#include "view/tools/clef_tool.h"
#include "view/tools/create_bars_tool.h"
#include "view/tools/highlight_tool.h"
#include "view/tools/rehearsal_mark_tool.h"
#include "view/tools/special_barline_tool.h"
#include "view/tools/stave_type_tool.h"
#include "view/tools/tool_use.h"

#include <algorithm>
#include <iterator>

namespace {

// Each command of a family stands for a style of the score, or for a variety of one object.
struct ToolFamily {
    // Both ends belong to the family; for a single command they are equal.
    int first;
    int last;
    void (*run)(ScoreView& view, int command);
};

// The owner knows which style a command number stands for at present.
StyleId StyleOf(const ScoreView& view, int command) {
    return view.GetOwner().GetStyleOfCommand(command);
}

// The first matching row wins, so ranges must not overlap. The lambdas capture nothing, which lets
// them be plain function pointers; what they need comes in as view and command.
constexpr ToolFamily kFamilies[] = {
    {Command::SingleBar, Command::SingleBar,
     [](ScoreView& view, int) { UseTool<CreateBarsTool>(view); }},
    {Command::RehearsalMark, Command::RehearsalMark,
     [](ScoreView& view, int) { UseTool<RehearsalMarkTool>(view); }},
    {Command::OrdinaryBarline, Command::ShortBarline,
     [](ScoreView& view, int command) { UseTool<SpecialBarlineTool>(view, command); }},
    {Command::Brace, Command::Bracket,
     [](ScoreView& view, int command) { UseTool<BracketTool>(view, command); }},
    {Command::FirstTextStyle, Command::LastTextStyle,
     [](ScoreView& view, int command) { CreateText(view, StyleOf(view, command)); }},
    {Command::FirstLineStyle, Command::LastLineStyle,
     [](ScoreView& view, int command) { CreateLine(view, StyleOf(view, command)); }},
    {Command::FirstClefStyle, Command::LastClefStyle,
     [](ScoreView& view, int command) { UseTool<ClefTool>(view, StyleOf(view, command)); }},
    {Command::Highlight, Command::Highlight,
     [](ScoreView& view, int) { UseTool<HighlightTool>(view, view.GetScore()); }},
    {Command::FirstStaveType, Command::LastStaveType,
     [](ScoreView& view, int command) {
         UseTool<StaveTypeTool>(view, view.GetScore(), StyleOf(view, command));
     }},
};

const ToolFamily* FindFamily(int command) {
    const auto* const family = std::ranges::find_if(kFamilies, [&](const ToolFamily& each) {
        return command >= each.first && command <= each.last;
    });
    // Null for a command of no family, which is how IsToolCommand gets its answer.
    return family == std::end(kFamilies) ? nullptr : family;
}

} // namespace

bool IsToolCommand(int command) {
    return FindFamily(command) != nullptr;
}

void DoToolCommand(ScoreView& view, int command) {
    FindFamily(command)->run(view, command);
}
