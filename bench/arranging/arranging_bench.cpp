// An orchestra's music, arranged for the same orchestra.
#include "arranging/arrange_style.h"
#include "arranging/arranger.h"
#include "document/file_clipboard.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "support/big_score.h"

#include <benchmark/benchmark.h>

#include <set>

namespace {

using namespace big_score;

// Makes a style with a single section that has each instrument of the big score once, in the order
// of first appearance.
ArrangeStyle MakeStyle() {
    ArrangeStyle style;
    ArrangeSection& section = style.sections.emplace_back();
    std::set<const DefaultInstrument*> known;
    for (const String& name : Instruments())
        if (const DefaultInstrument* const entry = GetDefaultInstruments().FindByName(name);
            entry && known.insert(entry).second)
            section.instruments.emplace_back(*entry);
    return style;
}

// 100 bars: three times as long as pasting them (document_bench, PasteWholeBars); 200 bars: 2.2
// times as long as 100.
void ArrangeBars(benchmark::State& state) {
    const EditContext edit;
    Music& music = Shared().GetMusic();
    const int bars = static_cast<int>(state.range(0));
    // Bars 1 to the argument, on all staves, are selected and put on the clipboard before the
    // clock runs.
    music.GetSelectionList().SelectRange({0, 1, kBarStart, kStaves - 1, bars, kBarEnd}, edit);
    CopiedMusic copied;
    CopySelection(music, edit, copied);
    FileClipboard::Get().Store(copied, Shared());
    const ArrangeStyle style = MakeStyle();
    // Begins and ends in the same bar, in the middle of the score.
    const SelectionRange target(0, kBars / 2, kBarStart, kStaves - 1, kBars / 2, kBarEnd);
    for (auto _ : state) {
        {
            // The edit has to end with this block, before Undo takes it back.
            const ScopedEdit arranging(music, u"Arrange");
            Arranger arranger(Shared(), style);
            arranger.Load(arranging);
            arranger.Analyse();
            if (arranger.Assign(target, arranging) != ArrangeResult::Fine)
                state.SkipWithError("nothing was arranged");
        }
        state.PauseTiming();
        // Each round thus starts from the same music, and the score doesn't grow.
        music.GetHistory().Undo();
        state.ResumeTiming();
    }
}
BENCHMARK(ArrangeBars)->Arg(100)->Arg(200)->Unit(benchmark::kMillisecond);

} // namespace
