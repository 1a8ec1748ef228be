/*
 * Keeps the words of a voice in order when an edit lets one note swallow the chords behind it. The
 * constructor gathers the lyrics under the chords that are about to go, so it has to run before
 * the edit, and shared pointers hold them in between. FollowNotes runs after the edit: it moves a
 * lyric that lost its chord to the next free one or removes it, and mends the syllable before it
 * in the word.
 */
#include "score/lyrics/swallowed_syllables.h"

#include "score/bar.h"
#include "score/changed_bars.h"
#include "score/edits/item_placer.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/note_rest.h"
#include "score/stave_base.h"

#include <algorithm>
#include <ranges>

namespace {

using Syllable = LyricItem::Syllable;

bool IsSungAt(const Bar& bar, int16_t position, uint8_t voices) {
    return std::ranges::any_of(bar.Items(), [&](const Item* item) {
        return item->IsMainRhythm() && item->Position() == position && item->SharesVoice(voices) &&
               item->TypeId() == TypeCode::NoteRest &&
               static_cast<const NoteRest*>(item)->HasNotes();
    });
}

// Counted from the start of the score, so that lyrics in different bars can be compared.
int32_t StartOf(const LyricItem& lyric) {
    return lyric.GetBar()->GetStartPosition() + lyric.Position();
}

bool IsOfVerse(const Item& item, const LyricItem& lyric) {
    return item.TypeId() == TypeCode::LyricItem &&
           static_cast<const LyricItem&>(item).GetTextStyle() == lyric.GetTextStyle();
}

// The next chord, when it has no syllable of the verse. Bar 0: there is none.
BarPlace FindFreeNote(const LyricItem& lyric, uint8_t voice) {
    const StaveBase& stave = lyric.GetBar()->GetStave();
    int bar = lyric.GetBar()->GetIndex();
    // The search carries bar along, so that it names the bar of the note found.
    const NoteRest* note = stave.FindNextNoteRest(&lyric, voice, true, bar);
    while (note && note->IsRest())
        note = stave.FindNextNoteRest(note, voice, true, bar);
    if (!note) return {0, 0};
    // Voices are not compared here: a syllable of the verse at that position takes the place
    // whichever voice it has.
    const bool isTaken = std::ranges::any_of(stave.GetBarAt(bar)->Items(), [&](const Item* item) {
        return item->Position() == note->Position() && IsOfVerse(*item, lyric);
    });
    return isTaken ? BarPlace{0, 0} : BarPlace{bar, note->Position()};
}

// The one before in its verse, when hyphens lead from it to this one.
LyricItem* FindStartOfWord(const LyricItem& lyric) {
    const StaveBase& stave = lyric.GetBar()->GetStave();
    for (int bar = lyric.GetBar()->GetIndex(); bar > 0; --bar) {
        LyricItem* last = nullptr;
        for (Item* item : stave.GetBarAt(bar)->Items())
            if (IsOfVerse(*item, lyric) && StartOf(static_cast<LyricItem&>(*item)) < StartOf(lyric))
                last = static_cast<LyricItem*>(item);
        // The nearest earlier syllable decides. If it ends its word, nothing further back is
        // looked at.
        if (last) return last->GetSyllableType() == Syllable::WithinWord ? last : nullptr;
    }
    return nullptr;
}

// An end before the start gives duration 0, which is why FollowNotes can pass 0 to end a line.
void Reach(LyricItem& lyric, int32_t end, const EditContext& edit) {
    lyric.SetDuration(std::max(end - StartOf(lyric), 0), lyric.GetBar()->Context(edit));
}

} // namespace

SwallowedSyllables::SwallowedSyllables(const Bar& bar, uint8_t voice, int after, int before)
    : voice_(voice) {
    for (const Item* item : bar.Items())
        if (item->TypeId() == TypeCode::LyricItem && item->Position() > after &&
            item->Position() < before && IsSungAt(bar, item->Position(), voice))
            syllables_.push_back(std::static_pointer_cast<LyricItem>(bar.Items().Share(item)));
}

void SwallowedSyllables::FollowNotes(const EditContext& edit) const {
    // From the last one on: that is the one which the next note can take.
    for (const std::shared_ptr<LyricItem>& syllable : std::views::reverse(syllables_)) {
        LyricItem& lyric = *syllable;
        Bar& bar = *lyric.GetBar();
        if (IsSungAt(bar, lyric.Position(), kAllVoices)) continue;
        // The word before and the old end are read first, since the move changes where the lyric
        // starts.
        LyricItem* const wordBefore = FindStartOfWord(lyric);
        const int32_t end = StartOf(lyric) + lyric.GetDuration();
        // With two syllables swallowed, the later one takes this note; the earlier one of the same
        // verse then finds it taken.
        const BarPlace next = FindFreeNote(lyric, voice_);
        if (next.bar > 0) {
            StaveBase& stave = bar.GetStave();
            ItemPlacer(stave.GetMusic(), edit).Move(lyric, stave, next.bar, next.position);
            edit.Changes().AddRespacedBar(next.bar);
            // Held over 3 notes, it now has 2; it keeps at least 1.
            lyric.SetNumNotes(std::max(lyric.GetNumNotes() - 1, 1), lyric.GetBar()->Context(edit));
            Reach(lyric, end, edit);
            if (wordBefore) Reach(*wordBefore, StartOf(lyric), edit);
            continue;
        }
        if (wordBefore) {
            const bool isWordEnd = lyric.GetSyllableType() == Syllable::EndOfWord;
            // The syllable before inherits the ending: a last syllable makes it the end of the
            // word, a middle one leaves its hyphens reaching to the old end.
            wordBefore->SetSyllableType(lyric.GetSyllableType(),
                                        wordBefore->GetBar()->Context(edit));
            Reach(*wordBefore, isWordEnd ? 0 : end, edit);
        }
        bar.RemoveItem(lyric, edit);
    }
}
