#pragma once

#include "score/editable.h"
#include "score/selection/selection.h"
#include "score/selection/selection_range.h"

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

class Bar;
class BarSpacing;
class CommonProperties;
class EditContext;
class Item;
class Music;
class StaveBase;

// What is selected in a score: a passage (every object on some staves between two positions), or
// single objects. Changes of it can be undone with the edits around them, but do not make the score
// unsaved.
//
//     MusicSelectionListIterator walk(part, music.GetSelectionList());
//     while (Selection* entry = walk.Next()) ...
class MusicSelectionList : public Editable {
public:
    explicit MusicSelectionList(Music& music);
    ~MusicSelectionList() override;
    int TypeId() const override { return TypeCode::MusicSelectionList; }

    Music& GetMusic() const { return music_; }
    bool IsRange() const { return isRange_; }
    // Means something while IsRange.
    const SelectionRange& GetRange() const { return range_; }
    // The one bar that is selected from end to end, or whose double or final barline is: it has
    // properties of its own. Else null.
    BarSpacing* GetSelectedBar() const;
    static constexpr int kEntriesOfPassage = 32767;
    int GetNumEntries() const {
        return isRange_ ? kEntriesOfPassage : static_cast<int>(entries_.size());
    }
    bool IsEmpty() const { return GetNumEntries() == 0; }

    // Only staves that the part shows count. Answers stay valid until the next call or change.
    const Selection* GetFirst(const PartSelection& part) const;
    bool IsSelected(const PartSelection& part, const Editable& item, const StaveBase* stave,
                    const Bar* bar) const;
    Selection* FindEntry(const PartSelection& part, const Editable& item) const;
    bool ContainsType(const PartSelection& part, int typeCode) const;
    // The passage that covers everything selected. False when nothing is.
    bool GetBoundingRange(const PartSelection& part, SelectionRange& range) const;
    // The last bar that the object reaches.
    int GetEntryEndBar(const Selection& entry) const;
    // Worked out when asked for, and again after a change. For the part that asked last.
    const CommonProperties& GetCommonProperties(const PartSelection& part) const;
    String Describe() const; // for logs

    // Selects a passage, whatever was selected before.
    void SelectRange(const SelectionRange& range, const EditContext& edit);
    // Changes the passage; a multiple selection only keeps the range for later.
    void SetRange(const SelectionRange& range, const EditContext& edit);
    // The new mode starts with nothing selected.
    void SetRangeMode(bool isRange, const EditContext& edit);
    // Leaves an empty multiple selection.
    void Clear(const EditContext& edit);

    // Single objects. Null for those in bar 0, which cannot be selected, and for a passage, which
    // stays as it is.
    Selection* AddItem(StaveBase& stave, Bar& bar, Editable& item, int bit,
                       const EditContext& edit);
    Selection* AddItemWithMask(StaveBase& stave, Bar& bar, Editable& item, const BitMask192& mask,
                               const EditContext& edit);
    // Alone, whatever was selected before.
    Selection* SelectItem(StaveBase& stave, Bar& bar, Editable& item, int bit,
                          const EditContext& edit);
    Selection* SelectItemWithMask(StaveBase& stave, Bar& bar, Editable& item,
                                  const BitMask192& mask, const EditContext& edit);
    void RemoveItem(const Editable& item, const EditContext& edit);
    // An entry without any selected part goes.
    void ToggleEntryBit(Selection& entry, int bit, const EditContext& edit);

    // Undo and deleting take away objects, bars and staves that are still selected. The score says
    // after every edit that it happened: they must go before the undo records that keep them.
    void DropMissing();

    // Tells the score's observers; while notices are off, once when they are on again.
    void Changed();
    void EnableNotification(bool on);

private:
    friend class MusicSelectionListIterator;
    friend class SelectionEntryAction;
    friend class SelectionClearedAction;
    friend class SelectionRangeAction;
    using EntryList = std::vector<std::shared_ptr<Selection>>;

    Selection* InsertEntry(std::shared_ptr<Selection> entry, int index, const EditContext& edit);
    void RemoveEntry(const Selection& entry, const EditContext& edit);
    void RestoreEntries(EntryList entries, const EditContext& edit);
    void RestoreRange(const SelectionRange& range, bool isRange, const EditContext& edit);
    void MarkBars(const EditContext& edit) const;
    void MarkEntryBars(const Selection& entry, const EditContext& edit) const;
    bool IsShown(const Selection& entry, const PartSelection& part) const;
    bool IsMissing(const Selection& entry) const;

    Music& music_;
    SelectionRange range_;
    bool isRange_ = false;
    bool notifies_ = true;
    bool hasPendingNotice_ = false;
    EntryList entries_;
    std::unordered_map<const Editable*, Selection*> byItem_; // painting asks for every item
    mutable Selection scratch_;
    mutable std::unique_ptr<CommonProperties> common_;
    mutable int32_t partOfCommon_ = kFullScore;
};

// Walks what is selected: a passage stave by stave in the order of the bars, single objects in the
// order in which they were selected. The music and the selection may change during the walk; every
// object that was there is handed out once.
class MusicSelectionListIterator {
public:
    MusicSelectionListIterator(const PartSelection& part, const MusicSelectionList& selection);
    ~MusicSelectionListIterator();
    MusicSelectionListIterator(const MusicSelectionListIterator&) = delete;
    MusicSelectionListIterator& operator=(const MusicSelectionListIterator&) = delete;

    // Null at the end. The entry of a passage is valid until the next call.
    Selection* Next();
    void Reset();

private:
    Selection* NextOfPassage();
    bool EnterNextBar();

    const MusicSelectionList& selection_;
    PartSelection part_;
    MusicSelectionList::EntryList entries_;
    size_t entry_ = 0;
    SelectionRange range_;
    std::vector<int> staves_;
    size_t stave_ = 0;
    int bar_ = 0;
    std::vector<std::shared_ptr<Item>> items_; // of the current bar
    size_t item_ = 0;
    Selection scratch_;
};
