/*
 * Adds, removes and moves items in bars, along with whatever such an edit affects. Add chooses
 * stave and bar, PutIn applies the rules of the item's type, and then followers, spacing and
 * selection catch up; Remove wraps TakeOut in a similar way, and Drag wraps Move. NoteFollowers
 * and NextSong are made before a change, and their Follow and KeepSigns are called after it, so
 * that order must stay. Keys of all staves are handled as a set of copies, and time signatures
 * also set the length of the bars behind them.
 */
#include "score/edits/item_placer.h"

#include "score/bars/bar.h"
#include "score/bars/bar_editor.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/changed_bars.h"
#include "score/edits/note_followers.h"
#include "score/edits/respacer.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/instruments/instrument.h"
#include "score/lines/line.h"
#include "score/lines/lines_over_bars.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/beam_groups.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/signatures/clef.h"
#include "score/signatures/key_signature.h"
#include "score/signatures/special_barline.h"
#include "score/signatures/time_signature.h"
#include "score/signatures/tuplet.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"

#include <algorithm>

namespace {

// What begins with a bar stands at the end of the one before, where its barline is.
void MoveToBarEdge(Item& item, int& barIndex) {
    // An end repeat goes to the end of its own bar, a start repeat to the start. Other barlines
    // and the listed signs go back one: a clef for bar 5 ends up at kBarEnd of bar 4, and barIndex
    // becomes 4 for the caller too.
    const int type = item.TypeId();
    const bool isBarline = type == TypeCode::SpecialBarline;
    const BarlineType barline =
        isBarline ? static_cast<SpecialBarline&>(item).GetBarlineType() : BarlineType::Normal;
    if (barline == BarlineType::StartRepeat) return item.StorePosition(kBarStart);
    if (barline == BarlineType::EndRepeat) return item.StorePosition(kBarEnd);
    if (!isBarline && type != TypeCode::Clef && type != TypeCode::KeySignature &&
        type != TypeCode::Transposition && type != TypeCode::StaveTypeChange)
        return;
    item.StorePosition(kBarEnd);
    --barIndex;
}

// What stands beside notes that the sign moves up or down: later bars know it too.
NoteFollowers FindFollowers(const Item& sign, const StaveBase& stave, int barIndex) {
    constexpr int types[] = {TypeCode::Clef, TypeCode::Transposition, TypeCode::StaveTypeChange};
    NoteFollowers followers;
    if (std::find(std::begin(types), std::end(types), sign.TypeId()) != std::end(types))
        followers.Collect(stave, barIndex, stave.GetNumBarEntries());
    return followers;
}

// The spacing of bars tells it only when the edit is over.
bool HasNoteRests(const Music& music, int barIndex) {
    return std::any_of(music.Staves().begin(), music.Staves().end(), [&](const auto& stave) {
        return stave->GetBarAt(barIndex)->FindNoteRestItem(0, kAllVoices);
    });
}

} // namespace

Item* ItemPlacer::Add(StaveBase& clicked, int barIndex, std::shared_ptr<Item> item, Select select,
                      const BitMask192& selected) {
    // Kept because item is moved into PutIn below and can't be asked afterwards.
    const int type = item->TypeId();
    if (item->Position() == 0 && barIndex > 0) MoveToBarEdge(*item, barIndex);
    // A key stays with the clicked stave, since AddKeySignature makes the copies for the others
    // and returns the one for this stave.
    const bool isForSystem = item->IsSystemObject() && type != TypeCode::KeySignature;
    StaveBase& stave = isForSystem ? music_.GetSystemStave() : clicked;
    Bar* bar = stave.GetBarAt(barIndex);
    if (!bar) return nullptr;

    const NoteFollowers followers =
        purpose_ == Purpose::BringBack ? NoteFollowers() : FindFollowers(*item, stave, barIndex);
    // Uses the bar and position as MoveToBarEdge left them, so a clef for bar 5 is asked about as
    // bar 4, kBarEnd.
    const std::optional<NextSong> next = FindNextSong(*item, {barIndex, item->Position()});
    Item* const added = PutIn(*bar, std::move(item));
    // PutIn gives null when a note or rest can't be inserted. Nothing is followed, spaced or
    // selected then.
    if (!added || !added->GetBar()) return nullptr;
    if (next) next->KeepSigns(music_, edit_);

    if (type == TypeCode::Clef) UpdatePartClefFlag(static_cast<Clef&>(*added), edit_);
    followers.Follow(edit_);
    // AddKeySignature has already placed each copy of a key.
    if (type != TypeCode::KeySignature) Respacer(music_, edit_).PlaceItem(*added);
    if (barIndex == 0) return added; // nobody sees it there
    MusicSelectionList& selection = music_.GetSelectionList();
    // Asks the item where it stands, as that needn't be the clicked stave.
    StaveBase& itsStave = added->GetBar()->GetStave();
    if (select == Select::Add)
        selection.AddItemWithMask(itsStave, *added->GetBar(), *added, selected, edit_);
    if (select == Select::Alone)
        selection.SelectItemWithMask(itsStave, *added->GetBar(), *added, selected, edit_);
    return added;
}

std::optional<NextSong> ItemPlacer::FindNextSong(const Item& sign, const BarPlace& place) const {
    // Time signatures aren't listed, because AddTimeSignature and TakeOut make their own NextSong.
    constexpr int types[] = {TypeCode::Clef, TypeCode::KeySignature, TypeCode::Transposition,
                             TypeCode::StaveTypeChange};
    if (purpose_ == Purpose::BringBack ||
        std::ranges::find(types, sign.TypeId()) == std::end(types))
        return std::nullopt;
    // A sign at the end of bar 4 belongs to bar 5, so the search starts at 5. One within bar 4
    // starts it at 4.
    return NextSong(music_, place.bar + (place.position == kBarEnd));
}

Item* ItemPlacer::PutIn(Bar& bar, std::shared_ptr<Item> item) {
    const int barIndex = bar.GetIndex();
    switch (item->TypeId()) {
    case TypeCode::NoteRest:
        return AddNoteRest(bar, std::move(item));
    case TypeCode::TimeSignature:
        return AddTimeSignature(barIndex, std::move(item));
    case TypeCode::KeySignature:
        // The key passed in is only a pattern. It is cloned for each stave and dropped, so the
        // caller gets a pointer to a copy.
        return AddKeySignature(bar.GetStave(), barIndex, static_cast<const KeySignature&>(*item));
    case TypeCode::BarRest:
        BarEditor(bar, music_.GetMeter(barIndex), edit_).ClearVoices(false, false, item->Voices());
        return bar.AddItemUndoable(std::move(item), edit_);
    default:
        return bar.AddItemUndoable(std::move(item), edit_);
    }
}

Item* ItemPlacer::AddNoteRest(Bar& bar, std::shared_ptr<Item> item) {
    auto noteRest = std::static_pointer_cast<NoteRest>(item);
    // The plain pointer is taken before ownership moves into InsertNoteRest, and is returned only
    // when that succeeds.
    NoteRest* added = noteRest.get();
    const BeamGroups& meter = music_.GetMeter(bar.GetIndex());
    return BarEditor(bar, meter, edit_).InsertNoteRest(std::move(noteRest)) ? added : nullptr;
}

Item* ItemPlacer::AddTimeSignature(int barIndex, std::shared_ptr<Item> item) {
    item->StorePosition(kBarStart);
    const NextSong next(music_, barIndex);
    Item* added =
        music_.GetSystemStave().GetBarAt(barIndex)->AddItemUndoable(std::move(item), edit_);
    // Comes before the bar lengths: should this put a time signature at the next song, the run of
    // bars changed below ends there.
    next.KeepSigns(music_, edit_);
    ReapplyBarLengths(barIndex);
    return added;
}

void ItemPlacer::ReapplyBarLengths(int fromBar) {
    const int length = music_.GetMeter(fromBar).BarLength();
    // A time signature in bar 0 gives the length, but bars are changed from bar 1 on. The end is
    // the bar of the next time signature and isn't included.
    const int first = std::max(fromBar, 1);
    const int end = music_.GetSystemStave().GetNextTimeSignatureBar(fromBar);
    // Made while the old lengths still hold; Restore needs the new bar starts and so comes after
    // RecomputeBarStarts.
    const LineEnds lineEnds(music_, first, end);
    for (int i = first; i < end; ++i) {
        BarSpacing& spacing = music_.GetScoreBar(i);
        // Bars with notes or rests in any stave keep their length. If the time changes from 4/4 to
        // 3/4 at bar 5 and only bar 7 has notes, bars 5 and 6 shrink and bar 7 stays as long as it
        // was.
        if (spacing.GetBarLength() == length || HasNoteRests(music_, i)) continue;
        spacing.SetBarLength(length, edit_);
        for (const auto& stave : music_.Staves()) {
            const Bar& bar = *stave->GetBarAt(i);
            for (Item* item : bar.Items())
                if (auto* rest = As<BarRest>(item)) rest->SetDuration(length, bar.Context(edit_));
        }
    }
    music_.RecomputeBarStarts(fromBar);
    for (int i = first; i < end; ++i)
        KeepInBar(i);
    lineEnds.Restore(edit_);
    edit_.Changes().AddRedrawStave(fromBar);
    edit_.Changes().SetPlaybackChanged();
}

// What stood on a beat that an empty bar has no more goes to its last one.
void ItemPlacer::KeepInBar(int barIndex) {
    const int length = music_.GetBarLength(barIndex);
    // In a bar cut from four quarters to three, a text on the fourth beat stands at three
    // quarters, which is no longer inside, and goes to two quarters. A bar shorter than a quarter
    // gives 0.
    const auto last = static_cast<int16_t>(std::max(length - kQuarterNote, 0));
    for (int i = Music::kSystemStaveNumber; i < music_.GetNumStaves(); ++i) {
        StaveBase& stave = music_.GetStave(i);
        // Walks over a copy, because Move takes items out of the list. kBarEnd marks the end of a
        // bar of whatever length, so what stands there stays.
        for (const std::shared_ptr<Item>& item : stave.GetBarAt(barIndex)->Items().Copy())
            if (item->Position() >= length && item->Position() != kBarEnd && !item->IsRhythmic())
                Move(*item, stave, barIndex, last);
    }
}

// One copy for every stave, and one for the system stave.
Item* ItemPlacer::AddKeySignature(StaveBase& stave, int barIndex, const KeySignature& key) {
    Item* asked = nullptr;
    const auto add = [&](StaveBase& to) {
        // Each stave gets a clone of its own, the system stave included.
        Item* added = to.GetBarAt(barIndex)->AddItemUndoable(key.Clone(), edit_);
        Respacer(music_, edit_).PlaceItem(*added);
        if (&to == &stave) asked = added;
    };
    if (key.IsOneStaffOnly()) {
        add(stave);
        return asked;
    }
    for (const auto& each : music_.Staves())
        add(*each);
    add(music_.GetSystemStave());
    return asked;
}

void UpdatePartClefFlag(Clef& clef, const EditContext& edit) {
    const Bar& bar = *clef.GetBar();
    // The clef must stand on an ordinary stave in a bar already, as the cast relies on it.
    const Instrument* const instrument = static_cast<const Stave&>(bar.GetStave()).GetInstrument();
    bool differs = false;
    if (instrument && instrument->GetPartClef().IsNotEmpty()) {
        const auto* const first = static_cast<const Clef*>(
            bar.GetStave().GetBarAt(0)->FindItem(TypeCode::Clef, kBarStart, kBarEnd));
        const ClefStyle* const partClef =
            bar.GetStave().GetMusic().GetHouseStyle().ClefStyles().Find(
                StyleId(instrument->GetPartClef()));
        // Compares the part clef with the clef that the stave begins with, not with the clef
        // passed in. If the part clef is bass and bar 0 has treble, a clef added in bar 20 gets
        // the flag, whatever its own style. Without a part clef the flag is off.
        differs = partClef != (first ? first->GetClefStyle(PartSelection()) : nullptr);
    }
    clef.SetPartClefFlag(differs, bar.Context(edit));
}

void ItemPlacer::Remove(Item& item) {
    const Bar& bar = *item.GetBar();
    // Bar, followers and next song are all worked out while the item still stands in its bar.
    const NoteFollowers followers = FindFollowers(item, bar.GetStave(), bar.GetIndex());
    const std::optional<NextSong> next = FindNextSong(item, {bar.GetIndex(), item.Position()});
    TakeOut(item);
    if (next) next->KeepSigns(music_, edit_);
    followers.Follow(edit_);
}

void ItemPlacer::TakeOut(Item& item) {
    Bar& bar = *item.GetBar();
    const int barIndex = bar.GetIndex();
    switch (item.TypeId()) {
    case TypeCode::KeySignature:
        if (!DisableInPartOnly(item)) RemoveKeySignature(static_cast<KeySignature&>(item));
        return;
    case TypeCode::Clef:
    case TypeCode::Transposition:
    case TypeCode::StaveTypeChange:
        // In a part the sign may only be switched off there. Otherwise it goes on to the common
        // removal at the end.
        if (DisableInPartOnly(item)) return;
        break;
    case TypeCode::TimeSignature: {
        const NextSong next(music_, barIndex);
        // ReleaseItem comes before RemoveItem throughout, while the item still has its bar.
        Respacer(music_, edit_).ReleaseItem(item);
        bar.RemoveItem(item, edit_);
        next.KeepSigns(music_, edit_);
        return ReapplyBarLengths(barIndex);
    }
    case TypeCode::Tuplet:
        return BarEditor(bar, music_.GetMeter(barIndex), edit_)
            .RemoveTuplet(static_cast<Tuplet&>(item));
    default:
        break;
    }
    Respacer(music_, edit_).ReleaseItem(item);
    bar.RemoveItem(item, edit_);
}

// A key of all staves goes from all those of the part.
bool ItemPlacer::DisableInPartOnly(Item& item) {
    // False tells the caller to remove the item altogether. That is so in the full score, and in a
    // part when no other part shows it: a clef shown in parts 2 and 3 is only switched off when
    // removed in part 2, but one shown in part 2 alone is deleted.
    if (edit_.part == kFullScore) return false;
    const int barIndex = item.GetBar()->GetIndex();
    const PartIdSet& parts = music_.GetParts().GetPartIds();
    const bool isShownElsewhere = std::any_of(parts.begin(), parts.end(), [&](int32_t part) {
        return part != edit_.part &&
               item.IsEnabledInPart(PartSelection(part), music_.GetEngravingRules(), barIndex);
    });
    if (!isShownElsewhere) return false;
    const auto disable = [&](Item& one) {
        Respacer(music_, edit_).ReleaseItemInPart(one);
        // The cast holds for the types that TakeOut sends here; another type may join them only if
        // it is a PartEnableable.
        static_cast<PartEnableable&>(one).SetEnabledInPart(false, one.GetBar()->Context(edit_));
    };
    if (auto* key = As<KeySignature>(item))
        for (KeySignature* copy : GetCopies(*key))
            disable(*copy);
    else
        disable(item);
    return true;
}

std::vector<KeySignature*> ItemPlacer::GetCopies(KeySignature& key) const {
    if (key.IsOneStaffOnly()) return {&key};
    std::vector<KeySignature*> copies;
    for (int i = Music::kSystemStaveNumber; i < music_.GetNumStaves(); ++i) {
        const Bar& bar = *music_.GetStave(i).GetBarAt(key.GetBar()->GetIndex());
        // Copies are known by the same bar and the same position alone, so they have to be moved
        // together. One that left the others would no longer be found. Keys for one staff are
        // skipped even when they stand at the same position.
        auto* const copy = static_cast<KeySignature*>(
            bar.FindItem(TypeCode::KeySignature, key.Position(), key.Position()));
        if (copy && !copy->IsOneStaffOnly()) copies.push_back(copy);
    }
    return copies;
}

void ItemPlacer::RemoveKeySignature(KeySignature& key) {
    // The list is complete before the first removal. It includes key itself, whose bar and
    // position the search needs.
    for (KeySignature* copy : GetCopies(key)) {
        Respacer(music_, edit_).ReleaseItem(*copy);
        copy->GetBar()->RemoveItem(*copy, edit_);
    }
}

void ItemPlacer::Move(Item& item, StaveBase& stave, int barIndex, int16_t position) {
    auto* key = As<KeySignature>(item);
    // For a key of all staves the stave asked for is ignored: every copy moves within its own
    // stave to the same bar and position.
    if (!key || key->IsOneStaffOnly()) return MoveAlone(item, stave, barIndex, position);
    for (KeySignature* copy : GetCopies(*key))
        MoveAlone(*copy, copy->GetBar()->GetStave(), barIndex, position);
}

void ItemPlacer::Drag(Item& item, StaveBase& stave, const BarPlace& place) {
    // Copied now, since Move changes both. The place is taken as given, without the step to the
    // bar before that Add makes for position 0.
    const BarPlace from{item.GetBar()->GetIndex(), item.Position()};
    const std::optional<NextSong> behindOld = FindNextSong(item, from);
    const std::optional<NextSong> behindNew = FindNextSong(item, place);
    Move(item, stave, place.bar, place.position);
    // Unless it is what that song is to begin with now.
    const bool beginsSong =
        behindOld && place.position == kBarEnd && behindOld->BeginsAt(place.bar + 1);
    if (behindOld && !beginsSong) behindOld->KeepSigns(music_, edit_);
    if (behindNew) behindNew->KeepSigns(music_, edit_);
}

void ItemPlacer::MoveAlone(Item& item, StaveBase& stave, int barIndex, int16_t position) {
    Bar& from = *item.GetBar();
    Bar* to = stave.GetBarAt(barIndex);
    if (!to || (&from == to && item.Position() == position)) return;
    // Starts at the earlier of the two bars, because notes between them change whether the sign
    // goes forwards or back. Both staves are collected before the item leaves.
    const int firstBar = std::min(from.GetIndex(), barIndex);
    const NoteFollowers here = FindFollowers(item, from.GetStave(), firstBar);
    const NoteFollowers there = FindFollowers(item, stave, firstBar);
    Respacer(music_, edit_).ReleaseItem(item);
    // The returned pointer owns the item while it is in no bar, which keeps the reference valid
    // until ReinsertItem takes it.
    std::shared_ptr<Item> moved = from.DetachItem(item, edit_);
    item.SetPosition(position, to->Context(edit_));
    to->ReinsertItem(std::move(moved), edit_);
    if (auto* clef = As<Clef>(item)) UpdatePartClefFlag(*clef, edit_);
    here.Follow(edit_);
    there.Follow(edit_);
    Respacer(music_, edit_).PlaceItem(item);

    // The selection knows the bar of every object.
    MusicSelectionList& selection = music_.GetSelectionList();
    const Selection* entry = selection.FindEntry(edit_, item);
    // Within the same bar the entry is still right. A range selection is left alone.
    if (!entry || selection.IsRange() || &from == to) return;
    // The mask is copied out before RemoveItem, as entry points into the selection that is about
    // to change.
    const BitMask192 mask = entry->GetMask();
    selection.RemoveItem(item, edit_);
    selection.AddItemWithMask(stave, *to, item, mask, edit_);
}

void ItemPlacer::SetLineDuration(Line& line, int32_t duration) {
    if (duration < 0 || duration == line.GetDuration()) return;
    const Bar& bar = *line.GetBar();
    // Takes the later of the old and new ends, so that a shortened line is also cleared from bars
    // it no longer reaches. If its end goes from bar 9 back to bar 5, everything up to bar 9 is
    // redrawn. This must be read before SetDuration.
    const int32_t end = line.GetStart() + std::max(duration, line.GetDuration());
    const int last = std::min(music_.PositionToBar(end).bar, music_.GetNumBars());
    for (int i = bar.GetIndex(); i <= last; ++i)
        edit_.Changes().AddRedrawStave(i);
    line.SetDuration(duration, bar.Context(edit_));
}
