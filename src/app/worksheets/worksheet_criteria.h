#pragma once

class MusicSummary;
class TreeNode;

// Ways to work on a worksheet, and groups that it is for.
struct WorksheetUses {
    bool atComputer = false;
    bool onPaper = false;
    bool performed = false;
    bool anySize = false;
    bool limitedSize = false;
    bool individual = false;

    static WorksheetUses Of(const MusicSummary& score);
    // As the list of worksheets keeps them.
    static WorksheetUses Read(const TreeNode& file);
    void Write(TreeNode& file) const;
};

// What a teacher searches for.
struct WorksheetCriteria {
    bool anyCompletion = true;
    bool anyGroup = true;
    // Those that count when not all do.
    WorksheetUses uses{.onPaper = true, .individual = true};

    bool Matches(const WorksheetUses& sheet) const;
};
