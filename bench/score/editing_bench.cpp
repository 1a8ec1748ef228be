// Edits late in the big score.
#include "score/edits/note_entry.h"
#include "score/edits/selection_editor.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "support/big_score.h"
#include "support/test_score.h"

#include <benchmark/benchmark.h>

namespace {

using namespace big_score;

constexpr int kQuarter = 256;

Music& BigMusic() {
    return Shared().GetMusic();
}

// Selects bars 1000 to 1099 on all staves and transposes that selection. Both happen within one
// edit, so the callers take it back with a single Undo.
void TransposePassage(Music& music) {
    ScopedEdit edit(music, u"Transpose");
    const SelectionRange passage(0, 1000, kBarStart, kStaves - 1, 1099, kBarEnd);
    music.GetSelectionList().SelectRange(passage, edit);
    // An octave is 7 steps, or 12 semitones, which make 24 quarter tones.
    SelectionEditor(music, edit).Transpose({.steps = 7, .quarterTones = 24});
}

void EnterNote(Music& music) {
    static int step = 35;
    // Swaps 35 and 40, as 75 - 35 = 40 and 75 - 40 = 35, so each call changes the note that the
    // last one wrote.
    step = 75 - step;
    ScopedEdit edit(music, u"Add Note");
    // Bar n starts at (n - 1) * kBarLength, so this is the second crotchet of the last bar but
    // one.
    NoteEntry(music, music.GetStaveAt(kStaves / 2), edit)
        .InsertNoteRest(*MakeChord(0, {step}, kQuarter), (kBars - 2) * kBarLength + kQuarter);
}

// Each of these: at most 0.1 s.
void EnterANote(benchmark::State& state) {
    Music& music = BigMusic();
    for (auto _ : state)
        EnterNote(music);
}
BENCHMARK(EnterANote)->Unit(benchmark::kMicrosecond);

void UndoAndRedoANote(benchmark::State& state) {
    Music& music = BigMusic();
    // Gives the first Undo something to take back. Each pass ends with the note in place again,
    // ready for the next.
    EnterNote(music);
    for (auto _ : state) {
        music.GetHistory().Undo();
        music.GetHistory().Redo();
    }
}
BENCHMARK(UndoAndRedoANote)->Unit(benchmark::kMicrosecond);

// A passage of 100 bars on all staves, an octave up: seconds.
void TransposeAPassage(benchmark::State& state) {
    Music& music = BigMusic();
    for (auto _ : state) {
        TransposePassage(music);
        state.PauseTiming();
        // Without this the passage would climb an octave in each pass, and the passes would not do
        // the same work.
        music.GetHistory().Undo();
        state.ResumeTiming();
    }
}
BENCHMARK(TransposeAPassage)->Unit(benchmark::kMillisecond);

void UndoTransposing(benchmark::State& state) {
    Music& music = BigMusic();
    for (auto _ : state) {
        // The reverse of TransposeAPassage: the transposing is left out and the Undo is timed.
        state.PauseTiming();
        TransposePassage(music);
        state.ResumeTiming();
        music.GetHistory().Undo();
    }
}
BENCHMARK(UndoTransposing)->Unit(benchmark::kMillisecond);

void SelectEverything(benchmark::State& state) {
    Music& music = BigMusic();
    for (auto _ : state) {
        ScopedEdit edit(music, u"Select");
        // The range is worked out anew in each pass, so finding the extent of the score is timed
        // too.
        SelectionRange all;
        all.SelectAll(music);
        music.GetSelectionList().SelectRange(all, edit);
    }
}
BENCHMARK(SelectEverything)->Unit(benchmark::kMicrosecond);

} // namespace
