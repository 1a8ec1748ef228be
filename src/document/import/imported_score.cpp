#include "document/import/imported_score.h"

#include "document/blank_score.h"
#include "document/import/page_setup.h"
#include "document/score.h"
#include "score/edits/respacer.h"
#include "score/music.h"

std::unique_ptr<Score> MakeScoreForImport(const PageSetup& setup) {
    std::unique_ptr<Score> score = MakeBlankScore();
    setup.Apply(*score, EditContext());
    // The first window of the score chooses what it shows.
    score->GetScoreOptions().ResetViewState(PartSelection(), true);
    return score;
}

void FinishImportedScore(Score& score) {
    Music& music = score.GetMusic();
    music.RecomputeBarStarts();
    Respacer(music, EditContext()).ResetRange({1, kBarStart}, {music.GetNumBars(), kBarEnd});
    score.SetModified(true);
}
