#include "commands/command.h"
#include "core/tree_node.h"
#include "core/tree_node_reader.h"
#include "noteinput/editing_fixture.h"
#include "platform/time.h"
#include "score/instruments/default_instrument.h"
#include "score/instruments/instrument.h"
#include "score/instruments/instrument_list.h"
#include "view/commands/score_view_commands.h"
#include "view/edit/score_view_mouse_editor.h"

#include <random>

namespace {

// Says yes to every question.
class Answers {
public:
    Answers() : timer_(SetTimer(nullptr, 0, 10, Answer)) {}
    ~Answers() { KillTimer(nullptr, timer_); }

private:
    static void Answer(HWND, UINT, UINT_PTR, DWORD) {
        const HWND active = GetActiveWindow();
        if (active && !FindWindowObject(active)) platform::RunCommand("key enter");
    }
    UINT_PTR timer_;
};

// Somebody who clicks, drags and types without a plan.
class RandomHands : public EditingTest {
protected:
    RandomHands() : EditingTest(0, 6) {
        const EditContext building;
        for (const WChar* entry : {u"Instrument \"Flute\" {FullName \"Flute\"}",
                                   u"Instrument \"Piano\" {FullName \"Piano\" NumStaves \"2\"}"})
            music.GetInstruments().Create(DefaultInstrument(*ReadTreeNodeFromString(entry)),
                                          music.GetNumStaves(), building);
        view->Refresh();
        Paint();
    }

    int Below(int limit) { return std::uniform_int_distribution<>(0, limit - 1)(random); }
    // Often on something.
    POINT AnyPoint() {
        const VisiblePage& page = view->GetVisiblePages().front();
        const int count = page.regions.Count();
        if (count > 0 && Below(4) > 0) {
            const DrawnRegion& region = *std::next(page.regions.begin(), Below(count));
            return view->GetViewTransform().ScoreToPixel(
                {page.x + (region.left + region.right) / 2, (region.top + region.bottom) / 2});
        }
        const RECT client = view->GetClientRectangle();
        return {Below(client.right), Below(client.bottom)};
    }

    void ActOnce() {
        constexpr uint32_t keys[] = {'A',
                                     'B',
                                     'C',
                                     'D',
                                     'E',
                                     'F',
                                     'G',
                                     'N',
                                     'R',
                                     'T',
                                     '0',
                                     '4',
                                     '5',
                                     '6',
                                     'C' | KeyCode::kCtrl,
                                     'X' | KeyCode::kCtrl,
                                     'V' | KeyCode::kCtrl,
                                     'Z' | KeyCode::kCtrl,
                                     'Z' | KeyCode::kCtrl,
                                     'Y' | KeyCode::kCtrl,
                                     'A' | KeyCode::kCtrl,
                                     '3' | KeyCode::kCtrl,
                                     VK_ESCAPE,
                                     VK_OEM_MINUS,
                                     VK_OEM_PERIOD,
                                     VK_LEFT | KeyCode::kExtended,
                                     VK_RIGHT | KeyCode::kExtended,
                                     VK_UP | KeyCode::kExtended,
                                     VK_DOWN | KeyCode::kExtended,
                                     VK_DELETE | KeyCode::kExtended,
                                     'E' | KeyCode::kShift,
                                     VK_RIGHT | KeyCode::kExtended | KeyCode::kShift,
                                     VK_RETURN};
        constexpr const char* typed[] = {"key ctrl+e", "key ctrl+k", "key ctrl+l", "key ctrl+t",
                                         "text ab-",   "key space",  "key escape", "key backspace",
                                         "key left",   "key ctrl+v", "key ctrl+b", "text x y",
                                         "key return", "key delete", "key ctrl+z"};
        constexpr int commands[] = {Command::AddBarAtEnd,
                                    Command::RespellNotesUpwards,
                                    Command::AlignInARow,
                                    Command::ResetPosition,
                                    Command::ResetDesign,
                                    Command::Flip,
                                    Command::HideOrShow,
                                    Command::ExchangeVoices1And2,
                                    Command::FilterEverything,
                                    Command::FilterLyrics,
                                    Command::FilterVoice1,
                                    Command::FilterTopNotesOfChords,
                                    Command::SelectBar,
                                    Command::FirstLineStyle,
                                    Command::FirstLineStyle + 1,
                                    Command::FirstLineStyle + 2,
                                    Command::FirstLineStyle + 3,
                                    Command::Play,
                                    Command::ExtendLineToNote,
                                    Command::ShowInAll,
                                    Command::FilterDynamics,
                                    Command::SelectMore,
                                    Command::MoveToStaveBelow,
                                    Command::MoveToOriginalStave,
                                    Command::ZoomOut,
                                    Command::ZoomIn};
        constexpr int firstItemCommand = Command::InputNotes;
        constexpr int countOfItemCommands = Command::FindNext + 1 - Command::InputNotes;
        switch (Below(8)) {
        case 0:
        case 1:
            return Click(AnyPoint(), kLeftButton,
                         KeyCode(Below(4) ? 0 : KeyCode::kShift | KeyCode::kCtrl * Below(2)));
        case 2:
            return Drag(AnyPoint(), AnyPoint(), KeyCode(Below(3) ? 0 : KeyCode::kShift),
                        Below(3) ? 0 : 160);
        case 3: {
            const POINT at = AnyPoint();
            Click(at);
            view->OnMouseDoubleClick(kLeftButton, KeyCode(), at.x, at.y);
            return view->OnMouseUp(kLeftButton, KeyCode(), at.x, at.y);
        }
        case 4:
            return Drive({typed[Below(std::size(typed))]});
        case 5:
            DoViewCommand(*view, Below(2) ? commands[Below(std::size(commands))]
                                          : firstItemCommand + Below(countOfItemCommands));
            return;
        default:
            return Key(keys[Below(std::size(keys))]);
        }
    }

    std::mt19937 random;
    Answers answers;
};

TEST_F(RandomHands, LeaveAScoreThatCanBeUndone) {
    const char* const rounds = std::getenv("ROUNDS");
    const char* const seed = std::getenv("SEED");
    random.seed(seed ? std::atoi(seed) : 1);
    for (int i = rounds ? std::atoi(rounds) : 60; i > 0; --i) {
        ActOnce();
        Paint();
    }
    view->CommitTextEdit();
    view->GetMouseEditor().EndGesture();
    while (CountSteps() > 0)
        music.GetHistory().Undo();
    Paint();
    for (int stave = 0; stave < music.GetNumStaves(); ++stave)
        for (int bar = 1; bar <= 6; ++bar)
            EXPECT_EQ("0 BarRest", Bar(bar, stave));
}

} // namespace
