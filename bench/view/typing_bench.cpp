// From a note that is entered to the window that shows it, in the big score. The argument is the
// bar, out of 2,000.
#include "platform/messages.h"
#include "platform/window.h"
#include "score/housestyle/house_style.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "support/big_score.h"
#include "view/commands/selection_commands.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/plain_view_owner.h"
#include "view/sample_score.h"
#include "view/text/score_view_text.h"
#include "view/text/string_editor.h"
#include "view/view_frame.h"

#include <benchmark/benchmark.h>

namespace {

using big_score::kStaves;

// A function, so that it can stand in the initialiser of a member as well as in a call.
ScoreView::Settings Maximized() {
    ScoreView::Settings settings;
    settings.isMaximized = true;
    return settings;
}

// The members are made in the order in which they stand. The view is given the owner and the
// frame, so both must stay above it.
struct OpenedScore {
    PlainViewOwner owner{big_score::Make()};
    ViewFrame frame;
    ScoreView* view = new ScoreView(&frame, owner, owner, Maximized());
};

// What a score in memory takes to be seen. It keeps its pages, so this happens once.
void ShowFirstPage(benchmark::State& state) {
    // The score and the frame are made before the loop: the time covers the view and its first
    // painting.
    PlainViewOwner owner{big_score::Make()};
    ViewFrame frame;
    for (auto _ : state) {
        auto* const view = new ScoreView(&frame, owner, owner, Maximized());
        UpdateWindow(view->GetHandle());
    }
}
BENCHMARK(ShowFirstPage)->Iterations(1)->Unit(benchmark::kMillisecond);

void TypeNote(benchmark::State& state) {
    // Static, so the score is made and opened once for all arguments and repeated calls. Notes
    // that an earlier call entered are still in it.
    static OpenedScore opened;
    ScoreView& view = *opened.view;
    Music& music = opened.owner.GetMusic();
    const int bar = static_cast<int>(state.range(0));
    view.GoToBar(bar);
    // Brings the bar to the window before the loop. Otherwise the first pass would also pay for
    // going there.
    UpdateWindow(view.GetHandle());
    int step = 35;
    for (auto _ : state) {
        {
            // The first pass enters step 40, the next 35, and so on. All go to the same start of
            // the bar, and each differs from the one before, so there is a change to show.
            step = step == 35 ? 40 : 35;
            NoteRest note(0, 1, kQuarterNote);
            note.BuildNotes().Insert(Note(step, NaturalPitch(step)));
            // Ends with the inner block, so the edit is complete before the focus policy is
            // applied and the window painted.
            const ScopedEdit edit(music, u"Add Note");
            NoteEntry(music, music.GetStaveAt(kStaves / 2), edit)
                .InsertNoteRest(note, music.GetBarStartPosition(bar));
        }
        view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
        UpdateWindow(view.GetHandle());
    }
}
BENCHMARK(TypeNote)->Arg(5)->Arg(1000)->Arg(1990)->Unit(benchmark::kMillisecond);

void SelectEverythingAndNothing(benchmark::State& state) {
    // Made anew for each call, unlike the score of TypeNote, so no earlier selection is left in
    // it.
    OpenedScore opened;
    ScoreView& view = *opened.view;
    UpdateWindow(view.GetHandle());
    for (auto _ : state) {
        SelectAll(view);
        // Without this painting between the two commands, Windows would join what both make
        // invalid, and one painting would be timed for two changes.
        UpdateWindow(view.GetHandle());
        SelectNone(view);
        UpdateWindow(view.GetHandle());
    }
}
BENCHMARK(SelectEverythingAndNothing)->Unit(benchmark::kMillisecond);

void ScrollByOneLine(benchmark::State& state) {
    PlainViewOwner owner{MakeSampleScore(4, 100)};
    ViewFrame frame;
    auto* const view = new ScoreView(&frame, owner, owner, Maximized());
    UpdateWindow(view->GetHandle());
    bool isDown = false;
    for (auto _ : state) {
        // Down in the first pass, up in the second: however many passes there are, the view stays
        // near its start and does not run to the end of the score.
        isDown = !isDown;
        view->OnScroll(false, isDown ? ScrollCode::LineDown : ScrollCode::LineUp, 0, nullptr);
        UpdateWindow(view->GetHandle());
    }
}
BENCHMARK(ScrollByOneLine)->Unit(benchmark::kMillisecond);

// The argument: how many characters the text has already.
void TypeIntoText(benchmark::State& state) {
    PlainViewOwner owner{MakeSampleScore(1, 8)};
    ViewFrame frame;
    auto* const view = new ScoreView(&frame, owner, owner, Maximized());
    UpdateWindow(view->GetHandle());
    Music& music = owner.GetMusic();
    TextStyle* const style = music.GetHouseStyle().TextStyles().Find(StyleIds::TextStaffPlain);
    ScoreViewText& text = view->GetTextEditor();
    // Without an open text there is no editor to send keys to.
    if (!text.EditNew(std::make_shared<Text>(int16_t{0}, StyledString(String(), style)),
                      music.GetStaveAt(0), 1, ScoreViewText::Offsets::OfStyle))
        return state.SkipWithError("nothing can be typed");
    constexpr int line = 50;
    String words;
    // Every 50th character is a line break, and of the others every 7th is a space: 49 is a space,
    // 50 and 350 are line breaks. 5,000 characters hold 100 line breaks.
    for (int i = 1; i <= state.range(0); ++i)
        words += i % line == 0 ? u'\n' : i % 7 == 0 ? u' ' : u'a';
    StringEditor& field = *text.GetEditor();
    field.ReplaceSelection(words);
    for (auto _ : state) {
        // SendMessage goes past the message queue, where a key would be translated into its
        // character, so WM_CHAR is sent too. Each call returns after the message was handled, and
        // the paintings below find the new letter.
        SendMessage(field.GetHandle(), WM_KEYDOWN, 'X', 0);
        SendMessage(field.GetHandle(), WM_CHAR, u'x', 0);
        UpdateWindow(field.GetHandle());
        UpdateWindow(view->GetHandle());
    }
}
// Each pass makes the text one letter longer. The fixed 100 passes keep it near the argument: from
// 5,000 to 5,100.
BENCHMARK(TypeIntoText)->Arg(0)->Arg(5000)->Iterations(100)->Unit(benchmark::kMillisecond);

} // namespace
