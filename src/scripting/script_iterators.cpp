/*
 * Supplies the iterators behind a script's for-each loops. The Iterate functions pick a walk by
 * the type asked for and hand it rows of bars, one row for each stave. Rows are gathered when the
 * loop starts, the items of a bar only when the walk enters it. Since the loop body can change the
 * music between two calls of Next, bars and items are held weakly and checked again before they
 * are handed out.
 */
#include "scripting/script_iterators.h"

#include "document/score.h"
#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "scripting/editable_script_object.h"
#include "scripting/script_score.h"

#include <algorithm>

namespace {

// Makes the objects for its staves up front, so a stave added during the loop isn't visited.
class StaveWalk : public skExecutableIterator {
public:
    explicit StaveWalk(const ScriptPlace& place) {
        for (Stave* stave : place.music.GetParts().GetPartStaves(place.part.part))
            staves_.push_back(place.Object(*stave));
    }

    bool Next(skRValue& value) override {
        if (next_ == staves_.size()) return false;
        value = staves_[next_++];
        return true;
    }

private:
    std::vector<skRValue> staves_;
    size_t next_ = 0;
};

// Walks staves side by side, bar by bar.
class BarWalk : public skExecutableIterator {
public:
    using Row = std::vector<std::weak_ptr<Bar>>; // of one stave

    BarWalk(const ScriptPlace& place, std::vector<Row> rows)
        : owner_(place.owner), rows_(std::move(rows)) {}

    bool Next(skRValue& value) override {
        while (column_ < Columns()) {
            const std::shared_ptr<Bar> bar = rows_[row_][column_].lock();
            // Moves on before the bar is checked, so that a missing bar can simply be skipped. Two
            // staves give bar 1 of the first, bar 1 of the second, then bar 2 of the first.
            if (++row_ == rows_.size()) {
                row_ = 0;
                ++column_;
            }
            if (!IsThere(bar.get())) continue;
            value = skRValue(std::make_unique<EditableScriptObject>(owner_, *bar));
            return true;
        }
        return false;
    }

protected:
    // The first row speaks for all, so the rows have to be equally long.
    size_t Columns() const { return rows_.empty() ? 0 : rows_.front().size(); }
    // A bar that is still alive may have left the music, so its stave must hold this very bar at
    // its index. The score is asked for before the stave is touched.
    bool IsThere(const Bar* bar) const {
        return bar && owner_->GetScore() && bar->GetStave().GetBarAt(bar->GetIndex()) == bar;
    }

    // A copy, because the place only refers to its owner and the walk can outlast the place.
    const std::shared_ptr<ScriptScore> owner_;
    const std::vector<Row> rows_;
    size_t column_ = 0;

private:
    size_t row_ = 0;
};

// Shares the columns of BarWalk but not its steps: it takes a whole column at once, merges the
// matching items of its bars and hands them out one by one.
class ItemWalk : public BarWalk {
public:
    ItemWalk(const ScriptPlace& place, std::vector<Row> rows, int type)
        : BarWalk(place, std::move(rows)), type_(type) {}

    bool Next(skRValue& value) override {
        // At the first call items_ is empty, so the walk enters the first bar. A bar without
        // matching items leads straight on to the next one.
        do {
            while (next_ < items_.size()) {
                const std::shared_ptr<Item> item = items_[next_++].item.lock();
                if (!item || !item->GetBar()) continue; // the script removed it
                value = skRValue(std::make_unique<EditableScriptObject>(owner_, item));
                return true;
            }
        } while (EnterNextBar());
        return false;
    }

private:
    // The position is noted beside the weak pointer, so sorting doesn't have to lock the items.
    struct Found {
        int16_t position;
        std::weak_ptr<Item> item;
    };

    bool EnterNextBar() {
        if (column_ == Columns()) return false;
        items_.clear();
        next_ = 0;
        for (const Row& row : rows_) {
            const std::shared_ptr<Bar> bar = row[column_].lock();
            if (!IsThere(bar.get())) continue;
            // Fixes what will be visited in this bar: items that the script adds to it from now on
            // are left out, those added to later bars are still met.
            for (const std::shared_ptr<Item>& item : bar->Items().Copy())
                if (type_ == Bar::kAnyType || item->TypeId() == type_)
                    items_.push_back({item->Position(), item});
        }
        // Positions 0 and 256 in one stave and 0 and 128 in the next come out as 0, 0, 128, 256.
        // The sort is stable, so at equal positions the upper row goes first. A single row keeps
        // the order of its bar.
        if (rows_.size() > 1)
            std::stable_sort(items_.begin(), items_.end(), [](const Found& a, const Found& b) {
                return a.position < b.position;
            });
        ++column_;
        return true;
    }

    const int type_;
    std::vector<Found> items_; // of the current bar
    size_t next_ = 0;
};

// Needs a place whose item is a NoteRest standing in place.bar. The number of notes is read anew
// at each step, and the loop ends if the chord is gone.
class NoteWalk : public skExecutableIterator {
public:
    explicit NoteWalk(const ScriptPlace& place)
        : owner_(place.owner), chord_(place.bar->Items().Share(place.item)) {}

    bool Next(skRValue& value) override {
        const std::shared_ptr<Item> chord = chord_.lock();
        if (!chord || next_ >= static_cast<const NoteRest&>(*chord).NoteCount()) return false;
        value = skRValue(std::make_unique<EditableScriptObject>(owner_, chord, next_++));
        return true;
    }

private:
    const std::shared_ptr<ScriptScore> owner_;
    const std::weak_ptr<Item> chord_;
    int next_ = 0;
};

class SelectionWalk : public skExecutableIterator {
public:
    SelectionWalk(const ScriptPlace& place, int type)
        : owner_(place.owner), type_(type), walk_(place.part, place.music.GetSelectionList()) {}

    bool Next(skRValue& value) override {
        // The list belongs to the music of the score, so walk_ is no longer touched once the owner
        // has no score.
        while (owner_->GetScore()) {
            const Selection* const entry = walk_.Next();
            if (!entry) return false;
            if (Take(*entry, value)) return true;
        }
        return false;
    }

private:
    bool Take(const Selection& entry, skRValue& value) {
        if (type_ == TypeCode::Stave) {
            // Entries of staves A, A, B give A and B. Only the stave before is remembered, so this
            // counts on the entries of a stave following one another.
            if (!entry.GetStave() || entry.GetStave() == stave_) return false;
            stave_ = entry.GetStave();
            value = skRValue(std::make_unique<EditableScriptObject>(owner_, *entry.GetStave()));
            return true;
        }
        if (type_ == TypeCode::Bar) {
            if (!entry.GetBar() || entry.GetBar() == bar_) return false;
            bar_ = entry.GetBar();
            value = skRValue(std::make_unique<EditableScriptObject>(owner_, *entry.GetBar()));
            return true;
        }
        const Item* const item = entry.GetItem();
        // The object needs a shared pointer, which comes from the bar's list, so an item outside a
        // bar is passed over.
        if (!item || !item->GetBar()) return false;
        if (type_ != Bar::kAnyType && item->TypeId() != type_) return false;
        value = skRValue(
            std::make_unique<EditableScriptObject>(owner_, item->GetBar()->Items().Share(item)));
        return true;
    }

    const std::shared_ptr<ScriptScore> owner_;
    const int type_;
    MusicSelectionListIterator walk_;
    const StaveBase* stave_ = nullptr; // of the object before
    const Bar* bar_ = nullptr;
};

// Leaves out the bar at index 0. The list must not be empty, or begin() + 1 would pass its end.
BarWalk::Row RowOf(const StaveBase& stave) {
    return {stave.Bars().begin() + 1, stave.Bars().end()};
}

std::unique_ptr<skExecutableIterator> Walk(const ScriptPlace& place, std::vector<BarWalk::Row> rows,
                                           int type) {
    if (type == TypeCode::Bar) return std::make_unique<BarWalk>(place, std::move(rows));
    return std::make_unique<ItemWalk>(place, std::move(rows), type);
}

} // namespace

std::unique_ptr<skExecutableIterator> IterateScore(const ScriptPlace& place, int type) {
    if (type == TypeCode::Stave) return std::make_unique<StaveWalk>(place);
    std::vector<BarWalk::Row> rows;
    for (const Stave* stave : place.music.GetParts().GetPartStaves(place.part.part))
        rows.push_back(RowOf(*stave));
    return Walk(place, std::move(rows), type);
}

std::unique_ptr<skExecutableIterator> IterateStave(const ScriptPlace& place, int type) {
    return Walk(place, {RowOf(*place.stave)}, type);
}

std::unique_ptr<skExecutableIterator> IterateBar(const ScriptPlace& place, int type) {
    // The place has only a plain pointer, so the shared one that the row needs is fetched from the
    // stave by index.
    const std::shared_ptr<Bar>& bar =
        place.stave->Bars()[static_cast<size_t>(place.bar->GetIndex())];
    return std::make_unique<ItemWalk>(place, std::vector<BarWalk::Row>{{bar}}, type);
}

std::unique_ptr<skExecutableIterator> IterateNotes(const ScriptPlace& place) {
    return std::make_unique<NoteWalk>(place);
}

std::unique_ptr<skExecutableIterator> IterateSelection(const ScriptPlace& place, int type) {
    return std::make_unique<SelectionWalk>(place, type);
}
