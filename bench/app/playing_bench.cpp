// What somebody plays on a MIDI keyboard becomes notes of the big score. Wants VELLOMAR_MIDI=test.
#include "big_score_editor.h"

#include "app/playback/vellomar_main_window_play.h"
#include "platform/display/control_commands.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <string>

namespace {

constexpr int kBar = 1000;

bool HasKeyboard(benchmark::State& state) {
    if (std::getenv("VELLOMAR_MIDI")) return true;
    state.SkipWithError("VELLOMAR_MIDI=test gives a keyboard");
    return false;
}

// From the first key that comes up to the chord in the window: at most 50 ms.
void PlayChord(benchmark::State& state) {
    if (!HasKeyboard(state)) return;
    BigScoreEditor& editor = GetBigScoreEditor(state.range(0) != 0);
    editor.View().GoToBar(kBar);
    SelectFirstNote(editor.View(), kBar);
    platform::RunCommand("midi 90 3C 64"); // goes into the selected note, the others behind it
    platform::RunCommand("midi 80 3C 0");
    editor.HandleMessages(200);
    const MusicSelectionList& selection = editor.View().GetMusic().GetSelectionList();
    for (auto _ : state) {
        state.PauseTiming();
        for (const char* const key : {"3C", "40", "43"})
            platform::RunCommand("midi 90 " + std::string(key) + " 64");
        editor.HandleMessages(100);
        const auto* const before = selection.GetFirst(editor.View().GetPart())->GetObject();
        state.ResumeTiming();
        platform::RunCommand("midi 80 3C 0");
        const auto start = Clock::now();
        while (selection.GetFirst(editor.View().GetPart())->GetObject() == before) {
            editor.HandleMessages(0.01);
            if (MillisecondsSince(start) > 5000) return state.SkipWithError("no chord came");
        }
        UpdateWindow(editor.View().GetHandle());
    }
}
BENCHMARK(PlayChord)->Arg(0)->Arg(1)->Iterations(50)->Unit(benchmark::kMillisecond);

// Both hands for some bars, to the sound of the other staves. The longest wait is that for the
// window: a bar takes 5 ms of it at most.
void RecordInFlexiTime(benchmark::State& state) {
    if (!HasKeyboard(state)) return;
    BigScoreEditor& editor = GetBigScoreEditor(state.range(0) != 0);
    Music& music = editor.View().GetMusic();
    editor.View().GoToBar(kBar);
    {
        const ScopedEdit edit(music, u"Select");
        music.GetSelectionList().SelectRange({0, kBar, 0, 1, kBar, kBarEnd}, edit);
    }
    editor.HandleMessages(200);
    editor.Window().ExecuteCommand(Command::RecordInFlexiTime, 0);
    double longestWait = 0;
    int key = 0;
    for (auto _ : state) { // a quaver
        const std::string name[] = {"48", "4A", "4C", "4D"};
        const std::string& now = name[key++ % 4];
        platform::RunCommand("midi 90 " + now + " 64");
        if (key % 4 == 0) platform::RunCommand("midi 90 30 64");
        longestWait = std::max(longestWait, editor.HandleMessages(200));
        platform::RunCommand("midi 80 " + now + " 0");
        if (key % 4 == 3) platform::RunCommand("midi 80 30 0");
        longestWait = std::max(longestWait, editor.HandleMessages(50));
    }
    editor.Window().GetPlay().Stop();
    state.counters["longest wait, ms"] = longestWait;
}
BENCHMARK(RecordInFlexiTime)->Arg(0)->Iterations(96)->Unit(benchmark::kMillisecond);

} // namespace
