/*
 * Keeps what is selected in the music, either as a list of entries or as one range; isRange_ tells
 * which of them holds. byItem_ finds an entry by its object and has to change together with
 * entries_. Methods that change the selection mark the bars to redraw, add an action holding what
 * is needed to go back if the edit is recording, and end in Changed, which drops the common
 * properties and tells the music.
 */
#include "score/selection/music_selection_list.h"

#include "core/text/text.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/items/item.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/selection/common_properties.h"
#include "score/selection/selection_actions.h"
#include "score/staves/stave.h"

#include <algorithm>

namespace {

const BitMask192 kWholeObject = BitMask192::All();

// Selecting changes nothing that has to be laid out again: only bars to draw are noted.
void MarkRange(const SelectionRange& range, const EditContext& edit) {
    edit.Changes().AddRecoloured(range.GetStartBar());
    edit.Changes().AddRecoloured(range.GetEndBar());
}

} // namespace

MusicSelectionList::MusicSelectionList(Music& music)
    : music_(music), scratch_(nullptr, nullptr, nullptr, kWholeObject) {}

// Defined here because destroying common_ needs the complete type of CommonProperties, which this
// file includes.
MusicSelectionList::~MusicSelectionList() = default;

// An entry without a stave is shown in every part.
bool MusicSelectionList::IsShown(const Selection& entry, const PartSelection& part) const {
    return part.part == kFullScore || !entry.GetStave() ||
           music_.GetParts().IsStaveInPart(part.part, *entry.GetStave());
}

const Selection* MusicSelectionList::GetFirst(const PartSelection& part) const {
    MusicSelectionListIterator walk(part, *this);
    const Selection* first = walk.Next();
    if (!first || !isRange_) return first;
    // In a range the walk makes up its entries and ends with this method, so a copy is handed out.
    // It is overwritten by the next such call.
    scratch_ = *first;
    return &scratch_;
}

bool MusicSelectionList::IsSelected(const PartSelection& part, const Editable& item,
                                    const StaveBase* stave, const Bar* bar) const {
    if (!isRange_) return FindEntry(part, item) != nullptr;
    // In a range nothing is listed: the item's position and stave decide, so both stave and bar
    // are needed. The type test must come before the cast to Item.
    if (!stave || !bar || !IsItemType(item.TypeId())) return false;
    return range_.ContainsPosition(bar->GetIndex(), static_cast<const Item&>(item).Position()) &&
           range_.ContainsStave(music_.GetStaveNumber(*stave), music_, part);
}

// Null means either that the object is not selected or that its stave is not in this part.
Selection* MusicSelectionList::FindEntry(const PartSelection& part, const Editable& item) const {
    const auto entry = byItem_.find(&item);
    if (entry == byItem_.end() || !IsShown(*entry->second, part)) return nullptr;
    return entry->second;
}

bool MusicSelectionList::ContainsType(const PartSelection& part, int typeCode) const {
    MusicSelectionListIterator walk(part, *this);
    while (const Selection* entry = walk.Next())
        if (entry->GetObject()->TypeId() == typeCode) return true;
    return false;
}

// A bar counts as selected in two cases: the only entry is a special barline at a bar's end, or a
// range runs over exactly one bar from its start to its end. Which staves the range covers makes
// no difference.
BarSpacing* MusicSelectionList::GetSelectedBar() const {
    const Item* const single = !isRange_ && entries_.size() == 1 ? entries_[0]->GetItem() : nullptr;
    if (single && single->TypeId() == TypeCode::SpecialBarline && single->IsAtBarEnd())
        return &music_.GetScoreBar(entries_[0]->GetBarNumber());
    const bool isWholeBar = isRange_ && range_.GetStartBar() == range_.GetEndBar() &&
                            range_.GetStartSr() <= 0 && range_.GetEndSr() == kBarEnd;
    // The range may lie behind the last bar after bars were deleted; asking for that bar would go
    // beyond the music.
    if (!isWholeBar || range_.GetStartBar() > music_.GetNumBars()) return nullptr;
    return &music_.GetScoreBar(range_.GetStartBar());
}

// Entries without a bar are passed over. If no entry has one, the answer is false and the range is
// left as it was.
bool MusicSelectionList::GetBoundingRange(const PartSelection& part, SelectionRange& range) const {
    bool isFirst = true;
    MusicSelectionListIterator walk(part, *this);
    while (const Selection* entry = walk.Next()) {
        if (!entry->GetBar()) continue;
        if (isFirst)
            range.SetToItem(entry->GetItem(), *entry->GetBar());
        else
            range.UniteWithItem(entry->GetItem(), *entry->GetBar());
        isFirst = false;
    }
    return !isFirst;
}

// The last bar in which an entry may be drawn. A note in bar 5 gives 6; in bar 12 of 12 the 13 is
// cut back to 12.
int MusicSelectionList::GetEntryEndBar(const Selection& entry) const {
    int bar = entry.GetBarNumber();
    const Item* item = entry.GetItem();
    if (const auto* line = As<Line>(item)) {
        bar = music_.PositionToBar(line->GetEnd()).bar;
    } else if (item && item->TypeId() == TypeCode::NoteRest) {
        ++bar; // its ties may reach there
    }
    return std::min(bar, music_.GetNumBars());
}

const CommonProperties& MusicSelectionList::GetCommonProperties(const PartSelection& part) const {
    // One answer is kept, for one part. Asking for another part replaces it, and so does the first
    // call after a change, so a reference from an earlier call must not be held on to.
    if (!common_ || partOfCommon_ != part.part)
        common_ = std::make_unique<CommonProperties>(*this, part);
    partOfCommon_ = part.part;
    return *common_;
}

// Staves 1 and 2 in bars 3 to 5 end as "staves: 1,2 Bars 3-5".
String MusicSelectionList::Describe() const {
    const PartSelection score;
    if (isRange_) {
        const StaveSet staves = range_.FilteredStaves(music_, score);
        String text = u"Range selection, ";
        if (staves.Contains(Music::kSystemStaveNumber)) {
            text += u" system stave ";
        } else {
            text += u" staves: ";
            for (int stave : staves)
                text += (stave == staves.First() ? String() : u","_s) + String(stave);
        }
        return text + u" Bars " + String(range_.GetStartBar()) + u"-" + String(range_.GetEndBar());
    }
    String text = u"Multiple selection, entries: " + String(GetNumEntries()) + u" first item: ";
    if (const Selection* first = GetFirst(score))
        text += String(first->GetObject()->TypeName()) + u" bar " + String(first->GetBarNumber()) +
                u" stave " + String(first->GetStaveNumber(music_));
    return text;
}

// Has to run while the old selection is still there, since the bars are read from it.
void MusicSelectionList::MarkBars(const EditContext& edit) const {
    if (isRange_) return MarkRange(range_, edit);
    for (const auto& entry : entries_)
        MarkEntryBars(*entry, edit);
}

void MusicSelectionList::MarkEntryBars(const Selection& entry, const EditContext& edit) const {
    edit.Changes().AddRecoloured(entry.GetBarNumber());
    edit.Changes().AddRecoloured(GetEntryEndBar(entry));
}

// Every change of the range in force comes through here. The action takes the old range before it
// is overwritten, and both old and new bars are marked: the old lose their colour, the new gain
// it. The entries are not touched, so callers going into range mode clear them first.
void MusicSelectionList::RestoreRange(const SelectionRange& range, bool isRange,
                                      const EditContext& edit) {
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<SelectionRangeAction>(*this, range_, isRange_));
    if (isRange_) MarkRange(range_, edit);
    range_ = range;
    isRange_ = isRange;
    if (isRange_) MarkRange(range_, edit);
    Changed();
}

void MusicSelectionList::SetRange(const SelectionRange& range, const EditContext& edit) {
    if (isRange_)
        RestoreRange(range, true, edit);
    else
        range_ = range;
}

void MusicSelectionList::SetRangeMode(bool isRange, const EditContext& edit) {
    if (isRange == isRange_) return;
    Clear(edit);
    // Going back to entries needs no more than Clear, which has already switched the mode off.
    if (isRange) RestoreRange(SelectionRange(), true, edit);
}

void MusicSelectionList::SelectRange(const SelectionRange& range, const EditContext& edit) {
    // An old range needs no clearing: RestoreRange replaces it in one action.
    if (!isRange_) Clear(edit);
    RestoreRange(range, true, edit);
}

// Clearing a range also ends range mode. An empty list returns early, without an action or a
// notice.
void MusicSelectionList::Clear(const EditContext& edit) {
    if (isRange_) return RestoreRange(SelectionRange(), false, edit);
    if (entries_.empty()) return;
    // The bars are marked before the entries go. The entries then move into the action, which can
    // put the same objects back, and byItem_ must be emptied with them because it points into
    // them.
    MarkBars(edit);
    byItem_.clear();
    EntryList cleared = std::move(entries_);
    entries_.clear();
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<SelectionClearedAction>(*this, std::move(cleared)));
    Changed();
}

// Expects the empty list that Clear leaves: entries already there would be replaced without being
// marked or kept in the action. The index is built anew from the entries that come in.
void MusicSelectionList::RestoreEntries(EntryList entries, const EditContext& edit) {
    if (edit.IsRecording()) edit.AddAction(std::make_unique<SelectionClearedAction>(*this));
    entries_ = std::move(entries);
    byItem_.clear();
    for (const auto& entry : entries_)
        byItem_.emplace(entry->GetObject(), entry.get());
    MarkBars(edit);
    Changed();
}

Selection* MusicSelectionList::InsertEntry(std::shared_ptr<Selection> entry, int index,
                                           const EditContext& edit) {
    const bool isSelectable = entry->GetBar() && entry->GetBar()->GetIndex() != 0;
    // The emplace stands last because it changes the index: it must not run for an entry that is
    // refused. It fails for an object that is already selected, so an object has at most one
    // entry.
    if (isRange_ || !isSelectable || !byItem_.emplace(entry->GetObject(), entry.get()).second)
        return nullptr;
    // Kept because the shared pointer is moved into the list below.
    Selection* inserted = entry.get();
    // The list may have become shorter than the place asked for; the entry then goes to its end.
    index = std::min(index, GetNumEntries());
    if (edit.IsRecording())
        edit.AddAction(
            std::make_unique<SelectionEntryAction>(Action::Kind::Added, *this, entry, index));
    entries_.insert(entries_.begin() + index, std::move(entry));
    MarkEntryBars(*inserted, edit);
    Changed();
    return inserted;
}

void MusicSelectionList::RemoveEntry(const Selection& entry, const EditContext& edit) {
    // Compared by address, so a copy of an entry, such as the one GetFirst gives for a range, is
    // not found and nothing happens.
    const auto place = std::find_if(entries_.begin(), entries_.end(),
                                    [&](const auto& kept) { return kept.get() == &entry; });
    if (place == entries_.end()) return;
    // Holds the entry through the erasing: the reference passed in may point to the very object
    // the list owns.
    const std::shared_ptr<Selection> removed = *place;
    MarkEntryBars(*removed, edit);
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<SelectionEntryAction>(
            Action::Kind::Removed, *this, removed, static_cast<int>(place - entries_.begin())));
    byItem_.erase(removed->GetObject());
    entries_.erase(place);
    Changed();
}

// Adds one bit to the mask of an entry that exists, where AddItemWithMask replaces the mask. In
// range mode the call is passed on and gives null.
Selection* MusicSelectionList::AddItem(StaveBase& stave, Bar& bar, Editable& item, int bit,
                                       const EditContext& edit) {
    Selection* entry = isRange_ ? nullptr : FindEntry(edit, item);
    if (!entry) return AddItemWithMask(stave, bar, item, BitMask192(bit), edit);
    entry->SetBit(bit, edit);
    MarkEntryBars(*entry, edit);
    Changed();
    return entry;
}

Selection* MusicSelectionList::AddItemWithMask(StaveBase& stave, Bar& bar, Editable& item,
                                               const BitMask192& mask, const EditContext& edit) {
    if (isRange_) return nullptr;
    // An object that is selected but not shown in this part is not found here. InsertEntry then
    // refuses it as a duplicate, and the result is null.
    if (Selection* entry = FindEntry(edit, item)) {
        entry->SetMask(mask, edit);
        MarkEntryBars(*entry, edit);
        Changed();
        return entry;
    }
    return InsertEntry(std::make_shared<Selection>(&stave, &bar, &item, mask), GetNumEntries(),
                       edit);
}

Selection* MusicSelectionList::SelectItem(StaveBase& stave, Bar& bar, Editable& item, int bit,
                                          const EditContext& edit) {
    return SelectItemWithMask(stave, bar, item, BitMask192(bit), edit);
}

Selection* MusicSelectionList::SelectItemWithMask(StaveBase& stave, Bar& bar, Editable& item,
                                                  const BitMask192& mask, const EditContext& edit) {
    Clear(edit);
    return AddItemWithMask(stave, bar, item, mask, edit);
}

void MusicSelectionList::RemoveItem(const Editable& item, const EditContext& edit) {
    if (const Selection* entry = FindEntry(PartSelection(), item)) RemoveEntry(*entry, edit);
}

// An entry whose last bit goes out is removed altogether, so the list keeps no empty one from
// here. RemoveEntry gives the notice itself, hence the return. The caller must not use the entry
// afterwards without looking it up again.
void MusicSelectionList::ToggleEntryBit(Selection& entry, int bit, const EditContext& edit) {
    if (isRange_) return;
    MarkEntryBars(entry, edit);
    entry.ToggleBit(bit, edit);
    if (entry.IsEmpty()) return RemoveEntry(entry, edit);
    Changed();
}

bool MusicSelectionList::IsMissing(const Selection& entry) const {
    const StaveBase* stave = entry.GetStave();
    const Bar* bar = entry.GetBar();
    // The stave is compared by address and asked for its bar once it is known to be in the music.
    const bool hasStave = stave == &music_.GetStave(Music::kSystemStaveNumber) ||
                          std::any_of(music_.Staves().begin(), music_.Staves().end(),
                                      [&](const auto& kept) { return kept.get() == stave; });
    if (!hasStave || stave->GetBarAt(bar->GetIndex()) != bar) return true;
    const Item* item = entry.GetItem();
    // An object that is not an item stays as long as its stave and bar do.
    return item && !bar->Items().Contains(item);
}

void MusicSelectionList::DropMissing() {
    common_.reset(); // objects may have changed too
    const EditContext unrecorded;
    if (isRange_) {
        const int lastBar = music_.GetNumBars();
        // With 12 bars left, a range over bars 15 to 20 is cleared and one over 10 to 20 becomes
        // 10 to 12, up to the end of the bar.
        if (range_.GetStartBar() > lastBar) return Clear(unrecorded);
        if (range_.GetEndBar() <= lastBar) return;
        SelectionRange shorter = range_;
        shorter.SetEnd(lastBar, kBarEnd);
        return SetRange(shorter, unrecorded);
    }
    const size_t count = entries_.size();
    std::erase_if(entries_, [&](const auto& entry) {
        const bool isMissing = IsMissing(*entry);
        // The index entry goes first, while the selection entry still exists to give its key. The
        // object serves as a key and is not read.
        if (isMissing) byItem_.erase(entry->GetObject());
        return isMissing;
    });
    if (entries_.size() != count) Changed();
}

void MusicSelectionList::Changed() {
    // Dropped even while notices are held back, so that a question asked in between gets a fresh
    // answer.
    common_.reset();
    if (notifies_)
        music_.NotifySelectionChanged();
    else
        hasPendingNotice_ = true;
}

// Several changes made while notices are off give a single one when they are turned on again, and
// none if nothing changed.
void MusicSelectionList::EnableNotification(bool on) {
    const bool hadPendingNotice = on && !notifies_ && hasPendingNotice_;
    notifies_ = on;
    hasPendingNotice_ = false;
    // Comes last, when the flags are already set, so a selection change made in answer to the
    // notice is announced as usual.
    if (hadPendingNotice) music_.NotifySelectionChanged();
}
