#include "score/selection/common_properties.h"

#include "score/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/music.h"
#include "score/note_properties.h"
#include "score/note_rest.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"

#include <algorithm>

namespace {

constexpr int kFirstBarProperty = 78;

} // namespace

CommonProperties::CommonProperties(const MusicSelectionList& selection, const PartSelection& part) {
    TakeBar(selection, part);
    MusicSelectionListIterator walk(part, selection);
    while (const Selection* entry = walk.Next()) {
        if (settledCount_ == ItemCreateSpec::kNoProperty) return;
        TakeObject(*entry, part);
    }
}

// One whole bar, selected as such, has properties of its own.
void CommonProperties::TakeBar(const MusicSelectionList& selection, const PartSelection& part) {
    const SelectionRange& range = selection.GetRange();
    const bool isWholeBar = selection.IsRange() && range.GetStartBar() == range.GetEndBar() &&
                            range.GetStartSr() <= 0 && range.GetEndSr() == kBarEnd;
    if (!isWholeBar || range.GetStartBar() > selection.GetMusic().GetNumBars()) return;
    const BarSpacing& bar = selection.GetMusic().GetScoreBar(range.GetStartBar());
    for (int id = kFirstBarProperty; id < ItemCreateSpec::kNoProperty; ++id)
        Merge(id, bar.GetUserProperty(id, part));
}

void CommonProperties::TakeObject(const Selection& entry, const PartSelection& part) {
    const Editable& object = *entry.GetObject();
    const bool isNoteRest = object.TypeId() == TypeCode::NoteRest;
    const ItemTypeSet ids = object.GetUserPropertyIds();
    for (int id = 0; id < ItemCreateSpec::kNoProperty; ++id) {
        if (!ids.Contains(id) || properties_[id].isSettled) continue;
        if (!isNoteRest || !NoteProperties::IsOfNote(id))
            Merge(id, object.GetUserProperty(id, part));
    }
    if (isNoteRest) TakeNotes(entry, part);
}

// A note counts when it is selected itself, or its accidental or tie.
void CommonProperties::TakeNotes(const Selection& entry, const PartSelection& part) {
    auto& noteRest = static_cast<NoteRest&>(*entry.GetItem());
    const Bar& bar = *entry.GetBar();
    const BarEditContext context(EditContext(part, nullptr), bar.GetIndex(), entry.GetStave());
    const bool needsState = !properties_[NoteProperty::Accidental].isSettled;
    const StaveState* state = nullptr;
    if (needsState && !entry.GetStave()->IsSystemStave())
        state = &static_cast<const Stave*>(entry.GetStave())
                     ->GetPartStateBefore(part, bar.GetIndex(), noteRest);

    for (int note = 0; note < std::max(noteRest.NoteCount(), 1); ++note) {
        bool isSelected = false;
        for (int bit = note; bit < NoteRestPart::Stem; bit += NoteRest::kMaxNotes)
            isSelected |= entry.GetMask().Test(bit);
        if (!isSelected) continue;
        const NoteProperties values(noteRest, note, state, context);
        for (int id = 0; id < ItemCreateSpec::kNoProperty; ++id)
            if (NoteProperties::IsOfNote(id) && !properties_[id].isSettled)
                Merge(id, values.Get(id));
    }
}

void CommonProperties::Merge(int id, const ItemCreateSpec& value) {
    if (value.IsEmpty()) return;
    Property& property = properties_[id];
    if (property.state == State::Missing) {
        property = {State::Common, false, value};
        return;
    }
    if (property.isSettled || property.value.Equals(value)) return;
    if (value.GetKind() == ItemCreateSpec::Kind::Switches) {
        const int shared = property.value.AsInt() & value.AsInt();
        property.value = ItemCreateSpec::FromSwitches(id, shared);
        property.isSettled = shared == 0;
    } else {
        property = {State::Mixed, true, ItemCreateSpec()};
    }
    settledCount_ += property.isSettled;
}
