/*
 * Switches the option that decides whether notes are shown transposed, and takes along what
 * depends on their place. For each stave, the followers are collected and the bars that will look
 * different are marked; then the option is set, and the followers go to the new places.
 */
#include "score/edits/transposing_score.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/edits/note_followers.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

namespace {

// Keys are wider or narrower then, and accidentals come and go.
void RespaceTransposedBars(const Stave& stave, const EditContext& edit) {
    // Bars whose transposition is the same both ways keep their look and aren't marked.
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
    // Collected from all staves while the old option still holds, and released after it has
    // changed.
    NoteFollowers followers;
    for (const auto& stave : music.Staves()) {
        followers.Collect(*stave, 0, music.GetNumBars());
        RespaceTransposedBars(*stave, edit);
    }
    rules.SetTransposingScore(isTransposing, edit);
    followers.Follow(edit);
}
