/*
 * Adds, deletes and changes entries of house-style tables, and records for each edit an action
 * that can reverse it. Undoing goes through the same functions as editing, so it sets the same
 * change flags and records the opposite action in its turn. An entry that is taken out moves from
 * the table into its action, and moves back when that is undone.
 */
#include "score/housestyle/style_edits.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/undo/action.h"

#include <type_traits>

namespace {

template <typename Entry>
void NoteChange(const EditContext& edit) {
    edit.Changes().SetHouseStyleChanged(true);
    if constexpr (std::is_same_v<Entry, StaveType>) edit.Changes().SetStaveTypesChanged(true);
    if constexpr (std::is_same_v<Entry, TextStyle>) edit.Changes().SetTextStylesChanged(true);
}

// What a record keeps does not use the symbols that it is drawn with.
template <typename Entry>
void CountUses(Entry& entry, bool on) {
    if constexpr (std::is_same_v<Entry, LineStyle>) entry.CountStyleUses(on);
}

// Declared ahead because undoing an addition removes the entry, and the removal has an action of
// its own.
template <typename Entry>
void TakeOut(StyleTable<Entry>& table, const StyleId& id, const EditContext& edit);

template <typename Entry>
class StyleAddedAction : public Action {
public:
    // Keeps the identifier and not a pointer, as the entry is looked up again on undo. The table
    // is held by reference and must outlive the action.
    StyleAddedAction(StyleTable<Entry>& table, const StyleId& id)
        : Action(Kind::Added), table_(table), id_(id) {}
    void Undo(const EditContext& edit) override { TakeOut(table_, id_, edit); }

private:
    StyleTable<Entry>& table_;
    StyleId id_;
};

// Keeps the entry, so that objects which come back with the same undo find their style.
template <typename Entry>
class StyleRemovedAction : public Action {
public:
    StyleRemovedAction(StyleTable<Entry>& table, std::unique_ptr<Entry> entry)
        : Action(Kind::Removed), table_(table), entry_(std::move(entry)) {
        CountUses(*entry_, false);
    }
    void Undo(const EditContext& edit) override {
        // The uses are counted again before the move, which leaves the action without its entry.
        CountUses(*entry_, true);
        AddStyle(table_, std::move(entry_), NewStyleId::Keep, edit);
    }

private:
    StyleTable<Entry>& table_;
    std::unique_ptr<Entry> entry_;
};

template <typename Entry>
class StyleChangedAction : public Action {
public:
    StyleChangedAction(StyleTable<Entry>& table, const Entry& entry)
        : Action(Kind::Changed), table_(table), old_(entry) {
        CountUses(old_, false);
    }
    void Undo(const EditContext& edit) override {
        // Does nothing when the entry is no longer in the table. ChangeStyle records the present
        // values before it puts the old ones back.
        if (Entry* const entry = table_.Find(old_.GetId())) ChangeStyle(table_, *entry, old_, edit);
    }

private:
    StyleTable<Entry>& table_;
    Entry old_;
};

// The entry must be in the table, because the action that takes it over dereferences it at once.
template <typename Entry>
void TakeOut(StyleTable<Entry>& table, const StyleId& id, const EditContext& edit) {
    NoteChange<Entry>(edit);
    std::unique_ptr<Entry> removed = table.Remove(id);
    edit.AddAction(std::make_unique<StyleRemovedAction<Entry>>(table, std::move(removed)));
}

} // namespace

template <typename Entry>
Entry* AddStyle(StyleTable<Entry>& table, std::unique_ptr<Entry> entry, NewStyleId newId,
                const EditContext& edit) {
    // A copy of one of the program's styles would still be compulsory, and DeleteStyle would then
    // refuse to remove it.
    if (newId == NewStyleId::Derive) {
        entry->MakeDerivedUserId(table.GetNextUserNumber());
        entry->SetCompulsory(false);
    }
    Entry* const added = table.Add(std::move(entry));
    // An entry that was refused leaves neither a change flag nor an action behind.
    if (!added) return nullptr;
    NoteChange<Entry>(edit);
    edit.AddAction(std::make_unique<StyleAddedAction<Entry>>(table, added->GetId()));
    return added;
}

// After a success the undo action owns the entry, which is then no longer part of the table.
template <typename Entry>
bool DeleteStyle(StyleTable<Entry>& table, Entry& entry, const EditContext& edit) {
    if (entry.IsInUse() || entry.IsCompulsory()) return false;
    TakeOut(table, entry.GetId(), edit);
    return true;
}

template <typename Entry>
void ChangeStyle(StyleTable<Entry>& table, Entry& entry, const Entry& values,
                 const EditContext& edit) {
    NoteChange<Entry>(edit);
    edit.Changes().RedrawAllStaves();
    constexpr bool takesRoom = std::is_same_v<Entry, TextStyle> ||
                               std::is_same_v<Entry, ClefStyle> || std::is_same_v<Entry, StaveType>;
    // Pens and lines are only redrawn; the other kinds can shift what stands around them.
    if (takesRoom) edit.Changes().SetSpacingChanged(true);
    // Must come before the assignment, since the action copies the values that are about to be
    // lost.
    edit.AddAction(std::make_unique<StyleChangedAction<Entry>>(table, entry));
    // The assignment brings the identifier of the other entry along, so the entry's own is set
    // aside and put back. Undo needs it to find the entry.
    const StyleId id = entry.GetId();
    entry = values;
    entry.SetId(id);
    TextStyle::Invalidate();
}

// The templates are defined here and not in the header, so another kind of entry needs a line
// below before other sources can link to these functions.
#define EDITS_OF(Entry)                                                                            \
    template Entry* AddStyle(StyleTable<Entry>&, std::unique_ptr<Entry>, NewStyleId,               \
                             const EditContext&);                                                  \
    template bool DeleteStyle(StyleTable<Entry>&, Entry&, const EditContext&);                     \
    template void ChangeStyle(StyleTable<Entry>&, Entry&, const Entry&, const EditContext&);
EDITS_OF(TextStyle)
EDITS_OF(PenStyle)
EDITS_OF(LineStyle)
EDITS_OF(ClefStyle)
EDITS_OF(StaveType)
