// Music and looks on their way into the big score.
#include "document/file_clipboard.h"
#include "document/score_house_style.h"
#include "score/clipboard/paster.h"
#include "score/edits/score_append.h"
#include "score/selection/music_selection_list.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_memory.h"
#include "score/undo/edit_history.h"
#include "support/big_score.h"

#include <benchmark/benchmark.h>

namespace {

using namespace big_score;

constexpr int kCopiedBars = 100;

Music& BigMusic() {
    return Shared().GetMusic();
}

// Selects the passage in the given music and copies it from there, so the selection that was there
// before is replaced. The range begins at the system stave, so what stands there is copied along
// with the other staves.
CopiedMusic CopyBars(Music& music) {
    const EditContext edit;
    const SelectionRange passage(Music::kSystemStaveNumber, 1, kBarStart, kStaves - 1, kCopiedBars,
                                 kBarEnd);
    music.GetSelectionList().SelectRange(passage, edit);
    CopiedMusic copied;
    CopySelection(music, edit, copied);
    return copied;
}

void PasteBars(Music& music) {
    // The edit ends when the function returns, so the callers can take the paste back with a
    // single Undo.
    const ScopedEdit edit(music, u"Paste");
    // Reading the clipboard is part of pasting and is timed with it.
    const CopiedMusic copied = FileClipboard::Get().Load(Shared(), edit);
    Paster(music, edit).Paste(copied, {0, kBars / 2, 0, false});
}

// 100 whole bars: 0.3 s.
void CopyWholeBars(benchmark::State& state) {
    Music& music = BigMusic(); // made before the clock runs
    for (auto _ : state)
        FileClipboard::Get().Store(CopyBars(music), Shared());
}
BENCHMARK(CopyWholeBars)->Unit(benchmark::kMillisecond);

// In the middle of the score: 1.5 s.
void PasteWholeBars(benchmark::State& state) {
    Music& music = BigMusic();
    // Stored once before the clock runs; each round loads it again.
    FileClipboard::Get().Store(CopyBars(music), Shared());
    for (auto _ : state) {
        PasteBars(music);
        state.PauseTiming();
        // Takes the bars out again off the clock, so each round pastes into a score of the same
        // length.
        music.GetHistory().Undo();
        state.ResumeTiming();
    }
}
BENCHMARK(PasteWholeBars)->Unit(benchmark::kMillisecond);

// 0.3 s.
void UndoPastedBars(benchmark::State& state) {
    Music& music = BigMusic();
    FileClipboard::Get().Store(CopyBars(music), Shared());
    for (auto _ : state) {
        // The other way round from PasteWholeBars: the paste only prepares the round, and the Undo
        // is timed.
        state.PauseTiming();
        PasteBars(music);
        state.ResumeTiming();
        music.GetHistory().Undo();
    }
}
BENCHMARK(UndoPastedBars)->Unit(benchmark::kMillisecond);

// All of it: 1 s.
void ImportAHouseStyle(benchmark::State& state) {
    // The score's own looks are written to memory once, so no disk is involved in the import.
    ScoreOutMemory out{ScoreOutForm()};
    WriteHouseStyle(out, Shared());
    const std::vector<uint8_t> file = out.Finish();
    for (auto _ : state) {
        // A new stream in each round, to read the same bytes from their beginning.
        ScoreInStream stream(file);
        const ScopedEdit edit(BigMusic(), u"Import");
        ImportHouseStyle(stream, Shared(), HouseStyleImport::Everything(), edit);
    }
}
BENCHMARK(ImportAHouseStyle)->Unit(benchmark::kMillisecond);

// One as large: 3 s.
void AppendItsLike(benchmark::State& state) {
    // The other score is the shared one itself, written to memory and read back, so both are
    // equally large.
    ScoreOutMemory out{ScoreOutForm()};
    Shared().WriteDocument(out);
    const std::vector<uint8_t> file = out.Finish();
    Music& music = BigMusic();
    for (auto _ : state) {
        // Reading the other score is not timed, only appending it.
        state.PauseTiming();
        ScoreInStream stream(file);
        const Score other(stream);
        state.ResumeTiming();
        {
            // The edit must be over before the Undo below, hence the inner block.
            const ScopedEdit edit(music, u"Append");
            AppendScore(music, other.GetMusic(), edit);
        }
        state.PauseTiming();
        music.GetHistory().Undo();
        state.ResumeTiming();
    }
}
BENCHMARK(AppendItsLike)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
