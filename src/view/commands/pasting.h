#pragma once

#include "score/clipboard/paster.h"

class ScoreView;
class Tuplet;

// How copied music comes into the score of a view: questions, refusals, and what is selected then.

// The score is as it was before the paste, which may have brought styles and copies already.
void RefusePaste(ScoreView& view, int textId);
// Music needs staves. Bars of another number of them go into the score only when the user wants it.
bool MayPaste(ScoreView& view, const CopiedMusic& copied);
bool PasteCopied(ScoreView& view, const CopiedMusic& copied, Paster::Target target,
                 const EditContext& edit);
// The copies are selected then. A single sign leaves the passage selected: more may follow.
bool FillSelection(ScoreView& view, const CopiedMusic& copied, Paster::Target target,
                   const EditContext& edit);
// Null when anything else was copied, too.
const Tuplet* GetOnlyTuplet(const CopiedMusic& copied);

// Bars or objects: more of them take a second.
constexpr int kFewCopies = 10000;
int GetSizeOfSelection(const ScoreView& view);
