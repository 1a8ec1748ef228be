// What changing the looks of the big score costs.
#include "app/application/installation.h"
#include "app/application/vellomar_application.h"
#include "components/vlm_chord_generator.h"
#include "core/files/disk_folder.h"
#include "core/resources/resource.h"
#include "dialogs/engraving/house_style_sheet_context.h"
#include "dialogs/styles/text_style_dialog.h"
#include "gui/application/gui_framework.h"
#include "gui/dialogs/list_property_sheet.h"
#include "platform/controls.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/window.h"
#include "score/bars/changed_bars.h"
#include "score/chords/chord_name.h"
#include "score/chords/guitar_frame_list.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/options/music_options.h"
#include "support/big_score.h"
#include "view/plain_view_owner.h"
#include "view/view_frame.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

namespace {

// The application object is made once, at the first call. The other steps run again at each call,
// and the benchmark library may call one benchmark several times while it looks for an iteration
// count.
void Start() {
    StartGuiFramework();
    static VellomarApplication application;
    application.SetProgramFolder(DiskFolder::GetProgramFolder());
    Installation::LoadResourceLibrary();
}

// UpdateWindow paints what is due at once instead of leaving it to a message loop, which these
// benchmarks don't have.
void ShowDialog(const GuiDialog& dialog) {
    ShowWindow(dialog.GetHandle(), SW_SHOW);
    UpdateWindow(dialog.GetHandle());
}

// On whichever page it stands; null when it isn't there.
HWND FindControl(HWND window, int id) {
    if (const HWND control = GetDlgItem(window, id)) return control;
    // GetDlgItem sees direct children only, so each child is searched in turn with all that is
    // below it. If an id occurs more than once, the first one found this way wins.
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        if (const HWND control = FindControl(child, id)) return control;
    return nullptr;
}

// The engraving rules without their loop.
class Rules {
public:
    // The pages need the sheet and the sheet needs the list of pages. So the sheet gets shown_
    // while it is still empty, and the loop fills it before Create.
    explicit Rules(Score& score)
        : context_(nullptr, score, PartSelection()), sheet_(nullptr, u"Rules", shown_),
          pages_(context_.MakePages(&sheet_)) {
        for (const auto& page : pages_)
            shown_.push_back(page.get());
        sheet_.Create();
        ShowDialog(sheet_);
    }
    int GetPageCount() const { return static_cast<int>(pages_.size()); }
    void ShowPage(int page) {
        sheet_.SelectPage(page);
        UpdateWindow(sheet_.GetHandle());
    }

private:
    // The members are initialised in this order: the context makes the pages, and the sheet must
    // exist by then. They go in reverse, and shown_ has only plain pointers to what pages_ owns.
    HouseStyleSheetContext context_;
    PropertySheetPageList shown_;
    ListPropertySheet sheet_;
    std::vector<std::unique_ptr<PropertySheetPage>> pages_;
};

// 100 ms.
void OpenEngravingRules(benchmark::State& state) {
    Start();
    Score& score = big_score::Shared();
    // The sheet is made and destroyed in each round, so closing it is part of the time.
    for (auto _ : state)
        Rules rules(score);
}
BENCHMARK(OpenEngravingRules)->Unit(benchmark::kMillisecond);

// Each page for the first time: 50 ms, the slowest one too.
void ShowPagesOfEngravingRules(benchmark::State& state) {
    Start();
    double slowest = 0;
    for (auto _ : state) {
        // A new sheet for each round, because a page can be shown for the first time only once.
        // Making it is not timed, but its end at the close of the round is.
        state.PauseTiming();
        Rules rules(big_score::Shared());
        state.ResumeTiming();
        // Starts at 1, so page 0 is in neither the time nor the slowest page.
        for (int page = 1; page < rules.GetPageCount(); ++page) {
            const auto start = std::chrono::steady_clock::now();
            rules.ShowPage(page);
            const std::chrono::duration<double, std::milli> taken =
                std::chrono::steady_clock::now() - start;
            slowest = std::max(slowest, taken.count());
        }
    }
    // The longest single page of all rounds, while the benchmark's own time is that of all these
    // pages together.
    state.counters["slowest_ms"] = slowest;
}
BENCHMARK(ShowPagesOfEngravingRules)->Unit(benchmark::kMillisecond);

// 16 ms.
void ClickInTextStyle(benchmark::State& state) {
    Start();
    Music& music = big_score::Shared().GetMusic();
    // A copy, so the dialog is not handed the entry of the shared score's house style. The style
    // must exist, as the result of Find is dereferenced directly.
    TextStyle style = *music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffPlain);
    TextStyleDialog dialog(nullptr, style, music);
    dialog.Create();
    ShowDialog(dialog);
    const HWND italic = FindControl(dialog.GetHandle(), 1820);
    if (!italic) return state.SkipWithError("there is nothing to click");
    for (auto _ : state) {
        // SendMessage comes back only when the click has been handled, so no message loop is
        // needed and the work falls into the time.
        SendMessage(italic, BM_CLICK, 0, 0);
        UpdateWindow(dialog.GetHandle());
    }
}
BENCHMARK(ClickInTextStyle)->Unit(benchmark::kMillisecond);

// On six strings: 50 ms.
void ProposeChordShapes(benchmark::State& state) {
    Start();
    Music& music = big_score::Shared().GetMusic();
    StaveType& guitar =
        *music.GetHouseStyle().StaveTypes().Find(StyleId(u"stafftype.tab.6.guitar"));
    int root = 0;
    for (auto _ : state) {
        // Goes 1, 2, up to 16, then 0, so that no two rounds in a row ask for the same chord.
        root = (root + 1) % 17;
        benchmark::DoNotOptimize(
            VlmChordGenerator(music).Generate(ChordName(root, 0, root), guitar).Count());
    }
}
BENCHMARK(ProposeChordShapes)->Unit(benchmark::kMillisecond);

// The visible page follows a changed rule in 1.5 times what going to it took in the new score.
void ChangeARule(benchmark::State& state) {
    // A score of its own, since the loop changes its rules and the shared one should stay as it is
    // for the other benchmarks.
    PlainViewOwner owner{big_score::Make()};
    ViewFrame frame;
    ScoreView::Settings settings;
    settings.isMaximized = true;
    auto* const view = new ScoreView(&frame, owner, owner, settings);
    UpdateWindow(view->GetHandle());
    // Measured once, before the loop: going to the middle of the score and painting it there is
    // what the rounds are compared with.
    const auto start = std::chrono::steady_clock::now();
    view->GoToBar(big_score::kBars / 2);
    UpdateWindow(view->GetHandle());
    const std::chrono::duration<double, std::milli> going =
        std::chrono::steady_clock::now() - start;
    MusicOptions& rules = owner.GetMusic().GetEngravingRules();
    for (auto _ : state) {
        {
            // The inner block ends the edit before the window is painted, so the painting shows
            // the finished change.
            const ScopedEdit edit(owner.GetMusic(), u"Rules");
            // Takes turns between two values, so that each round really changes the rule: 6144
            // becomes 7000, and 7000 becomes 6144 again.
            rules.SetSlurShoulder(rules.GetSlurShoulder() == 6144 ? 7000 : 6144, edit);
            // Three kinds of change are reported though only one option was set, so the view has
            // to follow a broad change of looks.
            edit.Changes().SetTextStylesChanged(true);
            edit.Changes().SetHouseStyleChanged(true);
            edit.Changes().SetOptionsChanged(true);
        }
        UpdateWindow(view->GetHandle());
    }
    state.counters["going there, ms"] = going.count();
}
BENCHMARK(ChangeARule)->Iterations(5)->Unit(benchmark::kMillisecond);

} // namespace
