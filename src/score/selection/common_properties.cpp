/*
 * Finds out for each property id whether the selected objects lack it, agree on it or differ.
 * Start takes in the selected bar and lists the ids as open. Each object then goes through
 * TakeObject, which merges its values, and after it DropSettledIds strikes the ids that no further
 * object can change. CommonPropertiesSearch runs the same steps in slices of time and keeps its
 * place in the selection between calls.
 */
#include "score/selection/common_properties.h"

#include "score/bars/bar.h"
#include "score/bars/bar_properties.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/notes/note_properties.h"
#include "score/notes/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <chrono>
#include <optional>

CommonProperties::CommonProperties(const MusicSelectionList& selection, const PartSelection& part) {
    Start(selection, part);
    const EditContext view(part, nullptr);
    MusicSelectionListIterator walk(part, selection);
    while (const Selection* entry = walk.Next()) {
        TakeObject(*entry, view);
        DropSettledIds();
    }
}

void CommonProperties::Start(const MusicSelectionList& selection, const PartSelection& part) {
    TakeBar(selection, part);
    for (uint8_t id = 0; id < UserProperty::Count; ++id)
        (NoteProperties::IsOfNote(id) ? openNoteIds_ : openIds_).push_back(id);
}

// Runs between objects, since TakeObject and TakeNoteRest loop over these two lists while Merge
// settles ids. Erasing there would break their iterators, so Merge just raises the flag.
void CommonProperties::DropSettledIds() {
    if (!hasNewlySettled_) return;
    hasNewlySettled_ = false;
    const auto isSettled = [&](uint8_t id) { return properties_[id].isSettled; };
    std::erase_if(openIds_, isSettled);
    std::erase_if(openNoteIds_, isSettled);
}

void CommonProperties::TakeBar(const MusicSelectionList& selection, const PartSelection& part) {
    const BarSpacing* const bar = selection.GetSelectedBar();
    if (!bar) return;
    for (int id = UserProperty::BarIndent; UserProperty::IsOfBar(id); ++id)
        Merge(id, GetPropertyInForce(*bar, id, part, selection.GetMusic().GetEngravingRules()));
}

void CommonProperties::TakeObject(const Selection& entry, const EditContext& view) {
    const Editable& object = *entry.GetObject();
    // A note or rest goes its own way because one entry can stand for several notes, each with
    // values to merge.
    if (object.TypeId() == TypeCode::NoteRest) return TakeNoteRest(entry, view);
    const auto* spacing = As<BarSpacing>(object);
    const bool isBar = spacing && entry.GetBar();
    const ItemTypeSet ids = object.GetUserPropertyIds();
    for (const std::vector<uint8_t>* open : {&openIds_, &openNoteIds_})
        for (uint8_t id : *open)
            if (ids.Contains(id))
                Merge(id, isBar ? GetPropertyInForce(
                                      *spacing, id, view,
                                      entry.GetBar()->GetStave().GetMusic().GetEngravingRules())
                                : object.GetUserProperty(id, view));
}

void CommonProperties::TakeNoteRest(const Selection& entry, const EditContext& view) {
    auto& noteRest = static_cast<NoteRest&>(*entry.GetItem());
    const Bar& bar = *entry.GetBar();
    const BarEditContext context(view, bar.GetIndex(), entry.GetStave());
    std::optional<StaveState> found;
    // The state is looked up while the accidental is still open. The system stave is left out
    // because the cast to Stave would not hold for it; the state then stays null.
    if (!properties_[UserProperty::Accidental].isSettled && !entry.GetStave()->IsSystemStave())
        found = static_cast<const Stave*>(entry.GetStave())
                    ->GetPartStateBefore(view, bar.GetIndex(), noteRest);
    const StaveState* const state = found ? &*found : nullptr;

    const ItemTypeSet ids = NoteProperties::GetIds(noteRest);
    const NoteProperties ofChord(noteRest, 0, state, context);
    const bool isOnlyTies = NoteProperties::IsOnlyTies(entry.GetMask());
    // The qualified call gets the list of the base class, past any override in NoteRest. Being
    // static, it is filled at the first note or rest and kept.
    static const ItemTypeSet ofEveryItem = noteRest.Item::GetUserPropertyIds();
    for (uint8_t id : openIds_) {
        if (isOnlyTies && id == UserProperty::Flip) continue; // it is theirs
        if (ids.Contains(id))
            Merge(id, ofChord.Get(id));
        else if (ofEveryItem.Contains(id))
            Merge(id, noteRest.Item::GetUserProperty(id, view));
    }

    // The mask decides which notes are asked. With ties alone selected, Flip is merged here for
    // each note and was skipped above, so the chord's own value does not mix with theirs.
    for (const int part : NoteProperties::GetNoteParts(noteRest, entry.GetMask())) {
        const NoteProperties ofNote(noteRest, part, state, context);
        if (isOnlyTies) Merge(UserProperty::Flip, ofNote.Get(UserProperty::Flip));
        for (uint8_t id : openNoteIds_)
            Merge(id, ofNote.Get(id));
    }
}

// The first value makes a property Common; an unequal one makes it Mixed and settles it. Switches
// keep the bits that all share: 6 and then 3 leave 2, still open; a further 4 leaves 0, which
// settles it, though the state stays Common.
void CommonProperties::Merge(int id, const ItemCreateSpec& value) {
    // An empty value says nothing about the property: it neither counts as a difference nor ends
    // Missing.
    if (value.IsEmpty()) return;
    Property& property = properties_[id];
    if (property.state == State::Missing) {
        property = {State::Common, false, value};
        return;
    }
    // Settled ids can still arrive here, because the lists are cleared after the whole object: a
    // chord may settle an id at its second note and bring a third.
    if (property.isSettled || property.value.Equals(value)) return;
    if (value.GetKind() == ItemCreateSpec::Kind::Switches) {
        const int shared = property.value.AsInt() & value.AsInt();
        property.value = ItemCreateSpec::FromSwitches(id, shared);
        property.isSettled = shared == 0;
    } else {
        property = {State::Mixed, true, ItemCreateSpec()};
    }
    hasNewlySettled_ |= property.isSettled;
}

CommonPropertiesSearch::CommonPropertiesSearch(const MusicSelectionList& selection,
                                               const PartSelection& part)
    : part_(part), walk_(part, selection) {
    properties_.Start(selection, part);
}

bool CommonPropertiesSearch::Continue(int milliseconds) {
    using Clock = std::chrono::steady_clock;
    constexpr int betweenLooks = 64; // at the clock
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(milliseconds);
    const EditContext view(part_, nullptr);
    // The clock is read at every 64th count, so a call takes 63 entries before its first look.
    // Even with 0 milliseconds it gets on, and repeated calls reach the end.
    for (int count = 1; count % betweenLooks != 0 || Clock::now() < end; ++count) {
        const Selection* const entry = walk_.Next();
        if (!entry) return true;
        properties_.TakeObject(*entry, view);
        properties_.DropSettledIds();
    }
    return false;
}
