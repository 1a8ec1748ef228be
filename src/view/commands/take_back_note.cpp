#include "view/commands/take_back_note.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/edits/selection_editor.h"
#include "score/music.h"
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
#include "view/tools/tool.h"

#include <algorithm>

namespace {

class NoteTaker {
public:
    NoteTaker(Music& music, Stave& stave, uint8_t voice, const EditContext& edit)
        : music_(music), selection_(music.GetSelectionList()), stave_(stave), voice_(voice),
          edit_(edit) {}

    // Answers where the caret goes.
    BarPlace TakeBefore(BarPlace caret) {
        NoteRest* const last = FindTyped(caret);
        if (!last) return StepBack(caret);
        Bar& bar = *last->GetBar();
        const BarPlace place{bar.GetIndex(), std::max<int16_t>(last->Position(), 0)};
        NoteRest* const before = FindChordBefore(bar, *last);
        if (last->HasNotes()) {
            const bool leavesRest = !last->IsGraceNote();
            Untie(place);
            selection_.SelectItemWithMask(stave_, bar, *last, GetWholeItem(*last), edit_);
            SelectionEditor(music_, edit_).Delete();
            if (leavesRest) TidyRests(bar, place.position);
        }
        // The note before is the last one typed now: keypad and chords are about it.
        if (before)
            selection_.SelectItemWithMask(stave_, bar, *before, GetWholeItem(*before), edit_);
        else
            selection_.Clear(edit_);
        return place;
    }

private:
    // Grace notes too; null for a rest.
    NoteRest* FindChordBefore(const Bar& bar, const Item& item) const {
        NoteRest* before = nullptr;
        for (Item* const each : bar.Items()) {
            if (each == &item) break;
            if (auto* noteRest = As<NoteRest>(each); noteRest && each->SharesVoice(voice_))
                before = noteRest;
        }
        return before && before->HasNotes() ? before : nullptr;
    }

    // The selected one, when the caret stands behind it: grace notes take no time.
    NoteRest* FindTyped(const BarPlace& caret) const {
        const Selection* const entry = selection_.IsRange() ? nullptr : selection_.GetFirst(edit_);
        auto* chord = entry ? As<NoteRest>(entry->GetObject()) : nullptr;
        if (chord && entry->GetStave() == &stave_) {
            const Bar& bar = *entry->GetBar();
            const BarPlace end =
                Normalised({bar.GetIndex(), ToPosition(bar.GetNoteRestEnd(*chord))});
            const BarPlace place = Normalised(caret);
            if (end.bar == place.bar && end.position == place.position) return chord;
        }
        const BarPlace from = BeforeBarline(caret);
        return As<NoteRest>(stave_.GetBarAt(from.bar)->FindPrevItem(
            from.position, Bar::kAnyType, Bar::Filter::RhythmOnly, voice_));
    }

    static int16_t ToPosition(int position) { return static_cast<int16_t>(position); }
    BarPlace Normalised(const BarPlace& place) const {
        const bool isAtEnd = place.position >= music_.GetBarLength(place.bar);
        return isAtEnd ? BarPlace{place.bar + 1, 0} : place;
    }
    static BarPlace BeforeBarline(const BarPlace& place) {
        return place.position > 0 || place.bar <= 1 ? place : BarPlace{place.bar - 1, kBarEnd};
    }
    // Over an empty bar.
    static BarPlace StepBack(const BarPlace& caret) { return {BeforeBarline(caret).bar, 0}; }

    // A tie into the note leads nowhere any more.
    void Untie(const BarPlace& place) const {
        int bar = place.bar;
        NoteRest* const before = stave_.FindNoteRestBefore(place.position, voice_, bar);
        for (int i = 0; before && i < before->NoteCount(); ++i)
            if (before->Notes()[i].IsTied())
                before->SetTie(i, false, false, stave_.GetBarAt(bar)->Context(edit_));
    }

    bool HasNotes(const Bar& bar, int from, int to) const {
        return std::ranges::any_of(bar.Items(), [&](const Item* item) {
            const auto* noteRest = As<NoteRest>(item);
            return noteRest && item->SharesVoice(voice_) && item->Position() >= from &&
                   item->Position() < to && noteRest->HasNotes();
        });
    }

    // As if the note had never been typed.
    void TidyRests(Bar& bar, int16_t position) const {
        BarEditor editor(bar, music_.GetMeter(bar.GetIndex()), edit_);
        constexpr uint8_t firstVoice = 1;
        if (!HasNotes(bar, 0, bar.GetLength()))
            return editor.ClearVoices(voice_ == firstVoice, false, voice_);
        const TupletList tuplets = bar.BuildTupletList(position, voice_);
        for (int i = tuplets.Count() - 1; i >= 0; --i) {
            const TupletSpan& span = tuplets.begin()[i];
            if (HasNotes(bar, span.position, span.end)) break;
            editor.RemoveTuplet(*span.tuplet);
        }
        RefillRests(bar, position);
    }

    // Rests by the beats up to the next note or tuplet.
    void RefillRests(Bar& bar, int16_t position) const {
        const TupletList tuplets = bar.BuildTupletList(position, voice_);
        int end = bar.GetContextEnd(tuplets);
        for (const std::shared_ptr<Item>& item : bar.Items().Copy()) {
            const bool isOurs = item->IsRhythmic() || item->TypeId() == TypeCode::Tuplet;
            if (!isOurs || !item->SharesVoice(voice_) || item->Position() < position) continue;
            const auto* noteRest = As<NoteRest>(item);
            const bool isRest = noteRest && noteRest->IsRest();
            if (!isRest && item->Position() > position) end = std::min<int>(end, item->Position());
            if (item->Position() >= end) break;
            if (isRest) bar.RemoveItem(*item, edit_);
        }
        BarEditor(bar, music_.GetMeter(bar.GetIndex()), edit_)
            .FillRests(voice_, tuplets, tuplets.ToNotatedOffset(position),
                       tuplets.ToNotatedOffset(end));
    }

    Music& music_;
    MusicSelectionList& selection_;
    Stave& stave_;
    uint8_t voice_;
    const EditContext& edit_;
};

} // namespace

bool TakeBackNote(ScoreView& view) {
    ScoreViewOwner& owner = view.GetOwner();
    Music& music = view.GetMusic();
    Caret caret = owner.GetCaret();
    const Tool* const tool = owner.GetTool();
    if (caret.mode != Caret::NoteInput || caret.isOnTab || !tool || !tool->IsNoteInputTool())
        return false;
    if (caret.stave < 0 || caret.stave >= music.GetNumStaves() || music.GetNumBars() == 0)
        return false;
    {
        const ScopedEdit edit = view.BeginEdit(Texts::Delete);
        const BarPlace place =
            NoteTaker(music, music.GetStaveAt(caret.stave), tool->GetVoiceMask(), edit)
                .TakeBefore({std::clamp<int>(caret.bar, 1, music.GetNumBars()), caret.position});
        caret.bar = static_cast<int16_t>(place.bar);
        caret.position = place.position;
        owner.SetCaret(caret, edit);
    }
    view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
    return true;
}
