/*
 * Takes back the chord or rest before the note input caret, with the chords tied to it that were
 * typed as one note. TakeBackNote checks caret, tool and stave, runs one NoteTaker inside one edit
 * and writes the place it answers into the caret. TakeBefore finds the tied pieces, deletes them
 * from last to first, mends the rests and selects what now stands before the caret. The count of
 * pieces stored with that selection is what the next call reads, so repeated calls walk back note
 * by note.
 */
#include "view/commands/take_back_note.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/edits/selection_editor.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/whole_item.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/note_rest_tool.h"

#include <algorithm>
#include <ranges>
#include <vector>

namespace {

// The tied chords up to the last one, in order.
std::vector<NoteRest*> GetPieces(NoteRest& last, int count) {
    // A count of 0 or 1 needs no look at the ties.
    if (count <= 1) return {&last};
    const std::vector<NoteRest*> pieces = FindPieces(last);
    const auto end = std::ranges::find(pieces, &last) + 1;
    // Keeps the last count pieces up to and including last; chords tied on after it are cut off.
    // With last as the fourth piece and a count of 3, the second to fourth come back; with a count
    // of 9, the first four.
    return {end - std::min<std::ptrdiff_t>(count, end - pieces.begin()), end};
}

// Serves one call of TakeBefore. It keeps references to the stave, the tool and the edit, so these
// must outlive it. The voice mask starts as that of the tool, for the search, and becomes that of
// the found note before anything is deleted or refilled.
class NoteTaker {
public:
    NoteTaker(Stave& stave, const NoteRestTool& tool, const EditContext& edit)
        : music_(stave.GetMusic()), selection_(music_.GetSelectionList()), stave_(stave),
          tool_(tool), voice_(tool.GetVoiceMask()), edit_(edit) {}

    // Answers where the caret goes.
    BarPlace TakeBefore(BarPlace caret) {
        const std::vector<NoteRest*> pieces = FindTyped(caret);
        if (pieces.empty()) return StepBack(caret);
        voice_ = pieces[0]->Voices();
        BarPlace place;
        // Backwards, so that place ends up at the first piece: for a note tied from bar 3 into bar
        // 4, the caret lands in bar 3.
        for (NoteRest* const piece : pieces | std::views::reverse) {
            Bar& bar = *piece->GetBar();
            // A position below 0 counts as the start of the bar.
            place = {bar.GetIndex(), std::max<int16_t>(piece->Position(), 0)};
            // Asked before the deletion, since piece is not to be used after it. Grace notes take
            // no time and so leave no gap to fill.
            const bool leavesRest = !piece->IsGraceNote();
            if (piece->HasNotes()) {
                // Delete works on the selection, so the piece has to be selected first. A rest
                // skips this: TidyRests deals with it.
                selection_.SelectItemWithMask(stave_, bar, *piece, GetWholeItem(*piece), edit_);
                SelectionEditor(music_, edit_).Delete();
            }
            if (leavesRest) TidyRests(bar, place.position);
        }
        // What is before it is the last one typed now: keypad and chords are about it.
        Item* const before = FindBefore(place);
        Selection* const entry =
            before ? selection_.SelectItemWithMask(stave_, *before->GetBar(), *before,
                                                   GetWholeItem(*before), edit_)
                   : nullptr;
        // FindTyped reads this count at the next call, instead of working it out from the ties
        // again.
        if (entry)
            entry->SetTypedPieces(CountPieces(*before));
        else
            selection_.Clear(edit_);
        return place;
    }

private:
    // The one that ends at the place, or a grace note there.
    Item* FindBefore(const BarPlace& place) const {
        // The last match in the order of the bar wins, so the loop does not stop at the first.
        Item* before = nullptr;
        for (Item* const each : stave_.GetBarAt(place.bar)->Items()) {
            const bool isBefore = each->Position() < place.position ||
                                  (each->Position() == place.position && IsGraceNote(*each));
            if (isBefore && each->IsRhythmic() && each->SharesVoice(voice_)) before = each;
        }
        // Looks no further back than one bar, and bar 1 has none before it.
        if (before || place.bar <= 1) return before;
        return stave_.GetBarAt(place.bar - 1)
            ->FindPrevItem(kPastBarEnd, Bar::kAnyType, Bar::Filter::RhythmOnly, voice_);
    }

    // Of the tied chords that end there, those that were typed as one note. Where nobody knows, as
    // many as reach over a barline and are one note value together.
    int CountPieces(Item& last) const {
        // A rest, or an item that is no NoteRest, is a single piece.
        auto* const chord = As<NoteRest>(last);
        if (!chord || chord->IsRest()) return 1;
        // What the tool knows goes before the guess from the lengths below.
        if (const std::optional<int> typed = tool_.FindTypedPieces(*chord)) return *typed;
        std::vector<NoteRest*> pieces = FindPieces(*chord);
        pieces.erase(std::ranges::find(pieces, chord) + 1, pieces.end());
        int typed = 1;
        int length = 0;
        // Adds lengths backwards from the last chord and keeps the largest count that fits. Two
        // quarters tied over a barline make a half note, so the answer is 2. An eighth tied over
        // it to a half makes five eighths, which is no single note value, so it stays 1. Pieces
        // within the last chord's own bar never raise the count.
        for (int count = 1; count <= static_cast<int>(pieces.size()); ++count) {
            const NoteRest& first = *pieces[pieces.size() - count];
            length += first.GetDuration();
            if (first.GetBar() != chord->GetBar() &&
                NoteValue::FromDuration(length).Duration() == length)
                typed = count;
        }
        return typed;
    }

    // The selected one, when the caret stands behind it: grace notes take no time.
    std::vector<NoteRest*> FindTyped(const BarPlace& caret) const {
        // A selected passage says nothing about what was typed last, so it is passed over in
        // favour of the search before the caret.
        const Selection* const entry = selection_.IsRange() ? nullptr : selection_.GetFirst(edit_);
        auto* chord = entry ? As<NoteRest>(entry->GetObject()) : nullptr;
        if (chord && entry->GetStave() == &stave_) {
            // Both places are normalised, as the end of one bar and the start of the next are the
            // same spot: if bar 2 is 1024 long, {2, 1024} and {3, 0} both become {3, 0}.
            const Bar& bar = *entry->GetBar();
            const BarPlace end =
                Normalised({bar.GetIndex(), ToPosition(bar.GetNoteRestEnd(*chord))});
            const BarPlace place = Normalised(caret);
            if (end.bar == place.bar && end.position == place.position)
                return GetPieces(*chord, entry->GetTypedPieces());
        }
        // With no fitting selection, the item before the caret is taken. At position 0 the search
        // begins at the end of the bar before.
        const BarPlace from = BeforeBarline(caret);
        auto* const last = As<NoteRest>(stave_.GetBarAt(from.bar)->FindPrevItem(
            from.position, Bar::kAnyType, Bar::Filter::RhythmOnly, voice_));
        return last ? GetPieces(*last, CountPieces(*last)) : std::vector<NoteRest*>();
    }

    static int16_t ToPosition(int position) { return static_cast<int16_t>(position); }
    BarPlace Normalised(const BarPlace& place) const {
        // May name a bar after the last one, so the result is for comparing and not for looking up
        // a bar.
        const bool isAtEnd = place.position >= music_.GetBarLength(place.bar);
        return isAtEnd ? BarPlace{place.bar + 1, 0} : place;
    }
    static BarPlace BeforeBarline(const BarPlace& place) {
        return place.position > 0 || place.bar <= 1 ? place : BarPlace{place.bar - 1, kBarEnd};
    }
    // Over an empty bar.
    static BarPlace StepBack(const BarPlace& caret) { return {BeforeBarline(caret).bar, 0}; }

    // Looks at where notes begin, from included and to excluded; rests do not count.
    bool HasNotes(const Bar& bar, int from, int to) const {
        return std::ranges::any_of(bar.Items(), [&](const Item* item) {
            const auto* noteRest = As<NoteRest>(item);
            return noteRest && item->SharesVoice(voice_) && item->Position() >= from &&
                   item->Position() < to && noteRest->HasNotes();
        });
    }

    // As if the note had never been typed. A tuplet goes with its first note or rest.
    void TidyRests(Bar& bar, int16_t position) const {
        BarEditor editor(bar, music_.GetMeter(bar.GetIndex()), edit_);
        constexpr uint8_t firstVoice = 1;
        const TupletList tuplets = bar.BuildTupletList(position, voice_);
        int left = tuplets.Count();
        // Goes from the last span to the first and stops at one that must stay: it began before
        // the place, or still has notes. For a note at 768 in a tuplet that began at 512, the
        // tuplet is kept.
        for (; left > 0; --left) {
            const TupletSpan& span = tuplets.begin()[left - 1];
            if (span.position < position || HasNotes(bar, span.position, span.end)) break;
            editor.RemoveTuplet(*span.tuplet);
        }
        // No tuplet is left around the place and the voice has no notes in this bar, so it is
        // cleared as a whole instead of being filled with rests.
        if (left == 0 && !HasNotes(bar, 0, bar.GetLength()))
            return editor.ClearVoices(voice_ == firstVoice, false, voice_);
        RefillRests(bar, position);
    }

    // Rests by the beats up to the next note or tuplet.
    void RefillRests(Bar& bar, int16_t position) const {
        // Built anew, because TidyRests may just have removed tuplets.
        const TupletList tuplets = bar.BuildTupletList(position, voice_);
        int end = bar.GetContextEnd(tuplets);
        // Walks over a copy, since RemoveItem changes the bar's own list during the loop.
        for (const std::shared_ptr<Item>& item : bar.Items().Copy()) {
            const bool isOurs = item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet;
            if (!isOurs || !item->SharesVoice(voice_) || item->Position() < position) continue;
            const auto* noteRest = As<NoteRest>(item);
            const bool isRest = noteRest && noteRest->IsRest();
            // The first note or tuplet after the position limits the gap. From 256, with rests at
            // 256 and 512 and a note at 768, both rests go, end becomes 768 and the loop breaks
            // there.
            if (!isRest && item->Position() > position) end = std::min<int>(end, item->Position());
            if (item->Position() >= end) break;
            if (isRest) bar.RemoveItem(*item, edit_);
        }
        // FillRests is given notated offsets, which inside a tuplet differ from the positions in
        // the bar.
        BarEditor(bar, music_.GetMeter(bar.GetIndex()), edit_)
            .FillRests(voice_, tuplets, tuplets.ToNotatedOffset(position),
                       tuplets.ToNotatedOffset(end));
    }

    Music& music_;
    MusicSelectionList& selection_;
    Stave& stave_;
    const NoteRestTool& tool_;
    uint8_t voice_; // of the note that is taken back
    const EditContext& edit_;
};

// Once note input has ended, the key deletes what is selected: all of the note that was typed last.
void SelectTypedNote(const ScoreView& view) {
    // Does nothing for a passage, for several entries or for an item that is no NoteRest. The last
    // piece is selected already, so the earlier ones are added to it.
    MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    const EditContext edit(view.GetPart(), nullptr);
    const Selection* const entry = selection.IsRange() ? nullptr : selection.GetFirst(edit);
    auto* const last = entry ? As<NoteRest>(entry->GetItem()) : nullptr;
    if (!last || selection.GetNumEntries() > 1) return;
    StaveBase& stave = *entry->GetStave();
    for (NoteRest* const piece : GetPieces(*last, entry->GetTypedPieces()))
        if (piece != last)
            selection.AddItemWithMask(stave, *piece->GetBar(), *piece, GetWholeItem(*piece), edit);
}

} // namespace

bool TakeBackNote(ScoreView& view) {
    ScoreViewOwner& owner = view.GetOwner();
    Music& music = view.GetMusic();
    Caret caret = owner.GetCaret();
    // This widens the selection and still leads to false below, as the mode is not NoteInput.
    if (caret.mode == Caret::None) SelectTypedNote(view);
    const NoteRestTool* const tool = NoteRestTool::GetChosen(owner);
    if (caret.mode != Caret::NoteInput || caret.isOnTab || !tool) return false;
    if (caret.stave < 0 || caret.stave >= music.GetNumStaves() || music.GetNumBars() == 0)
        return false;
    {
        const ScopedEdit edit = view.BeginEdit(Texts::Delete);
        // The caret's bar is brought into the range of existing bars first, because TakeBefore
        // looks the bar up without a check.
        const BarPlace place =
            NoteTaker(music.GetStaveAt(caret.stave), *tool, edit)
                .TakeBefore({std::clamp<int>(caret.bar, 1, music.GetNumBars()), caret.position});
        caret.bar = static_cast<int16_t>(place.bar);
        caret.position = place.position;
        owner.SetCaret(caret, edit);
    }
    view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
    return true;
}
