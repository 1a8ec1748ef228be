/*
 * Turns clicks, double clicks and the rubber band into changes of the selection. That is either a
 * set of single objects, with a mask of the selected parts of each, or a passage, a range of
 * staves and bars. Click looks at the keys and at which of the two kinds there is now, and hands
 * over to one of the private steps. These write through an EditContext, so a change can join an
 * edit that is open or stand in one of its own. A passage is changed as a copy of its range, which
 * then goes back to the selection list.
 */
#include "view/edit/mouse_selector.h"

#include "commands/command.h"
#include "layout/page.h"
#include "score/bars/bar.h"
#include "score/lyrics/lyric_item.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/whole_item.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/edit/focused_staves.h"
#include "view/edit/hit_object.h"
#include "view/edit/selected_place.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"

#include <algorithm>

namespace {

// Edits in the context that is open, else in an edit of its own with that name.
template <typename Edit>
void EditIn(const EditContext* open, ScoreView& view, int nameText, Edit edit) {
    // An edit that came from outside stays open for its owner to end. The one made below ends as
    // this function returns, when the change is already in it.
    if (open) return edit(*open);
    const ScopedEdit own = view.BeginEdit(nameText);
    edit(own);
}

} // namespace

MouseSelector::MouseSelector(ScoreView& view)
    : view_(view), music_(view.GetMusic()), selection_(music_.GetSelectionList()) {}

bool MouseSelector::IsInPassage(const HitObject& hit) const {
    // Only staves and whole bars are compared: a hit in the first or last bar counts as inside
    // even if the passage starts or ends in the middle of that bar.
    const SelectionRange& range = selection_.GetRange();
    const int bar = hit.bar->GetIndex();
    return range.Staves().Contains(music_.GetStaveNumber(*hit.stave)) &&
           bar >= range.GetStartBar() && bar <= range.GetEndBar();
}

void MouseSelector::Click(const HitObject& hit, KeyCode keys, const EditContext* edit) {
    const PartSelection& part = view_.GetPart();
    const bool isBar = hit.TypeId() == TypeCode::Bar;
    const bool isRange = selection_.IsRange();
    const bool mayExtend = !view_.IsPlayingThisScore() && hit.bar && hit.stave;
    const bool addsToPassage = mayExtend && !selection_.IsEmpty();

    // Parts are toggled only while no passage is selected. A bar is left out here because it gets
    // selected as a passage, not as an object.
    if (keys.IsCtrl() && !keys.IsAlt() && !isRange && !isBar) {
        const Selection* const entry = selection_.FindEntry(part, *hit.object);
        EditIn(edit, view_, entry ? Texts::RemoveFromSelection : Texts::Select,
               [&](const EditContext& context) { TogglePart(hit, context); });
    } else if (keys.IsCtrl() && isRange && mayExtend) {
        EditIn(edit, view_, Texts::Select,
               [&](const EditContext& context) { ToggleStave(hit, context); });
    } else if (keys.IsShift() && addsToPassage) {
        EditIn(edit, view_, Texts::Select,
               [&](const EditContext& context) { ExtendTo(hit, context); });
    } else if (isBar) {
        // A press inside the passage leaves all of it selected instead of shrinking it to the one
        // bar.
        if (isRange && IsInPassage(hit)) return;
        EditIn(edit, view_, Texts::MoveSelection,
               [&](const EditContext& context) { SelectBar(hit, context); });
    } else {
        const Selection* const entry = isRange ? nullptr : selection_.FindEntry(part, *hit.object);
        // A part that is selected already leaves the selection as it is, so pressing one of three
        // selected objects keeps all three.
        if (entry && entry->GetMask().Test(hit.part)) return;
        EditIn(edit, view_, Texts::MoveSelection,
               [&](const EditContext& context) { SelectAlone(hit, context); });
    }
}

void MouseSelector::SelectAlone(const HitObject& hit, const EditContext& edit) {
    if (!hit.stave || !hit.bar) return;
    selection_.SelectItem(*hit.stave, *hit.bar, *hit.object, hit.part, edit);
}

void MouseSelector::SelectBar(const HitObject& hit, const EditContext& edit) {
    const int stave = music_.GetStaveNumber(*hit.stave);
    const int bar = hit.bar->GetIndex();
    SelectionRange range(stave, bar, kBarStart, stave, bar, kBarEnd);
    // The range covers one bar on one stave up to here; a multirest may still widen it, so this
    // has to come before it is selected.
    TakeInMultirests(range, view_);
    selection_.SelectRange(range, edit);
}

void MouseSelector::TogglePart(const HitObject& hit, const EditContext& edit) {
    if (!hit.stave || !hit.bar) return;
    // An object has one entry for all its parts, so a second part flips a bit in the entry instead
    // of adding another.
    if (Selection* const entry = selection_.FindEntry(edit, *hit.object))
        selection_.ToggleEntryBit(*entry, hit.part, edit);
    else
        selection_.AddItem(*hit.stave, *hit.bar, *hit.object, hit.part, edit);
}

void MouseSelector::ToggleStave(const HitObject& hit, const EditContext& edit) {
    SelectionRange range = selection_.GetRange();
    const int stave = music_.GetStaveNumber(*hit.stave);
    // The last stave can't be taken out. With staves 2 and 4, a click on 4 leaves 2, and a click
    // on 2 then changes nothing.
    if (!range.Staves().Contains(stave))
        range.AddStave(stave, false);
    else if (range.Staves().Count() > 1)
        range.RemoveStave(stave);
    selection_.SetRange(range, edit);
}

void MouseSelector::ExtendTo(const HitObject& hit, const EditContext& edit) {
    SelectionRange range = selection_.GetRange();
    // Single objects are first replaced by the range that bounds them, so that it can grow from
    // there; if there is none, the selection stays.
    if (!selection_.IsRange() && !selection_.GetBoundingRange(edit, range)) return;
    const Item* const item = hit.GetItem();
    if (!item && hit.TypeId() != TypeCode::Bar) {
        // Something that belongs to all staves, such as a barline.
        range.UniteWithItem(nullptr, *hit.bar);
        range.SetStaves(0, music_.GetNumStaves() - 1);
    } else if (selection_.IsRange() && IsInPassage(hit)) {
        range.ExtendToItem(item, *hit.bar);
    } else {
        range.UniteWithItem(item, *hit.bar);
    }
    TakeInMultirests(range, view_);
    // Hidden staves stay in a passage that holds the system stave, and are left out of the others.
    if (!range.ContainsSystemStave()) LeaveOutHiddenStaves(range, music_, edit);
    selection_.SelectRange(range, edit);
}

// --- Rubber band ---

int MouseSelector::GetHeightOfStave(const FoundPlace& place) const {
    const Stave& stave = music_.GetStaveAt(place.stave);
    const StaveState& state = stave.GetPartStateAtBar(view_.GetPart(), place.bar);
    const int height = (state.GetStaveLines() - 1) * state.GetStaveLineSeparation();
    return std::max(height, 0);
}

void MouseSelector::SelectBox(const FoundPlace& anchor, const FoundPlace& corner,
                              const ScoreRect& box, const EditContext& edit) {
    // Heights of places are given at normal size, also on small staves.
    const bool isAnchorUpper = anchor.stave <= corner.stave;
    const FoundPlace& upper = isAnchorUpper ? anchor : corner;
    const FoundPlace& lower = isAnchorUpper ? corner : anchor;
    // A stave counts only if the box starts at least half its height up and ends at least half its
    // height down. With a height of 128, a start at 70 on stave 2 takes it in, and an end at -50
    // on stave 3 leaves that out: first and last are both 2. A start at 50 would give 3 and 2,
    // which is no passage, so the objects are selected instead.
    const int first = upper.stave + (upper.dy < GetHeightOfStave(upper) / 2);
    const int last = lower.stave - (lower.dy > -GetHeightOfStave(lower) / 2);
    if (first <= last) {
        const auto isBefore = [](const FoundPlace& a, const FoundPlace& b) {
            return a.bar != b.bar ? a.bar < b.bar : a.position < b.position;
        };
        // The bar decides, and the position only within the same bar, so that dragging to the left
        // works as well. Comparing addresses gives the end the other place even if both are equal.
        const FoundPlace& start = isBefore(corner, anchor) ? corner : anchor;
        const FoundPlace& end = &start == &anchor ? corner : anchor;
        SelectionRange range(first, start.bar, start.position, last, end.bar, end.position);
        LeaveOutHiddenStaves(range, music_, edit);
        TakeInMultirests(range, view_);
        // This runs at every step of the drag, and most small steps give the same range, which
        // needs no new change.
        if (!selection_.IsRange() || !(selection_.GetRange() == range))
            selection_.SelectRange(range, edit);
        return;
    }

    // The objects are gathered afresh at each step, so those that the box has left drop out.
    if (!selection_.IsEmpty() || selection_.IsRange()) selection_.Clear(edit);
    if (box.Width() == 0 || box.Height() == 0) return;
    for (const VisiblePage& page : view_.GetVisiblePages()) {
        // The box lies in the coordinates of the view, where pages stand beside each other, but
        // regions count from the left of their own page.
        const ScoreRect onPage = box.MovedBy(-page.x, 0);
        for (const DrawnRegion& region : page.regions) {
            if (!region.IsSelectable() ||
                !region.Intersects({onPage.left, onPage.top, onPage.right, onPage.bottom}))
                continue;
            const HitObject hit(region);
            if (Selection* const entry = selection_.FindEntry(edit, *hit.object)) {
                // Several regions can stand for one part. Without this test the second one would
                // toggle the bit off again.
                if (!entry->GetMask().Test(hit.part))
                    selection_.ToggleEntryBit(*entry, hit.part, edit);
            } else {
                selection_.AddItem(*hit.stave, *hit.bar, *hit.object, hit.part, edit);
            }
        }
    }
}

// --- Double and triple clicks ---

void MouseSelector::DoubleClick(const HitObject& hit, KeyCode keys) {
    if (selection_.IsRange()) {
        const SelectionRange& range = selection_.GetRange();
        // A passage of several bars stays as it is; only one within a single bar grows.
        if (range.GetStartBar() == range.GetEndBar()) SelectSystem(range.GetStartBar(), keys);
        return;
    }
    if (selection_.GetNumEntries() != 1 || !hit) return;
    const bool isSelected = selection_.FindEntry(view_.GetPart(), *hit.object) != nullptr;
    // A verse's line is no word.
    const bool isWord = hit.TypeId() != TypeCode::LyricItem || hit.part == LyricItem::kTextPart;
    // Text is tried first, and only if the object under the mouse is itself selected. When the
    // editor doesn't take it, the cases below get their turn.
    if (isSelected && isWord && !keys.IsCtrl() && view_.GetTextEditor().EditSelection()) return;
    if (isSelected && hit.TypeId() == TypeCode::GuitarFrame) {
        view_.GetOwner().ExecuteCommand(Command::ChordDiagram, 0);
        return;
    }
    const auto* chord = As<NoteRest>(hit.object);
    if (!chord || chord->IsRest()) return;
    const ScopedEdit edit = view_.BeginEdit(Texts::Select);
    selection_.SelectItemWithMask(*hit.stave, *hit.bar, *hit.object, GetWholeItem(*chord), edit);
}

void MouseSelector::SelectSystem(int bar, KeyCode keys) {
    const System* const system = view_.FindSystem(bar);
    if (!system) return;
    const ScopedEdit edit = view_.BeginEdit(Texts::Select);
    SelectionRange range = selection_.GetRange();
    range.SetStart(system->GetFirstBar(), kBarStart);
    // The end bar of a system is the one after its last: a system of bars 5 to 8 has the end 9.
    range.SetEnd(system->GetEndBar() - 1, kBarEnd);
    range.SetHorizontalRange(SelectionRange::Extent::WholeBars);
    // Ctrl also takes in all staves from the system stave on; otherwise the passage keeps the
    // staves it had.
    if (keys.IsCtrl()) range.SetStaves(Music::kSystemStaveNumber, music_.GetNumStaves() - 1);
    selection_.SetRange(range, edit);
}

void MouseSelector::ExtendToWholeScore(KeyCode keys) {
    if (!selection_.IsRange()) return;
    const ScopedEdit edit = view_.BeginEdit(Texts::Select);
    SelectionRange range = selection_.GetRange();
    // The passage starts at bar 1, so bar 0 stays outside.
    range.SetStart(1, kBarStart);
    range.SetEnd(music_.GetNumBars(), kBarEnd);
    range.SetHorizontalRange(SelectionRange::Extent::WholeScore);
    if (keys.IsCtrl()) range.SetStaves(Music::kSystemStaveNumber, music_.GetNumStaves() - 1);
    selection_.SetRange(range, edit);
}
