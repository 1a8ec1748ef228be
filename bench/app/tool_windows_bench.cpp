// What the windows around the score cost, in the big score. The argument is 1 when they are shown.
#include "app/application/installation.h"
#include "app/application/vellomar_application.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/vellomar_main_window_play.h"
#include "commands/command.h"
#include "document/open_score.h"
#include "gui/application/gui_framework.h"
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

using Clock = std::chrono::steady_clock;

constexpr int kWindows[] = {Command::Keypad,   Command::Properties, Command::Navigator,
                            Command::Playback, Command::Mixer,      Command::Parts,
                            Command::Video};

double MillisecondsSince(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

// The editor without its message loop, with the big score.
class Editor {
public:
    Editor() {
        StartGuiFramework();
        application_.SetProgramFolder(DiskFolder::GetProgramFolder());
        Installation::LoadResourceLibrary();
        window_ = std::make_unique<VellomarMainWindow>();
        window_->Start();
        window_->AddNewScore(big_score::Make());
    }

    VellomarMainWindow& Window() { return *window_; }
    ScoreView& View() { return *window_->GetCurrentView(); }

    void ShowWindows(bool isShown) {
        for (const int command : kWindows)
            if (window_->CarriesOut(command) && window_->IsToolWindowShown(command) != isShown)
                window_->ExecuteCommand(command, 0);
        HandleMessages(1000);
    }
    // Answers how long a key would have had to wait, at most.
    double HandleMessages(double milliseconds) {
        double longest = 0;
        const auto start = Clock::now();
        while (MillisecondsSince(start) < milliseconds) {
            MSG message;
            const auto before = Clock::now();
            if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) continue;
            TranslateMessage(&message);
            DispatchMessage(&message);
            longest = std::max(longest, MillisecondsSince(before));
        }
        return longest;
    }

private:
    VellomarApplication application_;
    std::unique_ptr<VellomarMainWindow> window_;
};

Editor& GetEditor(const benchmark::State& state) {
    static Editor& editor = *new Editor; // the windows stay until the program ends
    editor.ShowWindows(state.range(0) != 0);
    return editor;
}

void SelectFirstNote(ScoreView& view, int barIndex) {
    Music& music = view.GetMusic();
    Stave& stave = music.GetStaveAt(0);
    Bar& bar = *stave.GetBarAt(barIndex);
    const auto note = std::find_if(bar.Items().begin(), bar.Items().end(), [](const Item* item) {
        return item->TypeId() == TypeCode::NoteRest;
    });
    const ScopedEdit edit(music, u"Select");
    music.GetSelectionList().SelectItem(stave, bar, **note, 0, edit);
}

void SelectEverything(benchmark::State& state) {
    Editor& editor = GetEditor(state);
    double longestWait = 0;
    for (auto _ : state) {
        DoViewCommand(editor.View(), Command::SelectAll);
        UpdateWindow(editor.View().GetHandle());
        state.PauseTiming();
        longestWait = std::max(longestWait, editor.HandleMessages(1000)); // the properties follow
        DoViewCommand(editor.View(), Command::SelectNone);
        editor.HandleMessages(200);
        state.ResumeTiming();
    }
    state.counters["longest wait, ms"] = longestWait;
}
BENCHMARK(SelectEverything)->Arg(0)->Arg(1)->Iterations(5)->Unit(benchmark::kMillisecond);

void MoveNoteByKey(benchmark::State& state) {
    Editor& editor = GetEditor(state);
    constexpr int bar = 1000;
    editor.View().GoToBar(bar);
    SelectFirstNote(editor.View(), bar);
    editor.HandleMessages(200);
    bool isUp = false;
    for (auto _ : state) {
        isUp = !isUp;
        DoViewCommand(editor.View(), isUp ? Command::StepObjectsUp : Command::StepObjectsDown);
        UpdateWindow(editor.View().GetHandle());
        editor.HandleMessages(0.01); // what waits already
    }
}
BENCHMARK(MoveNoteByKey)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void Scroll(benchmark::State& state) {
    Editor& editor = GetEditor(state);
    bool isDown = false;
    for (auto _ : state) {
        isDown = !isDown;
        editor.View().OnScroll(false, isDown ? ScrollCode::LineDown : ScrollCode::LineUp, 0,
                               nullptr);
        UpdateWindow(editor.View().GetHandle());
        editor.HandleMessages(0.01);
    }
}
BENCHMARK(Scroll)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ReportTime(benchmark::State& state) {
    Editor& editor = GetEditor(state);
    TimeCodeSender& sender = editor.Window().GetPlay().GetPlayer().GetTimeCodeSender();
    int64_t time = 0;
    for (auto _ : state)
        sender.TimeCode(time += 4000, false);
}
BENCHMARK(ReportTime)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ReportLevels(benchmark::State& state) {
    Editor& editor = GetEditor(state);
    MIDIPlay& player = editor.Window().GetPlay().GetPlayer();
    int level = 0;
    for (auto _ : state) {
        level = (level + 7) % 128;
        for (int stave = 0; stave < big_score::kStaves; ++stave)
            player.OnStaveLevel(stave, level);
        editor.HandleMessages(0.01);
    }
}
BENCHMARK(ReportLevels)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ExtractParts(benchmark::State& state) {
    Editor& editor = GetEditor(state);
    OpenScore& score = *editor.Window().GetCurrentScore();
    Music& music = score.GetMusic();
    if (music.GetParts().GetPartsInScoreOrder().empty())
        for (int i = 0; i < big_score::kStaves; ++i)
            music.GetParts().Add({&music.GetStaveAt(i)}, EditContext());
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / "tool_windows_bench";
    for (auto _ : state) {
        PartExtractor(score, editor.Window(), editor.Window())
            .Run(false, DiskFolder(String::FromUtf8(folder.c_str())));
        state.PauseTiming();
        const auto files = std::filesystem::directory_iterator(folder);
        state.counters["files"] = static_cast<double>(std::distance(begin(files), end(files)));
        std::filesystem::remove_all(folder);
        state.ResumeTiming();
    }
}
BENCHMARK(ExtractParts)->Arg(1)->Iterations(2)->Unit(benchmark::kMillisecond);

// How far the film is from the music, looked up ten times a second.
void FollowTheMusic(benchmark::State& state) {
    Editor& editor = GetEditor(state);
    const std::string film = std::filesystem::temp_directory_path() / "tool_windows_bench.mp4";
    const std::string command =
        "ffmpeg -nostdin -v error -y -f lavfi -i testsrc=s=320x240:r=25:d=20 -pix_fmt yuv420p " + film;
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
        const double music = static_cast<double>(score.GetCurrentPosition()->time) / 100;
        worst = std::max(worst, std::abs(clip->GetPlayer().GetPosition() - music));
    }
    editor.Window().GetPlay().Stop();
    state.counters["furthest apart, ms"] = worst;
}
BENCHMARK(FollowTheMusic)->Arg(1)->Iterations(100)->Unit(benchmark::kMillisecond);

} // namespace
