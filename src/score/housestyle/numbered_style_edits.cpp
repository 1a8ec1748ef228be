/*
 * Adds and changes entries in the score's lists of symbols and note styles so that each edit can
 * be undone and redone. Entries are added and taken away only at the end, because others are found
 * by their position, which must not shift. Every edit records an action that reverses it, and
 * undoing goes through the same steps and so records the opposite action. Numbered hides how the
 * two lists differ from the templates that do this work.
 */
#include "score/housestyle/numbered_style_edits.h"

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/housestyle/clef_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/swing_pattern.h"
#include "score/housestyle/symbol_category.h"
#include "score/housestyle/text_style.h"
#include "score/undo/action.h"

namespace {

// What the two lists have in common.
template <typename Entry>
struct Numbered;

// Another kind of entry needs such a specialisation, a CountSymbolUses method, a copy constructor
// for EntryChangedAction, and its own instantiations at the end.
template <>
struct Numbered<Symbol> {
    static int Count(HouseStyle& house) { return house.Symbols().Count(); }
    static Symbol& At(HouseStyle& house, int position) { return house.Symbols().At(position); }
    static void Append(HouseStyle& house, std::unique_ptr<Symbol> symbol) {
        house.Symbols().Add(std::move(symbol));
    }
    static std::unique_ptr<Symbol> TakeLast(HouseStyle& house) {
        return house.Symbols().Remove(Count(house) - 1);
    }
};

template <>
struct Numbered<NoteStyle> {
    static int Count(HouseStyle& house) { return static_cast<int>(house.NoteStyles().size()); }
    static NoteStyle& At(HouseStyle& house, int position) { return house.GetNoteStyle(position); }
    static void Append(HouseStyle& house, std::unique_ptr<NoteStyle> style) {
        house.NoteStyles().push_back(std::move(style));
    }
    static std::unique_ptr<NoteStyle> TakeLast(HouseStyle& house) {
        std::unique_ptr<NoteStyle> last = std::move(house.NoteStyles().back());
        house.NoteStyles().pop_back();
        return last;
    }
};

// Has to follow the change to the list, since the symbols are bound anew from what it then
// contains.
void NoteChange(HouseStyle& house, const EditContext& edit) {
    edit.Changes().SetHouseStyleChanged(true);
    edit.Changes().RedrawAllStaves();
    house.Symbols().BindSymbols();
    TextStyle::Invalidate(); // symbols that contain a changed one are measured again
}

template <typename Entry>
class LastRemovedAction : public Action {
public:
    // From here on the action owns the entry, which must not count as a user of symbols while it
    // is out of the list.
    LastRemovedAction(HouseStyle& house, std::unique_ptr<Entry> entry)
        : Action(Kind::Removed), house_(house), entry_(std::move(entry)) {
        entry_->CountSymbolUses(false);
    }
    void Undo(const EditContext& edit) override {
        entry_->CountSymbolUses(true);
        // Gives the entry away, so this action can be undone only once. AddNumberedStyle records
        // the LastAddedAction that takes it out again.
        AddNumberedStyle(house_, std::move(entry_), edit);
    }

private:
    HouseStyle& house_;
    std::unique_ptr<Entry> entry_;
};

template <typename Entry>
class LastAddedAction : public Action {
public:
    // Needs no position, because actions are undone in reverse order: if the entry was added at
    // position 12, it is the last one again when its turn comes.
    explicit LastAddedAction(HouseStyle& house) : Action(Kind::Added), house_(house) {}
    void Undo(const EditContext& edit) override {
        std::unique_ptr<Entry> last = Numbered<Entry>::TakeLast(house_);
        NoteChange(house_, edit);
        edit.AddAction(std::make_unique<LastRemovedAction<Entry>>(house_, std::move(last)));
    }

private:
    HouseStyle& house_;
};

template <typename Entry>
class EntryChangedAction : public Action {
public:
    // Copies the entry as it is now, so the action must be made before the new values are
    // assigned. The copy's symbol uses are switched off, as it only waits for an undo.
    EntryChangedAction(HouseStyle& house, int position)
        : Action(Kind::Changed), house_(house), position_(position),
          old_(Numbered<Entry>::At(house, position)) {
        old_.CountSymbolUses(false);
    }
    void Undo(const EditContext& edit) override {
        // The values passed are this action's own copy, so the action has to live until the call
        // returns. The call first records the present entry, which becomes the redo.
        ChangeNumberedStyle(house_, position_, old_, edit);
    }

private:
    HouseStyle& house_;
    int position_;
    Entry old_;
};

} // namespace

template <typename Entry>
Entry& AddNumberedStyle(HouseStyle& house, std::unique_ptr<Entry> entry, const EditContext& edit) {
    // Taken before the move, which leaves the pointer empty.
    Entry& added = *entry;
    Numbered<Entry>::Append(house, std::move(entry));
    NoteChange(house, edit);
    edit.AddAction(std::make_unique<LastAddedAction<Entry>>(house));
    return added;
}

template <typename Entry>
void ChangeNumberedStyle(HouseStyle& house, int position, const Entry& values,
                         const EditContext& edit) {
    edit.AddAction(std::make_unique<EntryChangedAction<Entry>>(house, position));
    // Assigns into the existing entry instead of replacing it, so pointers to it stay valid, and a
    // note style keeps its count of uses.
    Numbered<Entry>::At(house, position) = values;
    NoteChange(house, edit);
    // The entry may already be in use with other measurements; adding one at the end does not ask
    // for this.
    edit.Changes().SetSpacingChanged(true);
}

// The templates are defined in a source file, so other sources can link only to the kinds named
// here.
template Symbol& AddNumberedStyle(HouseStyle&, std::unique_ptr<Symbol>, const EditContext&);
template NoteStyle& AddNumberedStyle(HouseStyle&, std::unique_ptr<NoteStyle>, const EditContext&);
template void ChangeNumberedStyle(HouseStyle&, int, const Symbol&, const EditContext&);
template void ChangeNumberedStyle(HouseStyle&, int, const NoteStyle&, const EditContext&);
