// Edits late in a score of 40 staves and 2,000 bars of quarters.
#include "score/edits/note_entry.h"
#include "score/edits/respacer.h"
#include "score/edits/selection_editor.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "support/test_score.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kStaves = 40;
constexpr int kBars = 2000;
constexpr int kBarLength = 1024;
constexpr int kQuarter = 256;

Music& BigMusic() {
    static const std::unique_ptr<Music> big = [] {
        auto music = std::make_unique<Music>();
        BuildEmptyScore(*music, kStaves, kBars);
        for (const auto& stave : music->Staves()) {
            for (int bar = 1; bar <= kBars; ++bar) {
                Bar& filled = *stave->GetBarAt(bar);
                filled.DetachItem(*filled.Items().At(0), EditContext());
                for (int position = 0; position < kBarLength; position += kQuarter)
                    filled.AddItem(MakeChord(position, {35 + (position / kQuarter + bar) % 8}));
            }
        }
        for (int bar = 1; bar <= kBars; ++bar)
            Respacer(*music, EditContext()).UpdateBar(bar);
        return music;
    }();
    return *big;
}

void TransposePassage(Music& music) {
    ScopedEdit edit(music, u"Transpose");
    const SelectionRange passage(0, 1000, kBarStart, kStaves - 1, 1099, kBarEnd);
    music.GetSelectionList().SelectRange(passage, edit);
    SelectionEditor(music, edit).Transpose({.steps = 7, .quarterTones = 24});
}

void EnterNote(Music& music) {
    static int step = 35;
    step = 75 - step;
    ScopedEdit edit(music, u"Add Note");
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
        music.GetHistory().Undo();
        state.ResumeTiming();
    }
}
BENCHMARK(TransposeAPassage)->Unit(benchmark::kMillisecond);

void UndoTransposing(benchmark::State& state) {
    Music& music = BigMusic();
    for (auto _ : state) {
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
        SelectionRange all;
        all.SelectAll(music);
        music.GetSelectionList().SelectRange(all, edit);
    }
}
BENCHMARK(SelectEverything)->Unit(benchmark::kMicrosecond);

} // namespace
