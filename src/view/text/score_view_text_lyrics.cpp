// Typing lyrics: syllable after syllable, from note to note.

#include "gui/clipboard.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/lyric_voices.h"
#include "score/lyrics/syllables.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave_base.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/score_view.h"
#include "view/text/score_view_text.h"
#include "view/text/string_editor.h"

#include <utility>

namespace {

// East Asian words have no line that holds them: each further note gets a dash of its own.
bool IsHeldWithDash(const LyricItem& lyric) {
    return lyric.GetSyllableType() == LyricItem::Syllable::EndOfWord &&
           lyric.GetStyledString().GetText().HasEastAsianCharacter();
}

} // namespace

LyricItem* ScoreViewText::GetLyric() const {
    return As<LyricItem>(item_);
}

// A separator that follows another one holds the syllable before for one more note.
void ScoreViewText::MoveOnInLyrics(bool isWordEnd) {
    BarPlace next;
    const bool goesOn = FindNextNote(next);
    const LyricItem& lyric = *GetLyric();
    std::shared_ptr<LyricItem> created = LyricItem::MakeNext(lyric, next.position);
    created->GetStyledString().SetShown(true, bar_->Context(EditContext()));
    StaveBase& stave = *stave_;
    const Music& music = view_.GetMusic();
    const uint8_t voices = GetVoicesToFollow();
    const TextLook look = editor_->GetTextLook();
    LyricItem* previous = previous_;
    Bar* previousBar = previousBar_;
    if (previous && editor_->GetLength() == 0) {
        if (goesOn && IsHeldWithDash(*previous)) {
            editor_->ReplaceSelection(u"\u2014");
            const Continuation end{true, 0};
            Finish(&end);
        } else {
            HoldPreviousSyllable(goesOn ? &next : nullptr);
            Cancel();
        }
    } else {
        previous = GetLyric();
        previousBar = bar_;
        // Who goes through a verse that is there leaves its lines as they are.
        const bool isSameEnd =
            isWordEnd && !isNew_ && lyric.GetSyllableType() == LyricItem::Syllable::EndOfWord;
        Continuation end{isWordEnd, isSameEnd ? lyric.GetDuration() : 0};
        if (!isWordEnd && goesOn)
            end.duration = music.GetBarStartPosition(next.bar) + next.position - lyric.GetStart();
        const bool isEmpty = editor_->GetPlainText().Trimmed().IsEmpty();
        Finish(&end);
        if (isEmpty) previous = nullptr;
    }
    if (!goesOn || !EditNew(std::move(created), stave, next.bar, Offsets::OfItem, voices)) return;
    if (!isNew_) return;
    editor_->SetTextLook(look);
    previous_ = previous;
    previousBar_ = previousBar;
}

// The line of a word's last syllable reaches to the note that is skipped, hyphens to the next one.
void ScoreViewText::HoldPreviousSyllable(const BarPlace* next) {
    const Music& music = view_.GetMusic();
    int32_t end = item_->GetStart();
    if (previous_->GetSyllableType() == LyricItem::Syllable::WithinWord && next)
        end = music.GetBarStartPosition(next->bar) + next->position;
    const int32_t duration = end - previous_->GetStart();
    if (duration <= previous_->GetDuration()) return; // it lasts as long already
    const ScopedEdit edit = view_.BeginEdit(Texts::CreateText);
    const BarEditContext context = previousBar_->Context(edit);
    edit.Changes().AddRespacedBar(previousBar_->GetIndex());
    previous_->SetDuration(duration, context);
    previous_->SetNumNotes(previous_->GetNumNotes() + 1, context);
}

// To the nearest one of the same verse. Going back from an empty syllable also gives the one before
// its own note back.
bool ScoreViewText::GoToSyllable(bool forwards) {
    const TextStyle* const verse = GetLyric()->GetTextStyle();
    const uint8_t voices = GetVoicesToFollow();
    StaveBase& stave = *stave_;
    const int32_t from = item_->GetStart();
    LyricItem* found = nullptr;
    Bar* foundBar = nullptr;
    const int step = forwards ? 1 : -1;
    for (int index = bar_->GetIndex(); !found && index > 0 && index < stave.GetNumBarEntries();
         index += step) {
        Bar& bar = *stave.GetBarAt(index);
        for (Item* item : bar.Items()) {
            auto* const lyric = As<LyricItem>(item);
            if (!lyric || lyric == item_ || lyric->GetTextStyle() != verse) continue;
            if (!AreSungBy(*lyric, voices)) continue;
            const int32_t at = lyric->GetStart();
            if (forwards ? at <= from || found : at >= from) continue;
            found = lyric;
            foundBar = &bar;
        }
    }
    if (!found) return false;

    const bool wasEmpty = editor_->GetPlainText().Trimmed().IsEmpty();
    FinishIfEditing();
    {
        const ScopedEdit edit = view_.BeginEdit(Texts::EditText);
        const BarEditContext context = foundBar->Context(edit);
        if (wasEmpty && !forwards) {
            found->SetSyllableType(LyricItem::Syllable::EndOfWord, context);
            found->SetNumNotes(1, context);
            found->SetDuration(0, context);
        }
        view_.GetMusic().GetSelectionList().SelectItem(stave, *foundBar, *found,
                                                       LyricItem::kTextPart, edit);
    }
    if (EditSelection() && forwards) editor_->Select(0, 0);
    return true;
}

// Takes the next syllable off the text that was copied, and goes on: a verse can be pasted note by
// note.
bool ScoreViewText::PasteSyllable() {
    if (!Clipboard::HasText()) return false;
    const String whole = Clipboard::GetText();
    String rest = whole;
    String syllable;
    const SyllableEnd end = TakeSyllable(rest, syllable);
    editor_->ReplaceSelection(syllable);
    Clipboard(&view_).CopyText(rest);
    taken_ = TakenText{whole, rest};
    if (end == SyllableEnd::Text) {
        EndHeldPaste();
        return true;
    }
    MoveOnInLyrics(end == SyllableEnd::Word);
    if (!IsEditing()) EndHeldPaste();
    return true;
}
