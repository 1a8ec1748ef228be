#include "score/edits/transposing_score.h"

#include "score/bar.h"
#include "score/item.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/stave.h"
#include "score/stave_state.h"

namespace {

void MoveItems(const Stave& stave, bool isTransposing, const EditContext& edit) {
    for (int i = 0; i <= stave.GetMusic().GetNumBars(); ++i) {
        const Bar& bar = *stave.GetBarAt(i);
        for (Item* item : bar.Items()) {
            if (item->IsRhythmic() || item->AffectsStaveStates()) continue;
            const StaveState& state = stave.GetPartStateAtBar(edit, i, item->Position());
            const int steps = state.GetTranspositionDiatonic(!isTransposing) -
                              state.GetTranspositionDiatonic(isTransposing);
            const int quarterTones = state.GetTranspositionChromatic(!isTransposing) -
                                     state.GetTranspositionChromatic(isTransposing);
            if (steps == 0 && quarterTones == 0) continue;
            item->MoveVertically(static_cast<int16_t>(steps), static_cast<int16_t>(quarterTones),
                                 bar.Context(edit));
        }
    }
}

} // namespace

void SetTransposingScore(Music& music, bool isTransposing, const EditContext& edit) {
    MusicOptions& rules = music.GetEngravingRules();
    if (rules.GetTransposingScore(edit) == isTransposing) return;
    for (const auto& stave : music.Staves())
        MoveItems(*stave, isTransposing, edit);
    rules.SetTransposingScore(isTransposing, edit);
}
