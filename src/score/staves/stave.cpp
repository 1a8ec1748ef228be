/*
 * Keeps a stave's type and its settings per part, and answers what is in force by asking states_.
 * The setters return early when nothing would change; otherwise they mark what has to be redrawn
 * and keep the old value for undo. Undo values come back through the same setters, so they leave
 * the same marks.
 */
#include "score/staves/stave.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/stave_type.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/signatures/stave_type_change.h"
#include "score/staves/stave_states.h"
#include "score/undo/set_property.h"

#include <ranges>

namespace {

enum UndoId : int32_t {
    // Starting from the type code times 1000 keeps these ids apart from those of other types that
    // count in the same way.
    kSmallId = TypeCode::Stave * 1000,
    kTopOfSectionId,
    kShowInFocusId,
    kStaveTypeId
};

} // namespace

Stave::Stave(Music& music)
    : StaveBase(music), channel_(std::make_unique<StaveChannel>()),
      states_(std::make_unique<StaveStates>(*this)) {}

// Defaulted here because the header only declares StaveChannel and StaveStates, and unique_ptr
// needs the whole type to delete them.
Stave::~Stave() = default;

void Stave::SetInitialStaveType(StaveType* type) {
    staveType_ = type;
    // Everything worked out under the former type is dropped at once, not just from some bar on.
    states_ = std::make_unique<StaveStates>(*this);
}

void Stave::ChangeInitialStaveType(StaveType* type, const EditContext& edit) {
    if (type == staveType_) return;
    // Has to come before SetInitialStaveType, which overwrites the type that undo needs.
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<PropertyChangeAction>(
            *this, kStaveTypeId, PropertyValue::Record(staveType_), 0));
    edit.Changes().SetInstrumentsChanged(true);
    edit.Changes().SetStaveTypesChanged(true);
    edit.Changes().SetSpacingChanged(true);
    edit.Changes().RedrawAllStaves();
    SetInitialStaveType(type);
}

// Back from there. States can't be asked: they go by who shows which notes, and that by this.
const StaveType* Stave::GetStaveTypeAt(int barIndex, int16_t position,
                                       const PartSelection& part) const {
    const MusicOptions& rules = GetMusic().GetEngravingRules();
    // Goes from the latest bar to the earliest and through each bar from its end, so the first
    // change that fits is the one in force.
    for (const int bar : std::views::reverse(GetStateBars(0, barIndex + 1))) {
        if (!GetBarAt(bar)->HasStaveTypeChanges()) continue;
        const ItemList& items = GetBarAt(bar)->Items();
        for (int i = items.Count(); i-- > 0;) {
            const auto* const change = As<StaveTypeChange>(items.At(i));
            // The position limits only the bar asked about. For position 256 in bar 4, a change at
            // 512 in bar 3 counts and one at 512 in bar 4 doesn't.
            const bool isInForce = change && (bar < barIndex || change->Position() <= position) &&
                                   change->IsEnabledInPart(part, rules, bar);
            // A change that has no type for this part is passed over, and an earlier one decides.
            if (isInForce && change->GetStaveType(part)) return change->GetStaveType(part);
        }
    }
    return GetInitialStaveType();
}

bool Stave::IsTablature() const {
    // Entry 1 is the first real bar, so a type change right at its start counts as well.
    const StaveType* const type = GetStaveTypeAt(1, kBarStart, PartSelection());
    return type && type->IsTab();
}

void Stave::SetSmall(bool on, const EditContext& edit) {
    if (!ChangesPartValue(small_, on, edit)) return;
    edit.Changes().RedrawAllStaves();
    // Of the three settings per part, this is the only one that also marks the spacing.
    edit.Changes().SetSpacingChanged(true);
    // The value belongs to the whole stave, so the edit is tied to entry 0. Nothing more need be
    // drawn again, as all staves are marked already.
    StorePartValue(*this, small_, on, kSmallId, BarEditContext(edit, 0), DrawAgain::Nothing);
}

void Stave::SetShowInFocus(bool on, const EditContext& edit) {
    if (!ChangesPartValue(showInFocus_, on, edit)) return;
    edit.Changes().RedrawAllStaves();
    StorePartValue(*this, showInFocus_, on, kShowInFocusId, BarEditContext(edit, 0),
                   DrawAgain::Nothing);
}

void Stave::SetTopOfSection(bool on, const EditContext& edit) {
    if (!ChangesPartValue(topOfSection_, on, edit)) return;
    edit.Changes().RedrawAllStaves();
    StorePartValue(*this, topOfSection_, on, kTopOfSectionId, BarEditContext(edit, 0),
                   DrawAgain::Nothing);
}

StaveState Stave::GetPartStateAtBar(const PartSelection& part, int barIndex, int16_t position,
                                    StavesInForce staves) const {
    return states_->At(part, barIndex, position, staves);
}

StaveState Stave::GetPartStateBefore(const PartSelection& part, int barIndex, const Item& item,
                                     StavesInForce staves) const {
    return states_->Before(part, barIndex, item, staves);
}

void Stave::ForgetStates(int fromBar) {
    states_->Invalidate(fromBar);
}

void Stave::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                const BarEditContext& context) {
    // The type is held as a record and not as a value per part, so it comes back here and not
    // through ApplyUndoValue.
    if (id == kStaveTypeId) return ChangeInitialStaveType(value.AsRecord<StaveType*>(), context);
    StaveBase::ApplyPlainUndoValue(id, value, context);
}

void Stave::ApplyUndoValue(int32_t id, const PropertyValue& value, const BarEditContext& context) {
    switch (id) {
    case kSmallId:
        return SetSmall(value.AsBool(), context);
    case kTopOfSectionId:
        return SetTopOfSection(value.AsBool(), context);
    case kShowInFocusId:
        return SetShowInFocus(value.AsBool(), context);
    default:
        return Editable::ApplyUndoValue(id, value, context);
    }
}
