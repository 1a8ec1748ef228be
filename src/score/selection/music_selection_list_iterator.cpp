/*
 * Hands out what is selected one entry at a time: first the copied single entries that the part
 * shows, then the objects of the passage. Reset copies the entries, the range and the stave
 * numbers, and EnterNextBar copies the items of a bar. These copies share ownership, so edits
 * during the walk cannot free an object that is still to come.
 */
#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave_base.h"

MusicSelectionListIterator::MusicSelectionListIterator(const PartSelection& part,
                                                       const MusicSelectionList& selection)
    : selection_(selection), part_(part), scratch_(nullptr, nullptr, nullptr, BitMask192::All()) {
    Reset();
}

MusicSelectionListIterator::~MusicSelectionListIterator() = default;

void MusicSelectionListIterator::Reset() {
    entries_ = selection_.entries_;
    entry_ = 0;
    range_ = selection_.GetRange();
    staves_.clear();
    if (selection_.IsRange())
        for (int stave : range_.FilteredStaves(selection_.GetMusic(), part_))
            staves_.push_back(stave);
    stave_ = 0;
    // One bar early, since EnterNextBar counts up before it looks: a passage from bar 3 starts at
    // 2.
    bar_ = range_.GetStartBar() - 1;
    items_.clear();
    item_ = 0;
}

Selection* MusicSelectionListIterator::Next() {
    while (entry_ < entries_.size()) {
        Selection& entry = *entries_[entry_++];
        if (selection_.IsShown(entry, part_)) return &entry;
    }
    return NextOfPassage();
}

Selection* MusicSelectionListIterator::NextOfPassage() {
    for (;;) {
        while (item_ < items_.size()) {
            Item& item = *items_[item_++];
            if (!range_.ContainsPosition(bar_, item.Position())) continue;
            StaveBase& stave = selection_.GetMusic().GetStave(staves_[stave_]);
            scratch_.Rebind(&stave, stave.GetBarAt(bar_), &item, BitMask192::All());
            return &scratch_;
        }
        if (!EnterNextBar()) return nullptr;
    }
}

bool MusicSelectionListIterator::EnterNextBar() {
    if (++bar_ > range_.GetEndBar()) {
        ++stave_;
        bar_ = range_.GetStartBar();
    }
    // Without a passage staves_ is empty, so the walk ends here at once.
    if (stave_ >= staves_.size()) return false;
    const Bar* bar = selection_.GetMusic().GetStave(staves_[stave_]).GetBarAt(bar_);
    // A bar that is gone counts as an empty one.
    items_ = bar ? bar->Items().Copy() : std::vector<std::shared_ptr<Item>>();
    item_ = 0;
    return true;
}
