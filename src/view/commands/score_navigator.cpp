/*
 * Turns keys into a new selection: another item, note, bar or stave, a longer passage, or a nudge
 * of what is selected. A move starts at one edge of the selection and looks for its target in the
 * music and in the systems as the part shows them. Single targets go through Select, which also
 * plays them, passages through SelectPassage; both change the selection inside an edit of their
 * own. A focus policy is applied only after that, when the new selection stands. No place is
 * remembered between keys: the selection is the only state.
 */
#include "view/commands/score_navigator.h"

#include "layout/page.h"
#include "layout/place_finder.h"
#include "score/bars/bar.h"
#include "score/edits/selection_editor.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/whole_item.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/edit/caret_mover.h"
#include "view/edit/focused_staves.h"
#include "view/edit/selected_place.h"
#include "view/focus/goto_policies.h"
#include "view/focus/navigation_policies.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>

namespace {

// A held key must not run away.
constexpr int kMostSteps = 4;

bool IsRhythmItem(const Item& item) {
    return item.TypeId() == TypeCode::NoteRest || item.TypeId() == TypeCode::BarRest;
}

// 0 also stands for anything that is not a NoteRest, so callers can use a count above 0 as proof
// that the item is one.
int CountNotes(const Item& item) {
    const auto* chord = As<NoteRest>(item);
    return chord ? chord->NoteCount() : 0;
}

// The highest or the lowest one.
int FindSelectedNote(const SelectedItem& chord, bool highest) {
    // With notes 0 and 1 of three selected, the highest is 1 and the lowest 0. When the mask holds
    // no note at all, the top or bottom note of the chord stands in; without notes the result is
    // 0, which is then no valid note index.
    const int count = CountNotes(*chord.item);
    for (int i = 0; i < count; ++i) {
        const int note = highest ? count - 1 - i : i;
        if (chord.mask.Test(NoteRestPart::Notes + note)) return note;
    }
    return highest ? std::max(count - 1, 0) : 0;
}

} // namespace

// The selection is taken from music_, so music_ has to stay declared before selection_ in the
// class. All four members are references: the view must outlive the navigator.
ScoreNavigator::ScoreNavigator(ScoreView& view)
    : view_(view), owner_(view.GetOwner()), music_(view.GetMusic()),
      selection_(music_.GetSelectionList()) {}

SelectedItem ScoreNavigator::Find(SelectionEdge edge) const {
    return FindSelectionEdge(music_, view_.GetPart(), edge);
}

// --- Selecting ---

void ScoreNavigator::Select(const SelectedItem& item, const BitMask192& parts) {
    {
        // The inner block ends the edit before the item is played.
        const ScopedEdit edit = view_.BeginEdit(Texts::MoveSelection);
        selection_.SelectItemWithMask(*item.stave, *item.bar, *item.item, parts, edit);
    }
    Play(item);
}

// Of a chord its top note, of anything else all.
void ScoreNavigator::SelectTop(const SelectedItem& item) {
    const int notes = CountNotes(*item.item);
    // A chord of four notes gets bit 3 alone. What has no notes cannot be selected by note, so it
    // is taken whole.
    Select(item, notes > 0 ? BitMask192(notes - 1) : GetWholeItem(*item.item));
}

void ScoreNavigator::SelectPassage(SelectionRange range) {
    // The range is a copy of the caller's and may grow here, so that a passage does not end inside
    // a multirest. This comes before the edit, which then selects the final range.
    TakeInMultirests(range, view_);
    const ScopedEdit edit = view_.BeginEdit(Texts::MoveSelection);
    selection_.SelectRange(range, edit);
}

void ScoreNavigator::Play(const SelectedItem& item) const {
    // The count is tested first because the cast below is unchecked: only a NoteRest can have
    // notes.
    if (CountNotes(*item.item) > 0 && owner_.GetViewOptions().soundsDraggedNotes)
        owner_.PlayNotes(static_cast<const NoteRest&>(*item.item), music_, *item.stave,
                         item.bar->GetIndex(), false);
}

// --- Bars and staves that the part shows ---

int ScoreNavigator::NextBar(int bar) const {
    // With bars 5 to 8 shown as one multirest, 5 leads to 9. The result can lie behind the last
    // bar of the score, so callers have to compare it with the number of bars. A bar without a
    // system counts by itself.
    const System* const system = view_.FindSystem(bar);
    return (system ? system->StepLastBar(bar) : bar) + 1;
}

int ScoreNavigator::PreviousBar(int bar) const {
    // Bar 1 is the lower limit. From bar 9 behind a multirest of 5 to 8, bar 8 is looked up and 5
    // returned.
    if (bar <= 1) return 1;
    const System* const system = view_.FindSystem(bar - 1);
    return system ? system->StepFirstBar(bar - 1) : bar - 1;
}

// Staves that are hidden there are passed by: nobody would see what is selected on them.
int ScoreNavigator::FindStave(int from, int steps, int bar) const {
    const System* const system = view_.FindSystem(bar);
    if (!system || system->GetStaveCount() == 0) return -1;
    const std::vector<StaveLayout>& shown = system->GetStaves();
    // The search relies on the staves of a system being sorted by index. If the stave is hidden,
    // it finds the next one shown below, which is already one step down, so a downward move has
    // one step less to go. With 0, 2 and 5 shown, 3 leads to 5 with one step down and to 2 with
    // one step up. Steps past the edge stop at the outermost stave: the caller may get back the
    // stave it came from.
    const auto place = std::ranges::lower_bound(shown, from, {}, &StaveLayout::index);
    const bool isHidden = place == shown.end() || place->index != from;
    const int index = static_cast<int>(place - shown.begin()) + steps - (isHidden && steps > 0);
    return shown[std::clamp(index, 0, system->GetStaveCount() - 1)].index;
}

// --- Moving on ---

SelectedItem ScoreNavigator::FirstRhythmItem(Stave& stave, int barIndex) const {
    // The bar must exist, from 1 to the number of bars. One without notes and rests gives an empty
    // result.
    Bar& bar = *stave.GetBarAt(barIndex);
    Item* const item = bar.FindNextItem(0, Bar::kAnyType, Bar::Filter::RhythmOnly, kAllVoices);
    return item ? SelectedItem{&stave, &bar, item, {}} : SelectedItem{};
}

void ScoreNavigator::StepBar(Way way) {
    const SelectedItem from =
        Find(way == Way::Back ? SelectionEdge::Earliest : SelectionEdge::Latest);
    if (!from) return;
    const int bar = from.bar->GetIndex();
    SelectedItem target;
    if (way == Way::On) {
        const int next = NextBar(bar);
        if (next > music_.GetNumBars()) return;
        target = FirstRhythmItem(*from.stave, next);
    } else {
        // Going back stops first at the beginning of the current bar. From the third note of bar 7
        // it goes to the first one, and only the next key leads to bar 6.
        target = FirstRhythmItem(*from.stave, bar);
        if (target.item == from.item && bar > 1)
            target = FirstRhythmItem(*from.stave, PreviousBar(bar));
    }
    // In bar 1 the target can be the item that is selected already, and then nothing is left to
    // do. A passage that begins there still shrinks to this item.
    const bool isSelected = target.item == from.item && !selection_.IsRange();
    if (!target || isSelected) return;
    SelectTop(target);
    view_.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

SelectedItem ScoreNavigator::Step(const SelectedItem& from, Way way, Items items) const {
    // The search keeps to the voices of the starting item, in later bars as well.
    const uint8_t voices = from.item->Voices();
    const bool isOn = way == Way::On;
    // Grace notes are stops, too.
    const auto find = [&](Bar& bar, Item* item) {
        // The item found is also where the next search begins, so unwanted ones are passed over
        // until a note or rest turns up or the bar has no more. A null item starts at the edge of
        // the bar.
        do {
            item =
                isOn ? bar.FindNextItem(kBeforeBarStart, Bar::kAnyType, Bar::Filter::All, voices,
                                        item)
                     : bar.FindPrevItem(kPastBarEnd, Bar::kAnyType, Bar::Filter::All, voices, item);
        } while (item && items == Items::Rhythm && !IsRhythmItem(*item));
        return SelectedItem{from.stave, &bar, item, {}};
    };
    SelectedItem found = find(*from.bar, from.item);
    // Bars with nothing for these voices are passed by until one has an item or the score ends.
    for (int i = from.bar->GetIndex(); !found.item;) {
        if (isOn ? i >= music_.GetNumBars() : i <= 1) return {};
        i = isOn ? NextBar(i) : PreviousBar(i);
        // The test above is not enough: from bar 9 of 12, with 9 to 12 as one multirest, NextBar
        // gives 13, and there is no such bar.
        if (i > music_.GetNumBars()) return {};
        found = find(*from.stave->GetBarAt(i), nullptr);
    }
    return found;
}

void ScoreNavigator::MoveToItem(Way way, int count, Items items) {
    SelectedItem target = Find(way == Way::Back ? SelectionEdge::Earliest : SelectionEdge::Latest);
    if (!target) {
        // No item to start from: the first key only enters the music, and the count does not
        // matter.
        target = selection_.IsEmpty() ? FirstVisibleItem() : BesideSelection(way);
    } else {
        // At the end of the score the last item reached is kept. If not even one step was
        // possible, the starting item is selected again, which turns a passage into a single item.
        for (int i = 0; i < std::min(count, kMostSteps); ++i) {
            const SelectedItem next = Step(target, way, items);
            if (!next) break;
            target = next;
        }
    }
    if (!target) return;
    SelectTop(target);
    view_.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>()); // with its whole system
}

// To the next note of the chord, behind the last one to the next item.
void ScoreNavigator::MoveToNoteOrItem(Way way, int count) {
    const bool isOn = way == Way::On;
    const SelectedItem from = Find(isOn ? SelectionEdge::Latest : SelectionEdge::Earliest);
    // In a chord of three with note 1 selected, going on gives 2, which is selected. The next key
    // gives 3, no note of the chord, and so moves to the next item. Back from note 0 gives -1 and
    // leaves in the same way. As items are entered at their top note, going back walks down
    // through each chord, while going on passes from top note to top note.
    const int note = from ? FindSelectedNote(from, isOn) + (isOn ? 1 : -1) : -1;
    if (note >= 0 && note < CountNotes(*from.item)) return Select(from, BitMask192(note));
    MoveToItem(way, count, Items::All);
}

// Where the keyboard begins with nothing selected: at the upper left of what the view shows.
SelectedItem ScoreNavigator::FirstVisibleItem() const {
    const VisiblePageList& pages = view_.GetVisiblePages();
    const Page* const page = pages.empty() ? nullptr : view_.GetPage(pages.front().index);
    if (!page || music_.GetNumStaves() == 0) return {};
    const ScoreRect& visible = view_.GetViewTransform().visible;
    // The visible area is in the coordinates of the view, so the left edge of the page is taken
    // off to get a place on the page itself.
    const std::optional<FoundPlace> place =
        PlaceFinder(*page).Find({visible.left - pages.front().x, visible.top, Snap::BarStart});
    return place ? FirstRhythmItem(music_.GetStaveAt(place->stave), place->bar) : SelectedItem();
}

// From the place of a deleted rest, or from a tempo or a barline, which are on no stave, to the
// notes there.
SelectedItem ScoreNavigator::BesideSelection(Way way) const {
    const bool isOn = way == Way::On;
    const auto find = [&](Stave& stave, int barIndex, int position) {
        Bar& bar = *stave.GetBarAt(barIndex);
        const auto at = static_cast<int16_t>(position);
        Item* const found =
            isOn ? bar.FindNextItem(at, Bar::kAnyType, Bar::Filter::RhythmOnly, kAllVoices)
                 : bar.FindPrevItem(at, Bar::kAnyType, Bar::Filter::RhythmOnly, kAllVoices);
        // A bar with nothing on that side still offers its first note or rest.
        return found ? SelectedItem{&stave, &bar, found, {}} : FirstRhythmItem(stave, barIndex);
    };
    // For a mere place, going on searches from one unit behind it, so at 512 from 513; going back
    // searches from 512 itself.
    if (const SelectionRange& range = selection_.GetRange();
        selection_.IsRange() && range.IsPlace())
        return find(music_.GetStaveAt(range.Staves().First()), range.GetStartBar(),
                    range.GetStartSr() + isOn);
    const Selection* const selected = selection_.GetFirst(view_.GetPart());
    if (!selected) return FirstVisibleItem();
    if (music_.GetNumStaves() == 0 || music_.GetNumBars() == 0)
        return {};                               // a title can be selected
    const Item* const own = selected->GetItem(); // null: an ordinary barline
    // Barlines and bar spacings at the edge of a bar lie between two bars, so the direction
    // decides which of them is searched. If FindBarBefore gives 4, going on looks into bar 5 from
    // its start, going back into bar 4 from its end.
    const bool isAtEdge = !own || own->Position() == kBarStart || own->Position() == kBarEnd;
    const int type = selected->GetObject()->TypeId();
    const bool isBetweenBars =
        isAtEdge && (type == TypeCode::BarSpacing || type == TypeCode::SpecialBarline);
    const int number = FindBarBefore(view_, *selected) + (isBetweenBars && isOn);
    const int16_t edge = isOn ? 0 : kPastBarEnd;
    return find(music_.GetStaveAt(FindSelectedStave(view_)),
                std::clamp(number, 1, music_.GetNumBars()),
                isBetweenBars || !own ? edge : own->Position());
}

void ScoreNavigator::SelectFirstOrLastItem(bool first) {
    // A passage over several staves shrinks to one item on its top or bottom stave.
    const SelectedItem item = Find(first ? SelectionEdge::FirstStave : SelectionEdge::LastStave);
    if (item) SelectTop(item);
}

void ScoreNavigator::StepChordNote(bool upwards, int count, bool fromSelectedNote) {
    SelectedItem at = Find(upwards ? SelectionEdge::FirstStave : SelectionEdge::LastStave);
    if (!at) return;
    const auto edgeOf = [&](const Item& item, bool top) {
        return top ? std::max(CountNotes(item) - 1, 0) : 0;
    };
    // Without a selected note to start from, the walk begins at the outer note in its direction,
    // so that the first step already leaves the chord: in a chord of three, upwards goes from 2 to
    // 3.
    int note = fromSelectedNote ? FindSelectedNote(at, upwards) : edgeOf(*at.item, upwards);
    for (int i = 0; i < std::min(count, kMostSteps); ++i) {
        const int next = note + (upwards ? 1 : -1);
        if (next >= 0 && next < CountNotes(*at.item)) {
            note = next;
            continue;
        }
        const int number = music_.GetStaveNumber(*at.stave);
        const int stave = FindStave(number, upwards ? -1 : 1, at.bar->GetIndex());
        // No stave is left in this direction. What was reached so far is still selected below.
        if (stave < 0 || stave == number) break;
        Stave& other = music_.GetStaveAt(stave);
        Bar& bar = *other.GetBarAt(at.bar->GetIndex());
        // One unit more lets the search find an item that begins at the same time. If there is
        // none, it gives the one that began last before it, which may still be sounding. Positions
        // below 0 count as 0.
        Item* const item =
            bar.FindPrevItem(static_cast<int16_t>(std::max<int>(at.item->Position(), 0) + 1),
                             Bar::kAnyType, Bar::Filter::RhythmOnly, kAllVoices);
        if (!item) break;
        StopNoteInput(view_); // the caret stays on its stave
        at = {&other, &bar, item, {}};
        // Upwards the new chord is entered at its lowest note, downwards at its highest, and this
        // entry uses up one step.
        note = edgeOf(*item, !upwards);
    }
    Select(at, BitMask192(note));
    view_.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

// --- Growing a passage ---

SelectionRange ScoreNavigator::GetPassage(const SelectedItem& start) const {
    // A passage grows from its own limits; a single item first becomes a passage of its own
    // length.
    if (selection_.IsRange()) return selection_.GetRange();
    return SelectionRange::OfItem(*start.item, *start.bar);
}

// To the next or previous place where a note begins on one of the staves.
void ScoreNavigator::MoveEdge(int& barIndex, int& position, const SelectionRange& range,
                              Way way) const {
    // kBarEnd is a marker and not a time, so the length of the bar replaces it before anything is
    // compared.
    const int length = music_.GetBarLength(barIndex);
    const int from = position == kBarEnd ? length : std::max(position, 0);
    int best = -1;
    for (int stave : range.FilteredStaves(music_, view_.GetPart())) {
        if (stave < 0) continue;
        const Bar& bar = *music_.GetStaveAt(stave).GetBarAt(barIndex);
        const Item* const item =
            way == Way::On ? bar.FindNextItem(static_cast<int16_t>(from + 1), Bar::kAnyType,
                                              Bar::Filter::RhythmOnly, kAllVoices)
                           : bar.FindPrevItem(static_cast<int16_t>(from), Bar::kAnyType,
                                              Bar::Filter::RhythmOnly, kAllVoices);
        if (!item) continue;
        const int found = std::max<int>(item->Position(), 0);
        // The nearest beginning on any of the staves wins. Going on from 0, with notes at 256 on
        // one stave and 128 on another, the edge moves to 128.
        const bool isNearer = way == Way::On ? found < best : found > best;
        if (best < 0 || isNearer) best = found;
    }
    // Without a further note in the bar, going on stops at the start of the next bar, whether or
    // not a note begins there. Going back stops at the start of this bar first, and from there
    // searches the previous bar from its end. At either end of the score the edge stays where it
    // is.
    if (best >= 0) {
        position = best;
    } else if (way == Way::On && barIndex < music_.GetNumBars()) {
        ++barIndex;
        position = 0;
    } else if (way == Way::Back && position > 0) {
        position = 0;
    } else if (way == Way::Back && barIndex > 1) {
        --barIndex;
        position = kBarEnd;
        MoveEdge(barIndex, position, range, way);
    }
}

// A passage ends with its last note, not where that begins.
void ScoreNavigator::IncludeNoteAtEnd(SelectionRange& range) const {
    const int16_t end = range.GetEndSr();
    for (int stave : range.FilteredStaves(music_, view_.GetPart())) {
        if (stave < 0) continue;
        const Bar& bar = *music_.GetStaveAt(stave).GetBarAt(range.GetEndBar());
        const Item* last = bar.FindNoteRestAt(end, kAllVoices);
        if (!last) last = bar.FindItem(TypeCode::BarRest, kBarStart, end);
        // The first stave with something at that place decides; longer notes on the staves after
        // it do not count. If no stave has anything there, the end stays as it is.
        if (last)
            return range.SetEnd(range.GetEndBar(), SelectionRange::OfItem(*last, bar).GetEndSr());
    }
}

void ScoreNavigator::ExtendByNote(Way way, int count) {
    const SelectedItem start =
        Find(way == Way::Back ? SelectionEdge::Earliest : SelectionEdge::Latest);
    if (!start) return;
    SelectionRange range = GetPassage(start);
    int bar = way == Way::Back ? range.GetStartBar() : range.GetEndBar();
    int position = way == Way::Back ? range.GetStartSr() : range.GetEndSr();
    // A single item counts from where it begins and not from its end, so that a note on another
    // stave which begins while it sounds is not passed over.
    if (way == Way::On && !selection_.IsRange()) position = start.item->Position();
    for (int i = 0; i < std::min(count, kMostSteps); ++i)
        MoveEdge(bar, position, range, way);
    range.SetHorizontalRange(SelectionRange::Extent::Passage);
    if (way == Way::Back) {
        range.SetStart(bar, static_cast<int16_t>(position));
    } else {
        // The end now lies where a note begins, so it has to be moved to the end of that note.
        // Going back needs no such step, as a passage starts where its first note does.
        range.SetEnd(bar, static_cast<int16_t>(position));
        IncludeNoteAtEnd(range);
    }
    SelectPassage(range);
    view_.ApplyFocusPolicy(std::make_unique<HorSelectExtendFocusPolicy>(way == Way::On));
}

void ScoreNavigator::ExtendByBar(Way way) {
    const SelectedItem start =
        Find(way == Way::Back ? SelectionEdge::Earliest : SelectionEdge::Latest);
    if (!start) return;
    SelectionRange range = GetPassage(start);
    if (way == Way::On) {
        int bar = range.GetEndBar();
        const int end = selection_.IsRange() ? range.GetEndSr() : start.item->Position();
        // The first key fills up the current bar, and only a passage that reaches its end takes in
        // another. In a bar of 1024, an end at 1023 goes on to the next bar, one at 700 does not.
        // A single item is judged by where it begins.
        const bool isAtEnd = end >= music_.GetBarLength(bar) - 1;
        if (isAtEnd && bar < music_.GetNumBars()) bar = NextBar(bar);
        // NextBar may have gone past the last bar when that is part of a multirest.
        range.SetEnd(std::min(bar, music_.GetNumBars()), kBarEnd);
    } else {
        int bar = range.GetStartBar();
        // A start at the very beginning of the bar takes in the previous bar; a later one first
        // moves to the beginning of its own.
        if (range.GetStartSr() < 1 && bar > 1) bar = PreviousBar(bar);
        range.SetStart(bar, kBarStart);
    }
    SelectPassage(range);
    view_.ApplyFocusPolicy(std::make_unique<HorSelectExtendFocusPolicy>(way == Way::On));
}

void ScoreNavigator::ExtendByStave(bool upwards, int count) {
    const SelectedItem start = Find(upwards ? SelectionEdge::FirstStave : SelectionEdge::LastStave);
    if (!start) return;
    const bool wasRange = selection_.IsRange();
    SelectionRange range = GetPassage(start);
    const StaveSet staves = range.FilteredStaves(music_, view_.GetPart());
    const int edge = upwards ? std::max(staves.First(), 0) : staves.Last();
    const int steps = std::min(count, kMostSteps);
    const int stave = FindStave(edge, upwards ? -steps : steps, start.bar->GetIndex());
    // Either no stave is shown there or the passage is at the outermost one already.
    if (stave < 0 || stave == edge) return;
    range.AddStave(stave, true);
    LeaveOutHiddenStaves(range, music_, view_.GetPart());
    // What begins at the same time on the other stave is in it, what comes next is not.
    const int position = start.item->Position();
    // A single item at 512 gets the end 513, just enough for what begins with it. A passage keeps
    // its end.
    if (!wasRange && position != kBarEnd)
        range.SetEnd(range.GetEndBar(), static_cast<int16_t>(std::max(position, 0) + 1));
    SelectPassage(range);
    view_.ApplyFocusPolicy(std::make_unique<VerSelectExtendFocusPolicy>(upwards));
}

// --- Moving what is selected ---

void ScoreNavigator::MoveByKey(SelectionMover::Direction direction, bool isLarge, int count,
                               bool alwaysNudges, bool keepsBelow) {
    using Direction = SelectionMover::Direction;
    const SelectedItem first = Find(SelectionEdge::FirstStave);
    const bool isAcross = direction == Direction::Left || direction == Direction::Right;
    const Way way = direction == Direction::Left ? Way::Back : Way::On;
    if (selection_.IsEmpty()) return;
    // Only sideways keys step through the music, and only for a passage or a note or rest. For
    // other objects, upward and downward keys, or alwaysNudges, the mover takes over. A large step
    // goes by one bar and leaves the count aside.
    const bool followsNotes = selection_.IsRange() || (first && IsRhythmItem(*first.item));
    if (!alwaysNudges && isAcross && followsNotes)
        return isLarge ? StepBar(way) : MoveToItem(way, count, Items::Rhythm);
    SelectionMover mover(view_, owner_);
    if (selection_.IsRange()) {
        // For a passage the mover gets the bar of its first item as the object; only here is
        // keepsBelow passed on.
        if (first)
            mover.Nudge({*first.bar, first.stave, first.bar, 0}, direction, isLarge, count,
                        keepsBelow);
        return;
    }
    // Something of the whole system, or a bracket, is on no stave.
    const Selection* const entry = selection_.GetFirst(view_.GetPart());
    // With several things selected, the first one stands for them. Without a stave, the first
    // entry of the selection serves, together with its first selected part, or part 0 if its mask
    // is empty.
    if (first)
        mover.Nudge({*first.item, first.stave, first.bar, 0}, direction, isLarge, count, false);
    else if (entry)
        mover.Nudge({*entry->GetObject(), entry->GetStave(), entry->GetBar(),
                     std::max(entry->GetMask().NextBit(0), 0)},
                    direction, isLarge, count, false);
}

// The first note that is selected among signs; nothing when there are only notes, or none.
SelectedItem ScoreNavigator::FindNoteAmongSigns() const {
    SelectedItem note;
    bool hasSigns = false;
    MusicSelectionListIterator walk(view_.GetPart(), selection_);
    while (const Selection* const entry = walk.Next()) {
        // Everything but a NoteRest counts as a sign. The walk goes on after the first note, as a
        // sign may still follow, and the note is returned only if one did.
        if (entry->GetObject()->TypeId() != TypeCode::NoteRest)
            hasSigns = true;
        else if (!note && entry->GetMask().AnyIn(NoteRestPart::Notes, NoteRestPart::Accidentals))
            note = {static_cast<Stave*>(entry->GetStave()), entry->GetBar(), entry->GetItem(),
                    entry->GetMask()};
    }
    return hasSigns ? note : SelectedItem();
}

void ScoreNavigator::MoveVertically(bool upwards, bool isLarge) {
    using Direction = SelectionMover::Direction;
    const Direction direction = upwards ? Direction::Up : Direction::Down;
    if (!selection_.IsRange()) {
        const SelectedItem note = FindNoteAmongSigns();
        // Without such a mixture the usual key movement does the work. With one, a small step is
        // led by the note, while a large one goes on to the octave below, as a passage does for
        // either size.
        if (!note) return MoveByKey(direction, isLarge, 1);
        // Signs go by the steps of the note.
        if (!isLarge)
            return SelectionMover(view_, owner_)
                .Nudge({*note.item, note.stave, note.bar, 0}, direction, false, 1, false);
    }
    const int steps = isLarge ? kStepsInOctave : 1;
    {
        const ScopedEdit edit = view_.BeginEdit(Texts::Transpose);
        SelectionEditor(music_, edit).MoveNotesBySteps(upwards ? steps : -steps);
    }
    // Played after the edit has ended, so that the note is heard at its new pitch.
    const SelectedItem first = Find(SelectionEdge::Earliest);
    if (first) Play(first);
}
