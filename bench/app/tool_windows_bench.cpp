// What the windows around the score cost, in the big score. The argument is 1 when they are shown.
#include "big_score_editor.h"

#include "app/playback/vellomar_main_window_play.h"
#include "commands/command.h"
#include "dialogs/parts/virtual_part_extract_dialog.h"
#include "document/open_score.h"
#include "platform/display/control_commands.h"
#include "platform/messages.h"
#include "platform/window.h"
#include "score/music_parts.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "support/big_score.h"
#include "toolwindows/parts/part_extractor.h"
#include "view/commands/score_view_commands.h"
#include "view/score_view.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <iterator>

namespace {

// Only the selecting and the painting of the score are timed. The rest of the round is paused: it
// lets the tool windows catch up and clears the selection, so that each round begins with nothing
// selected.
void SelectEverything(benchmark::State& state) {
    BigScoreEditor& editor = GetBigScoreEditor(state.range(0) != 0);
    double longestWait = 0;
    for (auto _ : state) {
        DoViewCommand(editor.View(), Command::SelectAll);
        UpdateWindow(editor.View().GetHandle());
        state.PauseTiming();
        // Taken while the benchmark's clock stands still, so this wait appears in the counter and
        // not in the time. The wait after SelectNone is not counted at all.
        longestWait = std::max(longestWait, editor.HandleMessages(1000)); // the properties follow
        DoViewCommand(editor.View(), Command::SelectNone);
        editor.HandleMessages(200);
        state.ResumeTiming();
    }
    state.counters["longest wait, ms"] = longestWait;
}
BENCHMARK(SelectEverything)->Arg(0)->Arg(1)->Iterations(5)->Unit(benchmark::kMillisecond);

void MoveNoteByKey(benchmark::State& state) {
    BigScoreEditor& editor = GetBigScoreEditor(state.range(0) != 0);
    constexpr int bar = 1000;
    editor.View().GoToBar(bar);
    SelectFirstNote(editor.View(), bar);
    // What the jump and the selection have set off is handled here, before the first timed round.
    editor.HandleMessages(200);
    bool isUp = false;
    for (auto _ : state) {
        // Up in one round and down in the next, so the note stays within a step of where it began
        // however many rounds there are.
        isUp = !isUp;
        DoViewCommand(editor.View(), isUp ? Command::StepObjectsUp : Command::StepObjectsDown);
        UpdateWindow(editor.View().GetHandle());
        editor.HandleMessages(0.01); // what waits already
    }
}
BENCHMARK(MoveNoteByKey)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void Scroll(benchmark::State& state) {
    BigScoreEditor& editor = GetBigScoreEditor(state.range(0) != 0);
    bool isDown = false;
    for (auto _ : state) {
        // Down and up in turn, so the view stays near its place and doesn't run into the end of
        // the score.
        isDown = !isDown;
        editor.View().OnScroll(false, isDown ? ScrollCode::LineDown : ScrollCode::LineUp, 0,
                               nullptr);
        UpdateWindow(editor.View().GetHandle());
        // A message begun within the 0.01 ms is still finished, so its whole cost is in the round.
        editor.HandleMessages(0.01);
    }
}
BENCHMARK(Scroll)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ReportTime(benchmark::State& state) {
    BigScoreEditor& editor = GetBigScoreEditor(state.range(0) != 0);
    TimeCodeSender& sender = editor.Window().GetPlay().GetPlayer().GetTimeCodeSender();
    // Grows by 4000 before each report: 4000, 8000, 12000. No report repeats the time before it,
    // so none can be passed over as unchanged.
    int64_t time = 0;
    // No messages are handled in this loop, so what is timed is the call itself and not what it
    // may leave in the queue.
    for (auto _ : state)
        sender.TimeCode(time += 4000, false);
}
BENCHMARK(ReportTime)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ReportLevels(benchmark::State& state) {
    BigScoreEditor& editor = GetBigScoreEditor(state.range(0) != 0);
    MIDIPlay& player = editor.Window().GetPlay().GetPlayer();
    int level = 0;
    for (auto _ : state) {
        // Steps of 7 reach all 128 levels before one comes again, as 7 and 128 have no common
        // factor: after 126 comes 133 % 128 = 5.
        level = (level + 7) % 128;
        // Every stave reports before the messages are handled once, so a round costs one update of
        // all the levels.
        for (int stave = 0; stave < big_score::kStaves; ++stave)
            player.OnStaveLevel(stave, level);
        editor.HandleMessages(0.01);
    }
}
BENCHMARK(ReportLevels)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ExtractParts(benchmark::State& state) {
    BigScoreEditor& editor = GetBigScoreEditor(state.range(0) != 0);
    OpenScore& score = *editor.Window().GetCurrentScore();
    Music& music = score.GetMusic();
    // The editor is shared and this function may run more than once, so the parts, one for each
    // stave, are added only if the score has none yet.
    if (music.GetParts().GetPartsInScoreOrder().empty())
        for (int i = 0; i < big_score::kStaves; ++i)
            music.GetParts().Add({&music.GetStaveAt(i)}, EditContext());
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / "tool_windows_bench";
    VirtualPartExtractDialog::GetRemembered().opensFiles = false; // the next time it would ask
    for (auto _ : state) {
        // Needed in each round, because the round before removed the folder with all that was in
        // it.
        std::filesystem::create_directories(folder);
        PartExtractor(score, editor.Window().GetParts(), editor.Window())
            .Run(false, DiskFolder(String::FromUtf8(folder.c_str())));
        state.PauseTiming();
        const auto files = std::filesystem::directory_iterator(folder);
        // Set anew in each round, so it tells the files of the last round and not their sum.
        state.counters["files"] = static_cast<double>(std::distance(begin(files), end(files)));
        std::filesystem::remove_all(folder);
        state.ResumeTiming();
    }
}
BENCHMARK(ExtractParts)->Arg(1)->Iterations(2)->Unit(benchmark::kMillisecond);

// How far the film is from the music, looked up ten times a second.
void FollowTheMusic(benchmark::State& state) {
    BigScoreEditor& editor = GetBigScoreEditor(state.range(0) != 0);
    const std::string film = std::filesystem::temp_directory_path() / "tool_windows_bench.mp4";
    // The film lasts 20 s. The music plays for 1 s before the loop and for 100 rounds of 100 ms in
    // it, about 11 s in all, so the film doesn't end during the measurement.
    const std::string command =
        "ffmpeg -nostdin -v error -y -f lavfi -i testsrc=s=320x240:r=25:d=20 -pix_fmt yuv420p " +
        film;
    // The film is made before anything is played; without it there is nothing to compare, so the
    // benchmark is skipped.
    if (std::system(command.c_str()) != 0) return state.SkipWithError("no ffmpeg");
    const OpenScore& score = *editor.Window().GetCurrentScore();
    platform::RunCommand("file " + film);
    editor.Window().ExecuteCommand(Command::AddVideo, 0);
    VideoClip* const clip = editor.Window().GetFilm(score);
    if (!clip) return state.SkipWithError("no film");
    editor.Window().GetPlay().GoToStart();
    editor.Window().GetPlay().Play();
    editor.HandleMessages(1000); // both have begun
    double worst = 0;
    for (auto _ : state) {
        editor.HandleMessages(100);
        // The score's time counts hundredths of a millisecond: 250000 becomes 2500 ms, which can
        // be compared with the position of the clip.
        const double music = static_cast<double>(score.GetCurrentPosition()->time) / 100;
        // A film that is ahead counts just like one that is behind.
        worst = std::max(worst, std::abs(clip->GetPlayer().GetPosition() - music));
    }
    editor.Window().GetPlay().Stop();
    state.counters["furthest apart, ms"] = worst;
}
BENCHMARK(FollowTheMusic)->Arg(1)->Iterations(100)->Unit(benchmark::kMillisecond);

} // namespace
