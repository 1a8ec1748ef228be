/*
 * Puts copied music into the score, once at a target or repeatedly over the selection, and selects
 * the result. PasteCopied tries the special cases first: a tuplet that is there already, then a
 * time signature that rewrites the bars after it; anything else goes to Paster. FillSelection
 * leaves the work to PassageFiller. Both work in an edit that the caller has begun, and each
 * refusal goes through RefusePaste, which takes that edit back and shows why.
 */
#include "view/commands/pasting.h"

#include "core/resources/res_id.h"
#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/clipboard/passage_filler.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/whole_item.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "texts/placing.h"
#include "view/commands/long_work.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <utility>

namespace {

// The item must be in a bar; the callers see to that.
void AddToSelection(Music& music, Item& item, const EditContext& edit) {
    Bar& bar = *item.GetBar();
    music.GetSelectionList().AddItemWithMask(bar.GetStave(), bar, item, GetWholeItem(item), edit);
}

using Items = std::vector<std::shared_ptr<Item>>;

// What is done next is done to the copies.
void SelectItems(Music& music, const Items& items, const EditContext& edit) {
    MusicSelectionList& selection = music.GetSelectionList();
    // Held back while the list is cleared and filled again, so that nobody is told of a selection
    // that is half built. Nothing may return before it is turned on again below.
    selection.EnableNotification(false);
    selection.Clear(edit);
    for (const std::shared_ptr<Item>& item : items)
        if (item->GetBar()) AddToSelection(music, *item, edit); // else another took its place
    selection.EnableNotification(true);
}

void SelectPasted(Music& music, const CopiedMusic& copied, const Paster::Result& pasted, int stave,
                  const EditContext& edit) {
    MusicSelectionList& selection = music.GetSelectionList();
    const BarPlace place = music.PositionToBar(pasted.start);
    if (copied.isPassage) {
        // A passage pasted at position 0 is selected from the start of the bar, so that what
        // stands before the first beat is included.
        const int16_t position = place.position == 0 ? kBarStart : place.position;
        // The copied range keeps its extent and is only moved to where the music went.
        selection.SelectRange(copied.range.MovedTo(music, stave, place.bar, position), edit);
    } else if (pasted.only && pasted.only->GetBar()) {
        selection.Clear(edit);
        AddToSelection(music, *pasted.only, edit);
    } else {
        SelectItems(music, pasted.picked, edit);
    }
}

// The bar of a single time signature that is pasted, when the music after it shall take its bars;
// else 0.
int AskForNewBars(ScoreView& view, const CopiedMusic& copied, const Paster::Target& target) {
    if (copied.isPassage || copied.entries.size() != 1) return 0;
    const auto* const time = As<TimeSignature>(copied.entries[0].item);
    // The end of a bar belongs to the next one here: a signature dropped at the end of bar 4 asks
    // about bar 5. After the last bar there is nothing to rewrite.
    const int bar = target.position == kBarEnd ? target.bar + 1 : target.bar;
    const Music& music = view.GetMusic();
    if (!time || bar > music.GetNumBars()) return 0;
    // The user is asked only if there are notes that the new time would affect.
    const bool rewrites =
        HasNotesInTime(music, bar) && view.AskYesNo(ResId(Texts::RewriteUpToNextTime).GetString());
    return rewrites ? bar : 0;
}

Paster::Result Paste(ScoreView& view, const CopiedMusic& copied, const Paster::Target& target,
                     const EditContext& edit) {
    // A window appears only for more than kFewCopies entries; otherwise GetProgress gives null. It
    // stays open until the paste has returned.
    LongWork work(view, ResId(Texts::Pasting).GetString(), static_cast<int>(copied.entries.size()),
                  kFewCopies);
    return Paster(view.GetMusic(), edit).Paste(copied, target, work.GetProgress());
}

// A tuplet alone begins with the note that stands there. Null without one.
std::shared_ptr<NoteRest> CopyFirstNote(const Music& music, const CopiedMusic& copied,
                                        const Paster::Target& target) {
    const Tuplet* const tuplet = GetOnlyTuplet(copied);
    if (!tuplet || target.bar > music.GetNumBars()) return nullptr;
    // Negative positions lie before the first beat, so the note is looked for at 0 instead.
    const NoteRest* const there =
        music.GetStaveAt(target.stave)
            .GetBarAt(target.bar)
            ->FindNoteRestAt(std::max<int16_t>(target.position, 0), tuplet->Voices());
    if (!there || there->IsRest() || there->IsGraceNote()) return nullptr;
    auto first = std::make_shared<NoteRest>(*there);
    // No longer than one unit of the tuplet: a crotchet becomes a quaver in a triplet of quavers,
    // while a semiquaver stays as it is.
    first->StoreDuration(std::min(there->GetDuration(), tuplet->GetUnit()));
    // The copy is not in the score yet, so there is nothing to record and an empty context will
    // do.
    first->RemoveAllTies(BarEditContext(EditContext(), 0));
    return first;
}

// One of its kind that stands there already is what was asked for: its notes stay.
Item* FindSameTuplet(const Music& music, const CopiedMusic& copied, const Paster::Target& target) {
    const Tuplet* const tuplet = GetOnlyTuplet(copied);
    if (!tuplet || target.bar > music.GetNumBars()) return nullptr;
    for (Item* const item : music.GetStaveAt(target.stave).GetBarAt(target.bar)->Items()) {
        const auto* const there = As<Tuplet>(item);
        // Place, voices, ratio and unit must all agree; a 3:2 where a 5:4 is pasted is not the
        // same.
        if (there && there->Position() == target.position && there->Voices() == tuplet->Voices() &&
            there->GetLeft() == tuplet->GetLeft() && there->GetRight() == tuplet->GetRight() &&
            there->GetUnit() == tuplet->GetUnit())
            return item;
    }
    return nullptr;
}

} // namespace

// Also the number of steps that FillSelection announces. A passage counts each bar on each stave
// that the part shows: bars 3 to 5 on two staves are 2 * (5 + 1 - 3) = 6.
int GetSizeOfSelection(const ScoreView& view) {
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (!selection.IsRange()) return selection.GetNumEntries();
    const SelectionRange& range = selection.GetRange();
    return range.FilteredStaves(view.GetMusic(), view.GetPart()).Count() *
           (range.GetEndBar() + 1 - range.GetStartBar());
}

// The edit is taken back first, so the score is as it was by the time the message appears.
void RefusePaste(ScoreView& view, int textId) {
    view.GetMusic().GetHistory().TakeBackEdit();
    view.ShowTextMessage(textId);
}

// On false the edit has been taken back and the user told already, so the caller has only to stop.
bool MayPaste(ScoreView& view, const CopiedMusic& copied) {
    const int there = view.GetMusic().GetNumStaves();
    if (!copied.IsSystemPassage()) {
        // A score without staves still takes music whose lowest stave is below 0.
        if (there > 0 || copied.GetLowestStave() < 0) return true;
        RefusePaste(view, Texts::ScoreHasNoStaves);
        return false;
    }
    // The copied list holds one stave more than GetNumStaves counts: five entries fit a score of
    // four staves. Any other number needs the user's consent.
    const int staves = static_cast<int>(copied.staves.size()) - 1;
    if (staves == there) return true;
    if (view.AskYesNo(ResId(Texts::PasteOnOtherStaves).GetString())) return true;
    RefusePaste(view, Texts::NothingPasted);
    return false;
}

const Tuplet* GetOnlyTuplet(const CopiedMusic& copied) {
    const bool isOne = !copied.isPassage && copied.entries.size() == 1;
    return isOne ? As<Tuplet>(copied.entries[0].item) : nullptr;
}

bool PasteCopied(ScoreView& view, const CopiedMusic& copied, Paster::Target target,
                 const EditContext& edit) {
    Music& music = view.GetMusic();
    // Set before the branches below, as both ChangeTime and Paster depend on it.
    target.keepsFingering = view.GetOwner().GetViewOptions().keepsFingering;
    // Counts as pasted, though only the selection changes.
    if (Item* const tuplet = FindSameTuplet(music, copied, target)) {
        music.GetSelectionList().Clear(edit);
        AddToSelection(music, *tuplet, edit);
        return true;
    }
    // Copied before anything is pasted, since the tuplet may take the place of this note.
    std::shared_ptr<NoteRest> first = CopyFirstNote(music, copied, target);
    if (const int bar = AskForNewBars(view, copied, target)) {
        // A clone goes into the score, so that the copied music stays as it is for the next paste.
        const auto time = std::static_pointer_cast<TimeSignature>(copied.entries[0].item->Clone());
        if (ChangeTime(music, bar, time, edit, target.keepsFingering)) return true;
        RefusePaste(view, Texts::TupletWouldCrossBarline);
        return false;
    }
    const Paster::Result pasted = Paste(view, copied, target, edit);
    if (!pasted.isPasted) {
        RefusePaste(view, pasted.refusal);
        return false;
    }
    // Only now is the tuplet there for the note to go into.
    if (first)
        BarEditor(*music.GetStaveAt(target.stave).GetBarAt(target.bar), music.GetMeter(target.bar),
                  edit)
            .InsertNoteRest(std::move(first));
    SelectPasted(music, copied, pasted, target.stave, edit);
    return true;
}

bool FillSelection(ScoreView& view, const CopiedMusic& copied, Paster::Target target,
                   const EditContext& edit) {
    // The size is taken before filling starts, while the selection is still the one to be filled.
    LongWork work(view, ResId(Texts::Pasting).GetString(), GetSizeOfSelection(view), kFewCopies);
    MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    PassageFiller filler(view.GetMusic(), copied, edit);
    target.keepsFingering = view.GetOwner().GetViewOptions().keepsFingering;
    if (!filler.Fill(target, work.GetProgress())) {
        RefusePaste(view, filler.GetRefusal());
        return false;
    }
    const auto isNotes = [](const auto& item) { return item->TypeId() == TypeCode::NoteRest; };
    if (copied.isPassage)
        selection.SelectRange(filler.GetFilled(), edit);
    else if (copied.entries.size() > 1 || std::ranges::any_of(filler.GetPicked(), isNotes))
        SelectItems(view.GetMusic(), filler.GetPicked(), edit);
    return true;
}
