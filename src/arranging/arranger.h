#pragma once

#include "arranging/arrange_result.h"
#include "arranging/stream_splitter.h"
#include "score/clipboard/paste_selection.h"

class EditContext;
class ProgressCallback;
class Score;
struct ArrangeStyle;

// Writes copied music onto other staves, as a style says. The steps follow each other within one
// edit; each may end the work, or ask for a question.
class Arranger {
public:
    Arranger(Score& score, const ArrangeStyle& style, ProgressCallback* progress = nullptr);

    // The program's clipboard. Throws a ScoreInException when it was damaged.
    ArrangeResult Load(const EditContext& edit);
    ArrangeResult Analyse();
    // Whether notes behind the range would give way, because more was copied than it has room for.
    bool ReplacesMusicAfter(const SelectionRange& target, const EditContext& edit) const;
    // Onto the staves of a range that the part shows, from its start on.
    ArrangeResult Assign(const SelectionRange& target, const EditContext& edit);

private:
    std::vector<int> GetStaves(const SelectionRange& target, const EditContext& edit) const;

    Score& score_;
    const ArrangeStyle& style_;
    ProgressCallback* const progress_;
    CopiedMusic copied_;
    StreamSplitter splitter_;
};
