/*
 * Rescues syllables and fingerings from chords that a longer note is about to replace. The
 * constructor gathers them before the edit and shares their ownership, so they outlive a removal
 * from their bar. KeepAt puts syllables at given positions and takes them off the list;
 * FollowNotes deals with what is left, by moving a syllable to the next free note or removing it.
 * Both mend the hyphens of the word before the syllable leaves its place for good.
 */
#include "score/edits/swallowed_notes.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edits/item_placer.h"
#include "score/lyrics/lyric_item.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_base.h"
#include "score/text/text_item.h"

#include <algorithm>
#include <ranges>

namespace {

using Syllable = LyricItem::Syllable;

bool IsChordAt(const Bar& bar, int16_t position, uint8_t voices) {
    return std::ranges::any_of(bar.Items(), [&](const Item* item) {
        const auto* chord = As<NoteRest>(item);
        return item->IsMainRhythm() && item->Position() == position && item->SharesVoice(voices) &&
               chord && chord->HasNotes();
    });
}

// Whether a note begins there, in any voice.
bool IsSungAt(const Bar& bar, int16_t position) {
    return std::ranges::any_of(bar.Items(), [&](const Item* item) {
        const auto* chord = As<NoteRest>(item);
        return item->IsMainRhythm() && item->Position() == position && chord && chord->HasNotes() &&
               !IsHeldChord(*chord);
    });
}

bool HangsOnNote(const Item& item) {
    return item.TypeId() == TypeCode::LyricItem ||
           (item.TypeId() == TypeCode::Text && static_cast<const Text&>(item).IsFingering());
}

int32_t StartOf(const LyricItem& lyric) {
    return lyric.GetBar()->GetStartPosition() + lyric.Position();
}

bool IsOfVerse(const Item& item, const LyricItem& lyric) {
    const auto* word = As<LyricItem>(item);
    return word && word->GetTextStyle() == lyric.GetTextStyle();
}

// The first chord from a place on, when it has no syllable of the verse. Bar 0: there is none.
BarPlace FindFreeNote(const LyricItem& lyric, uint8_t voice, const BarPlace& from) {
    const StaveBase& stave = lyric.GetBar()->GetStave();
    int bar = from.bar;
    // The search moves "bar" along with the note, so that it names the note's bar afterwards.
    // Rests are passed over, but the first chord decides: if it has a syllable of this verse, the
    // search doesn't go on to a later one.
    const NoteRest* note = stave.FindNoteRestFrom(from.position, voice, bar);
    while (note && note->IsRest())
        note = stave.FindNextNoteRest(note, voice, true, bar);
    if (!note) return {0, 0};
    const bool isTaken = std::ranges::any_of(stave.GetBarAt(bar)->Items(), [&](const Item* item) {
        return item->Position() == note->Position() && IsOfVerse(*item, lyric);
    });
    return isTaken ? BarPlace{0, 0} : BarPlace{bar, note->Position()};
}

// The one before in its verse, when hyphens lead from it to this one.
LyricItem* FindStartOfWord(const LyricItem& lyric) {
    const StaveBase& stave = lyric.GetBar()->GetStave();
    // The nearest bar with an earlier syllable of the verse decides. If that syllable ends a word,
    // this one begins its own and there is nothing to mend. The syllable must still be in its bar,
    // as the search starts from there.
    for (int bar = lyric.GetBar()->GetIndex(); bar > 0; --bar) {
        LyricItem* last = nullptr;
        for (Item* item : stave.GetBarAt(bar)->Items())
            if (IsOfVerse(*item, lyric) && StartOf(static_cast<LyricItem&>(*item)) < StartOf(lyric))
                last = static_cast<LyricItem*>(item);
        if (last) return last->GetSyllableType() == Syllable::WithinWord ? last : nullptr;
    }
    return nullptr;
}

// An end that lies before the syllable gives a duration of 0.
void Reach(LyricItem& lyric, int32_t end, const EditContext& edit) {
    lyric.SetDuration(std::max(end - StartOf(lyric), 0), lyric.GetBar()->Context(edit));
}

// Hyphens lead to its new place, and from there as far as before.
void MoveSyllable(LyricItem& lyric, const BarPlace& place, const EditContext& edit) {
    // Both are taken before the move, as they depend on the old place. A syllable at 256 that
    // lasts 256 ends at 512; moved to 384 it lasts 128, and the one before it in the word now
    // reaches to 384.
    LyricItem* const wordBefore = FindStartOfWord(lyric);
    const int32_t end = StartOf(lyric) + lyric.GetDuration();
    StaveBase& stave = lyric.GetBar()->GetStave();
    ItemPlacer(stave.GetMusic(), edit).Move(lyric, stave, place.bar, place.position);
    edit.Changes().AddRespacedBar(place.bar);
    if (lyric.GetDuration() > 0) Reach(lyric, end, edit);
    if (wordBefore) Reach(*wordBefore, StartOf(lyric), edit);
}

void RemoveSyllable(LyricItem& lyric, const EditContext& edit) {
    // The syllable before takes over the type and the end of the one that goes. Without its
    // middle, "glo-ri-a" keeps hyphens from "glo" to "a"; without "a", "ri" ends the word and the
    // end of 0 leaves it no duration.
    if (LyricItem* const wordBefore = FindStartOfWord(lyric)) {
        const int32_t end = StartOf(lyric) + lyric.GetDuration();
        const bool isWordEnd = lyric.GetSyllableType() == Syllable::EndOfWord;
        wordBefore->SetSyllableType(lyric.GetSyllableType(), wordBefore->GetBar()->Context(edit));
        Reach(*wordBefore, isWordEnd ? 0 : end, edit);
    }
    lyric.GetBar()->RemoveItem(lyric, edit);
}

} // namespace

SwallowedNotes::SwallowedNotes(const Bar& bar, uint8_t voice, int after, int before)
    : voice_(voice), end_{bar.GetIndex(), static_cast<int16_t>(before)} {
    const StaveBase& stave = bar.GetStave();
    // Positions are counted anew in each bar. From 768 to 1280 in bars of 1024, the first round
    // takes what begins after 768; then "after" is -1, which lets position 0 in, and "before" is
    // 256. The end of the long note is kept in end_ for FollowNotes.
    for (const Bar* next = &bar; next; next = stave.GetBarAt(end_.bar)) {
        for (const Item* item : next->Items())
            if (item->Position() > after && item->Position() < before && HangsOnNote(*item) &&
                IsChordAt(*next, item->Position(), voice))
                items_.push_back(next->Items().Share(item));
        const int length = next->GetLength();
        if (before <= length) break;
        after = -1;
        before -= length;
        end_ = {end_.bar + 1, static_cast<int16_t>(before)};
    }
}

void SwallowedNotes::KeepAt(const std::vector<int16_t>& positions, const EditContext& edit) {
    size_t next = 0;
    int from = -1; // several verses go together
    std::erase_if(items_, [&](const std::shared_ptr<Item>& item) {
        auto* lyric = As<LyricItem>(item);
        if (!lyric) return false;
        // The next position is used when the syllables come to another note. With two verses at
        // 256 and 512 and the positions 128 and 384, both verses of the first note go to 128 and
        // both of the second to 384.
        if (from >= 0 && item->Position() != from) ++next;
        from = item->Position();
        // Syllables without a position stay on the list, as fingerings do, and are left to
        // FollowNotes.
        if (next >= positions.size()) return false;
        MoveSyllable(*lyric, {item->GetBar()->GetIndex(), positions[next]}, edit);
        return true;
    });
}

void SwallowedNotes::FollowNotes(const EditContext& edit) const {
    // From the last one on: that is the one which the next note can take.
    for (const std::shared_ptr<Item>& item : std::views::reverse(items_)) {
        // No bar means that the edit has removed the item already. Where a note still begins at
        // its place, it stays on that one.
        const Bar* const bar = item->GetBar();
        // It may have gone with another voice.
        if (!bar || IsSungAt(*bar, item->Position())) continue;
        auto* lyric = As<LyricItem>(item);
        if (!lyric) {
            item->GetBar()->RemoveItem(*item, edit);
            continue;
        }
        // With three syllables swallowed in one verse, the last takes the next note. The two
        // before it then find that note taken and are removed.
        const BarPlace next = FindFreeNote(*lyric, voice_, end_);
        if (next.bar == 0) {
            RemoveSyllable(*lyric, edit);
            continue;
        }
        MoveSyllable(*lyric, next, edit);
        // One of the notes it was held on is gone, but it keeps at least the one it stands on.
        lyric->SetNumNotes(std::max(lyric->GetNumNotes() - 1, 1), lyric->GetBar()->Context(edit));
    }
}
