// Opening and saving the big score, its memory, and edits.
#include "document/score.h"
#include "layout/page.h"
#include "score/edits/note_entry.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/edit_history.h"
#include "support/big_score.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace {

using namespace big_score;

// OpenBigScore divides the memory it measures by this, so it has to match the score it opens.
constexpr int kChords = kStaves * kBars * kNotesInBar;

// The first call writes the shared score to memory, and later calls return the same bytes.
// OpenBigScore calls it before its loop, so the writing is not timed.
const std::vector<uint8_t>& BigFile() {
    static const std::vector<uint8_t> file = [] {
        ScoreOutMemory out;
        Shared().WriteDocument(out);
        return out.Finish();
    }();
    return file;
}

void SaveBigScore(benchmark::State& state) {
    const Score& score = Shared();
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
        // The growth in bytes that malloc has handed out, in the whole process, is taken as the
        // size of the score. The stream is still open at the second reading, so whatever it holds
        // is counted too.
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

// Writes one over it that is another each time.
void AddNote(Music& music, int start) {
    // Steps go 40, 35, 40 and so on, so two calls in a row never write the same note. The variable
    // outlives a benchmark and is shared by those that call this.
    static int step = 35;
    step = step == 35 ? 40 : 35;
    NoteRest chord(0, 1, kQuaver);
    chord.BuildNotes().Insert(Note(step, NaturalPitch(step)));
    const ScopedEdit edit(music, u"Add Note");
    NoteEntry(music, music.GetStaveAt(kStaves / 2), edit).InsertNoteRest(chord, start);
}

// The argument is the bar: an edit costs the same wherever it stands.
void EditBigScore(benchmark::State& state) {
    Music& music = Shared().GetMusic();
    // Bars count from 1 but times from 0: bar 5 starts at 4 * kBarLength.
    const int start = (static_cast<int>(state.range(0)) - 1) * kBarLength;
    for (auto _ : state)
        AddNote(music, start);
}
BENCHMARK(EditBigScore)->Arg(5)->Arg(1000)->Arg(1990)->Unit(benchmark::kMicrosecond);

void LayOutFirstPage(benchmark::State& state) {
    Score& score = Shared();
    // Made once, so that a pass times the building of the page alone.
    const LayoutSource source{score.GetMusic(), score.GetScoreOptions(), PartSelection()};
    for (auto _ : state)
        benchmark::DoNotOptimize(Page(source, 1, 1));
}
BENCHMARK(LayOutFirstPage)->Unit(benchmark::kMillisecond);

const Page* GetLastPage(PageLayouts& pages) {
    // Pages count from 0: of 12 pages, the last is number 11.
    return pages.GetPage(PartSelection(), pages.GetPageCount(PartSelection()) - 1);
}

// What a key takes while another window shows the last page.
void EditBeforeLastPage(benchmark::State& state) {
    // It has a score of its own, so the notes written here stay out of the shared one.
    const std::unique_ptr<Score> score = Make();
    PageLayouts& pages = score->GetPages();
    // Asked for before the timing starts, so that the first pass, like the later ones, edits a
    // score whose last page has already been shown.
    GetLastPage(pages);
    for (auto _ : state) {
        AddNote(score->GetMusic(), 0);
        benchmark::DoNotOptimize(GetLastPage(pages));
    }
}
BENCHMARK(EditBeforeLastPage)->Unit(benchmark::kMillisecond);

void ShowLastPageFirst(benchmark::State& state) {
    PageLayouts& pages = Shared().GetPages();
    for (auto _ : state) {
        // Without this, a pass could be given pages kept from the pass before.
        pages.Forget(PartSelection());
        benchmark::DoNotOptimize(GetLastPage(pages));
    }
}
BENCHMARK(ShowLastPageFirst)->Unit(benchmark::kMillisecond);

// As before it is saved for the first time.
void LayOutAllPages(benchmark::State& state) {
    PageLayouts& pages = Shared().GetPages();
    for (auto _ : state) {
        pages.Forget(PartSelection());
        // The number of pages is not asked for: the loop ends at the first index for which GetPage
        // gives null.
        for (int i = 0; pages.GetPage(PartSelection(), i); ++i) {
        }
    }
}
BENCHMARK(LayOutAllPages)->Unit(benchmark::kMillisecond);

void SelectAllOfBigScore(benchmark::State& state) {
    MusicSelectionList& selection = Shared().GetMusic().GetSelectionList();
    SelectionRange all;
    all.SelectAll(Shared().GetMusic());
    for (auto _ : state) {
        selection.SelectRange(all, EditContext());
        benchmark::DoNotOptimize(selection.GetCommonProperties(PartSelection()).GetState(0));
    }
    // The selection belongs to the shared score, so it must not be left for the benchmarks that
    // run later.
    selection.Clear(EditContext());
}
BENCHMARK(SelectAllOfBigScore)->Unit(benchmark::kMillisecond);

} // namespace
