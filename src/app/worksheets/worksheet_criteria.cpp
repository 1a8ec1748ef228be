/*
 * Turns the ways to use a worksheet into six flags, keeps them in tree nodes and compares them
 * with what a teacher looks for. Of takes the flags from a score's summary, Write puts them into
 * an entry of the list and Read gets them back, so that Matches needs no score.
 */
#include "app/worksheets/worksheet_criteria.h"

#include "core/tree/tree_node.h"
#include "score/music_summary.h"

namespace {

struct Flag {
    const WChar* label;
    bool WorksheetUses::*value;
};
// Read and Write share this table. A label that changes here no longer finds its flag in lists
// stored before.
constexpr Flag kFlags[] = {
    {u"sc", &WorksheetUses::atComputer},  {u"sp", &WorksheetUses::onPaper},
    {u"sf", &WorksheetUses::performed},   {u"ga", &WorksheetUses::anySize},
    {u"gl", &WorksheetUses::limitedSize}, {u"gi", &WorksheetUses::individual},
};

} // namespace

WorksheetUses WorksheetUses::Of(const MusicSummary& score) {
    const MusicSummary::Worksheet& sheet = score.worksheet;
    // Braces fill by position: the order must be that of the members.
    return {sheet.studentsAtComputer, sheet.studentsOnPaper,  sheet.studentsPerform,
            sheet.anySize,            sheet.limitedGroupSize, sheet.individual};
}

WorksheetUses WorksheetUses::Read(const TreeNode& file) {
    WorksheetUses uses;
    for (const Flag& flag : kFlags)
        uses.*flag.value = file.GetBool(flag.label);
    return uses;
}

void WorksheetUses::Write(TreeNode& file) const {
    file.SetChild(std::make_unique<TreeNode>(u"tc", 0)); // nobody times them
    for (const Flag& flag : kFlags)
        file.SetChild(std::make_unique<TreeNode>(flag.label, this->*flag.value));
}

bool WorksheetCriteria::Matches(const WorksheetUses& sheet) const {
    // One shared flag is enough for each question, but both need a yes. A search for onPaper and
    // individual refuses a sheet with onPaper and anySize, because of its group.
    const bool isForGroup = anyGroup || (uses.anySize && sheet.anySize) ||
                            (uses.limitedSize && sheet.limitedSize) ||
                            (uses.individual && sheet.individual);
    const bool isCompleted = anyCompletion || (uses.atComputer && sheet.atComputer) ||
                             (uses.onPaper && sheet.onPaper) || (uses.performed && sheet.performed);
    return isForGroup && isCompleted;
}
