/*
 * Arranges copied music for the selected staves and lets the user edit the styles for it. The
 * command checks the target and the clipboard, has a style chosen, and runs the arranger within a
 * single edit. Each stage answers an ArrangeResult, and the first that is not Fine ends the work
 * or leads to a question. When the edit is closed, the last result decides which message is shown.
 */
#include "app/arranging/arrange_commands.h"

#include "app/arranging/arrange_dialog.h"
#include "app/arranging/arrange_style_list.h"
#include "app/arranging/arrange_warning_dialog.h"
#include "arranging/arranger.h"
#include "document/file_clipboard.h"
#include "gui/cursor.h"
#include "gui/dialogs/progress_dialog.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "texts/arranging.h"
#include "texts/editing.h"
#include "view/score_view.h"

#include <algorithm>
#include <span>

namespace {

struct Message {
    ArrangeResult result;
    int text;
};
// With these results the work can go on if the user agrees. Those in kFailures end it and are told
// afterwards.
constexpr Message kQuestions[] = {{ArrangeResult::ManyBars, Texts::ArrangeManyBars},
                                  {ArrangeResult::ThinSecondVoice, Texts::ArrangeThinSecondVoice}};
constexpr Message kFailures[] = {
    {ArrangeResult::NoInstruments, Texts::StyleHasNoSelectedInstrument},
    {ArrangeResult::TooFewLines, Texts::TooFewLinesForStyle},
    {ArrangeResult::NoDivision, Texts::LinesCannotBeSharedOut}};

// Answers 0 for a result without a text. Callers use the number as a condition, so no text in the
// tables may have the number 0.
int FindText(std::span<const Message> messages, ArrangeResult result) {
    const auto found = std::ranges::find(messages, result, &Message::result);
    return found == messages.end() ? 0 : found->text;
}

// What the user was asked about and did not want counts as cancelled.
ArrangeResult Arrange(ScoreView& view, const ArrangeStyle& style, const SelectionRange& target,
                      const EditContext& edit) {
    const BusyCursor busy;
    ProgressDialog progress(&view, ResId(Texts::Arranging).GetString(),
                            ProgressDialog::Cancelling::AtOnce);
    Arranger arranger(view.GetScore(), style, &progress);
    ArrangeResult result = arranger.Load(edit);
    // Analyses only what was loaded without objection. A question from Load that is answered with
    // yes goes on to Assign without this step.
    if (result == ArrangeResult::Fine) result = arranger.Analyse();
    // Yes turns the result into Fine, no into Cancelled. Results that are no question pass through
    // to the test below.
    if (const int question = FindText(kQuestions, result))
        result = progress.AskYesNo(ResId(question).GetString()) ? ArrangeResult::Fine
                                                                : ArrangeResult::Cancelled;
    if (result != ArrangeResult::Fine) return result;
    // Asked before Assign writes, and only when music behind the target would be replaced.
    if (arranger.ReplacesMusicAfter(target, edit) &&
        !progress.AskYesNo(ResId(Texts::ArrangeBeyondSelection).GetString()))
        return ArrangeResult::Cancelled;
    return arranger.Assign(target, edit);
}

} // namespace

void ArrangeCopiedMusic(ScoreView& view, NotAgainMessages& messages) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    // The range must also have a first stave in the part that the view shows.
    const bool hasTarget = selection.IsRange() && selection.GetFirst(view.GetPart());
    if (!hasTarget || !FileClipboard::Get().HasContents()) {
        ArrangeWarningDialog(&view).DoModal();
        return;
    }
    ArrangeStyleList styles(messages);
    if (!ArrangeDialog(&view, styles, ArrangeDialog::Mode::Choose).DoModal()) return;
    const ArrangeStyle* const style = styles.GetCurrent();
    // The dialog can be confirmed while the list has no current style.
    if (!style) return;
    // A copy, taken before the edit begins, so it stays the same if the selection changes while
    // the music is written.
    const SelectionRange target = selection.GetRange();
    ArrangeResult result;
    {
        // The inner block closes the edit before a message is shown. Its scope covers loading and
        // questions too, so all that is written is one step.
        ScopedEdit edit = view.BeginEdit(Texts::Paste);
        result = Arrange(view, *style, target, edit);
        // What was written before the user stopped it stays, and can be undone.
        if (result != ArrangeResult::Fine && result != ArrangeResult::Cancelled) edit.Abandon();
    }
    // NothingToArrange is not in kFailures, so at most one of the two messages appears.
    if (result == ArrangeResult::NothingToArrange) ArrangeWarningDialog(&view).DoModal();
    if (const int text = FindText(kFailures, result)) view.ShowMessage(ResId(text).GetString());
}

void EditArrangeStyles(GuiWindow& parent, NotAgainMessages& messages) {
    ArrangeStyleList styles(messages);
    ArrangeDialog(&parent, styles, ArrangeDialog::Mode::Edit).DoModal();
}
