#include "score/edits/transposing_score.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edits/note_followers.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

namespace {

// Parts work theirs out from those of the score.
void TransposeChordSymbols(const Stave& stave, bool isTransposing, const EditContext& edit) {
    if (edit.part != kFullScore) return;
    for (int i = 0; i <= stave.GetMusic().GetNumBars(); ++i) {
        const Bar& bar = *stave.GetBarAt(i);
        for (Item* item : bar.Items()) {
            if (!item->IsText() && item->TypeId() != TypeCode::GuitarFrame) continue;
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

// Keys are wider or narrower then, and accidentals come and go.
void RespaceTransposedBars(const Stave& stave, const EditContext& edit) {
    for (int i = 0; i <= stave.GetMusic().GetNumBars(); ++i) {
        const StaveState& state = stave.GetPartStateAtBar(edit, i, 0);
        if (state.GetTranspositionChromatic(true) != state.GetTranspositionChromatic(false) ||
            state.GetTranspositionDiatonic(true) != state.GetTranspositionDiatonic(false))
            edit.Changes().AddChangedSigns(i);
    }
}

} // namespace

void SetTransposingScore(Music& music, bool isTransposing, const EditContext& edit) {
    MusicOptions& rules = music.GetEngravingRules();
    if (rules.GetTransposingScore(edit) == isTransposing) return;
    NoteFollowers followers;
    for (const auto& stave : music.Staves()) {
        followers.Collect(*stave, 0, music.GetNumBars());
        TransposeChordSymbols(*stave, isTransposing, edit);
        RespaceTransposedBars(*stave, edit);
    }
    rules.SetTransposingScore(isTransposing, edit);
    followers.Follow(edit);
}
