// A score of 40 staves and 2,000 bars of quavers, 640,000 notes: opening, saving, memory and edits.
#include "document/blank_score.h"
#include "document/score.h"
#include "layout/page.h"
#include "score/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/edits/note_entry.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/note_rest.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/edit_history.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace {

constexpr int kStaves = 40;
constexpr int kBars = 2000;
constexpr int kBarLength = 1024;
constexpr int kQuaver = 128;
constexpr int kChords = kStaves * kBars * (kBarLength / kQuaver);

std::unique_ptr<Score> MakeBigScore() {
    std::unique_ptr<Score> score = MakeBlankScore();
    Music& music = score->GetMusic();
    const EditContext building;
    music.AddBars(1, kBars - 1, kBarLength, building);
    for (int i = 0; i < kStaves; ++i) {
        auto stave = std::make_shared<Stave>(music);
        stave->SetInitialStaveType(music.GetHouseStyle().GetDefaultStaveType());
        for (int index = 0; index <= kBars; ++index) {
            Bar* bar = stave->AppendBar(std::make_shared<Bar>(*stave, music.GetScoreBar(index)));
            for (int position = 0; index > 0 && position < kBarLength; position += kQuaver) {
                auto chord = std::make_shared<NoteRest>(static_cast<int16_t>(position), 1, kQuaver);
                const int step = 35 + (position / kQuaver + index + i) % 8;
                chord->BuildNotes().Insert(Note(step, NaturalPitch(step)));
                bar->AddItem(std::move(chord));
            }
        }
        music.InsertStave(std::move(stave), i, building);
    }
    return score;
}

Score& BigScore() {
    static const std::unique_ptr<Score> score = MakeBigScore();
    return *score;
}

const std::vector<uint8_t>& BigFile() {
    static const std::vector<uint8_t> file = [] {
        ScoreOutMemory out;
        BigScore().WriteDocument(out);
        return out.Finish();
    }();
    return file;
}

void SaveBigScore(benchmark::State& state) {
    const Score& score = BigScore();
    size_t size = 0;
    for (auto _ : state) {
        ScoreOutMemory out;
        score.WriteDocument(out);
        size = out.Finish().size();
    }
    state.counters["file MB"] = static_cast<double>(size) / 1e6;
}
BENCHMARK(SaveBigScore)->Unit(benchmark::kMillisecond);

void OpenBigScore(benchmark::State& state) {
    const std::vector<uint8_t>& file = BigFile();
    size_t used = 0;
    for (auto _ : state) {
        const size_t before = mallinfo2().uordblks;
        ScoreInStream in(file);
        auto score = std::make_unique<Score>(in);
        used = mallinfo2().uordblks - before;
        state.PauseTiming(); // closing it again does not count
        score.reset();
        state.ResumeTiming();
    }
    state.counters["bytes a chord"] = static_cast<double>(used) / kChords;
}
BENCHMARK(OpenBigScore)->Unit(benchmark::kMillisecond)->Iterations(3);

// The argument is the bar: an edit costs the same wherever it stands.
void EditBigScore(benchmark::State& state) {
    Music& music = BigScore().GetMusic();
    const int start = (static_cast<int>(state.range(0)) - 1) * kBarLength;
    int step = 35;
    for (auto _ : state) {
        NoteRest chord(0, 1, kQuaver);
        step = step == 35 ? 40 : 35;
        chord.BuildNotes().Insert(Note(step, NaturalPitch(step)));
        ScopedEdit edit(music, u"Add Note");
        NoteEntry(music, music.GetStaveAt(kStaves / 2), edit).InsertNoteRest(chord, start);
    }
}
BENCHMARK(EditBigScore)->Arg(5)->Arg(1000)->Arg(1990)->Unit(benchmark::kMicrosecond);

void LayOutFirstPage(benchmark::State& state) {
    Score& score = BigScore();
    const LayoutSource source{score.GetMusic(), score.GetScoreOptions(), PartSelection()};
    for (auto _ : state)
        benchmark::DoNotOptimize(Page(source, 1, 1));
}
BENCHMARK(LayOutFirstPage)->Unit(benchmark::kMillisecond);

void SelectAllOfBigScore(benchmark::State& state) {
    MusicSelectionList& selection = BigScore().GetMusic().GetSelectionList();
    SelectionRange all;
    all.SelectAll(BigScore().GetMusic());
    for (auto _ : state) {
        selection.SelectRange(all, EditContext());
        benchmark::DoNotOptimize(selection.GetCommonProperties(PartSelection()).GetState(0));
    }
    selection.Clear(EditContext());
}
BENCHMARK(SelectAllOfBigScore)->Unit(benchmark::kMillisecond);

} // namespace
