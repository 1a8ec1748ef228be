// How typing goes on with the next text: at the next note, or beat.

#include "score/bars/bar.h"
#include "score/bars/songs.h"
#include "score/engraving/sign_kind.h"
#include "score/housestyle/text_style.h"
#include "score/lyrics/lyric_item.h"
#include "score/lyrics/lyric_voices.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave_base.h"
#include "score/text/styled_string.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/score_view.h"
#include "view/text/score_view_text.h"
#include "view/text/string_editor.h"
#include "view/text/words_of_item.h"

#include <algorithm>
#include <utility>

// Lyrics move on whatever their style; other texts need a style with one of the two flags. An item
// without words has no style, hence the null check.
bool ScoreViewText::MovesOn() const {
    const TextStyle* const style = StyleOf(item_);
    return GetLyric() || (style && (style->HasFlag(TextStyle::AtNotes) ||
                                    style->HasFlag(TextStyle::ChordSymbols)));
}

// It stays open: words typed behind it would be taken for keys that write notes.
bool ScoreViewText::IsLastWord() const {
    // Blank text never counts as a last word, even when no place follows, so MoveOn types no space
    // into an empty field.
    BarPlace next;
    return !editor_->GetPlainText().Trimmed().IsEmpty() &&
           !(GetLyric() ? FindNextNote(next) : FindNextPlace(next));
}

void ScoreViewText::TypeBehindLastNote(const String& separator) {
    // Pressing the key again adds nothing, so separators do not pile up at the end of the text.
    if (!editor_->GetPlainText().EndsWith(separator)) editor_->ReplaceSelection(separator);
}

// Nothing came after it; the text would not stand in the middle of its note.
void ScoreViewText::DropLastSpace() {
    const int length = editor_->GetLength();
    if (!MovesOn() || !IsLastWord() || !editor_->GetPlainText().EndsWith(u" ")) return;
    // A space that the text already had in the score stays; only an edited text loses its last
    // one.
    if (editor_->GetStyledText() == WordsOf(item_)->GetText()) return; // nothing was typed
    editor_->Select(length - 1, length);
    editor_->ReplaceSelection(String());
}

void ScoreViewText::MoveOn() {
    if (IsLastWord()) return TypeBehindLastNote(u" ");
    if (GetLyric()) return MoveOnInLyrics(true);
    BarPlace place;
    const bool goesOn = FindNextPlace(place);
    // The look is read before FinishIfEditing because GetTextLook needs the field's looks_, which
    // Detach resets. The stave and voices are also kept in locals for the steps after it.
    const TextLook look = editor_->GetTextLook();
    std::shared_ptr<Item> next = item_->Clone();
    StaveBase& stave = *stave_;
    const uint8_t voices = GetVoicesToFollow();
    // The emptied clone has two uses: it is the pattern that EditExisting compares with, and the
    // new text when nothing matches.
    WordsOf(next.get())->SetText(String());
    WordsOf(next.get())->SetShown(true, bar_->Context(EditContext()));
    FinishIfEditing();
    if (!goesOn) return;
    next->StorePosition(place.position);
    if (EditExisting(*next, stave, place.bar, voices)) return;
    // Only a new text takes over the look; one that was already there keeps its own.
    if (EditNew(std::move(next), stave, place.bar, Offsets::OfItem, voices))
        editor_->SetTextLook(look);
}

bool ScoreViewText::EditExisting(Item& wanted, StaveBase& stave, int barIndex, uint8_t voices) {
    Bar& bar = *stave.GetBarAt(barIndex);
    // Each voice has its own fingerings, and can have its own words; chord symbols are for all.
    const TextStyle* const style = StyleOf(&wanted);
    const bool isOfVoice = style && GetSignKind(*style) == SignKind::Fingering;
    const auto isIt = [&](Item* item) {
        if (item->Position() != wanted.Position() || StyleOf(item) != style) return false;
        const auto* const words = As<LyricItem>(item);
        // Syllables must be sung by one of the voices and fingerings must share one with the
        // wanted text. Anything else matches by position and style alone, so a chord symbol is
        // found whatever voice it is in.
        return words ? AreSungBy(*words, voices) : !isOfVoice || item->SharesVoice(wanted.Voices());
    };
    const auto found = std::find_if(bar.Items().begin(), bar.Items().end(), isIt);
    if (found == bar.Items().end()) return false;
    Item& text = **found;
    {
        // The block ends this edit before EditSelection starts.
        const ScopedEdit edit = view_.BeginEdit(Texts::Select);
        view_.GetMusic().GetSelectionList().SelectItem(stave, bar, text, WordsPartOf(text), edit);
    }
    if (EditSelection() && IsEditing()) editor_->SelectAll();
    // GetVoicesToFollow returns this first, so the next step stays in the same voices. The result
    // is true even if no editing began, which keeps MoveOn from adding a second text here.
    voices_ = voices;
    return true;
}

// The nearer one, when the style asks for notes and beats.
bool ScoreViewText::FindNextPlace(BarPlace& place) const {
    BarPlace note;
    const TextStyle& style = *StyleOf(item_);
    const bool hasNote = style.HasFlag(TextStyle::AtNotes) && FindNextNote(note);
    const bool hasBeat = style.HasFlag(TextStyle::ChordSymbols) && FindNextBeat(place);
    // Pairs compare the bar first, then the position: a note at 128 loses to a beat at 64 in the
    // same bar, but wins against any beat in a later bar.
    const bool isNoteFirst = hasNote && (!hasBeat || std::pair(note.bar, note.position) <
                                                         std::pair(place.bar, place.position));
    if (isNoteFirst) place = note;
    return hasNote || hasBeat;
}

// Where typing began, else the highest voice there that the text belongs to.
uint8_t ScoreViewText::GetVoicesToFollow() const {
    if (voices_ != 0) return voices_;
    const int own = GetLyric() ? FindSingers(*GetLyric()) : item_->Voices();
    // Voices are bits, and the highest voice is the lowest bit. For own = 6, voice 2 is tried
    // first, then 4; a voice with only a rest here is passed over.
    for (const uint8_t voice : {1, 2, 4, 8}) {
        if ((own & voice) == 0) continue;
        const NoteRest* const note = bar_->FindNoteRestAt(item_->Position(), voice);
        if (note && note->HasNotes()) return voice;
    }
    return kAllVoices;
}

bool ScoreViewText::FindNextNote(BarPlace& place) const {
    const uint8_t voices = GetVoicesToFollow();
    int bar = bar_->GetIndex();
    const NoteRest* note = stave_->FindNextNoteRest(item_, voices, true, bar);
    // The search starts at the text itself, so it can meet notes at the text's own position; these
    // are skipped like rests, or typing would stay where it is.
    while (note &&
           (note->IsRest() || (bar == bar_->GetIndex() && note->Position() <= item_->Position())))
        note = stave_->FindNextNoteRest(note, voices, true, bar);
    // The end of a song is exclusive, and typing does not run on into the next song.
    if (!note || bar >= FindSong(view_.GetMusic(), bar_->GetIndex()).end) return false;
    place = {bar, note->Position()};
    return true;
}

bool ScoreViewText::FindNextBeat(BarPlace& place) const {
    const Music& music = view_.GetMusic();
    // At least 1, since the next line divides by it.
    const int beat = std::max(music.GetTimeSignatureInForce(bar_->GetIndex()).GetBeatLength(), 1);
    // Strictly after the text: with a beat of 64, positions 64 and 70 both give 128. A text before
    // the bar's start counts as being at 0 and gives 64.
    const int next = (std::max<int>(item_->Position(), 0) / beat + 1) * beat;
    place = {bar_->GetIndex(), static_cast<int16_t>(next)};
    if (next < bar_->GetLength()) return true;
    // A beat at or behind the bar's end becomes the start of the next bar. The place is written
    // even when that bar is outside the song, so it counts only with a true result.
    place = {bar_->GetIndex() + 1, 0};
    return place.bar < FindSong(music, bar_->GetIndex()).end;
}
