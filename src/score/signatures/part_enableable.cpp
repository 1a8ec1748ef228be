/*
 * Keeps, for signs such as clefs and keys, the parts in which they are in force, and lets only
 * those act on their stave. The walks over a stave, ApplyToState, EnterDrawnRange and Layout, ask
 * IsEnabledAt first, then do the Item's share, and call the derived class's Enter last.
 * TakeOverReplaced merges the settings of two signs at one place through PartsWithValues and
 * TakeValues of the derived class.
 */
#include "score/signatures/part_enableable.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/bars/respaced_bars.h"
#include "score/bars/section_end.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/stave_base.h"
#include "score/stream/part_map_stream.h"
#include "score/undo/set_property.h"

bool IsForNextBar(const Item& item) {
    const int type = item.TypeId();
    return item.Position() == kBarEnd &&
           (type == TypeCode::Clef || type == TypeCode::KeySignature ||
            type == TypeCode::Transposition || type == TypeCode::StaveTypeChange);
}

bool IsShownIn(const Item& sign, const PartSelection& part) {
    const Bar& bar = *sign.GetBar();
    return !sign.IsHiddenIn(part) &&
           sign.IsEnabledInPart(part, bar.GetStave().GetMusic().GetEngravingRules(),
                                bar.GetIndex());
}

PartEnableable::PartEnableable(const PartSelection& madeFor, int16_t position) : Item(position) {
    if (madeFor.part == kFullScore) return;
    // Off by default and on for the one part. TakeOverReplaced recognises a sign made in a part by
    // this default.
    enabled_ = PartMap<bool>(false);
    enabled_.Override(madeFor.part) = true;
}

void PartEnableable::SetEnabledInPart(bool on, const BarEditContext& context) {
    if (!ChangesPartValue(enabled_, on, context)) return;
    context.Changes().AddRedrawStave(context.bar);
    StorePartValue(*this, enabled_, on, EnabledUndoId(), context, DrawAgain::Nothing);
    // A sign outside a bar just stores the value, having no stave to respace.
    if (!GetBar()) return;
    RespaceAfterSign(*GetBar(), TypeId(), context.Changes());
    if (TypeId() == TypeCode::StaveTypeChange) context.Changes().SetStaveTypesChanged(true);
    // States from this bar on were built with the old setting.
    GetBar()->GetStave().InvalidateStates(GetBar()->GetIndex());
}

bool PartEnableable::IsEnabledInPart(const PartSelection& part, const MusicOptions&, int) const {
    return enabled_.Get(part);
}

bool PartEnableable::IsSeenAtNextSection(const PartSelection& part,
                                         const MusicOptions* rules) const {
    // KeySignature::GetExtent asks this to leave out the room for the sign. IsLeftToNextSection is
    // its counterpart in drawing and needs no rules.
    return rules && IsForNextBar(*this) && GetBar() &&
           IsSectionBegunAnew(GetBar()->GetStave().GetMusic(), GetBar()->GetIndex(), part.part);
}

bool PartEnableable::IsLeftToNextSection(const PartSelection& part) const {
    return IsForNextBar(*this) && GetBar() &&
           IsNextSectionElsewhere(GetBar()->GetStave().GetMusic(), GetBar()->GetIndex(), part.part);
}

void PartEnableable::HideOnReading() {
    Hide(BarEditContext(EditContext(), 0));
}

// A part that is saved as a score of its own goes without what its rules leave out.
void PartEnableable::WriteEnabled(ScoreOutStream& stream) const {
    const PartSelection part(stream.GetCurrentPartId());
    const MusicOptions* const rules = stream.GetEngravingRules();
    // For a part, its answer at the current bar becomes the only value. For the full score, or
    // with no rules to ask, the map is written as it is.
    const bool isPart = part.part != kFullScore && rules;
    stream.PerPart(u"Enabled",
                   isPart ? PartMap<bool>(IsEnabledInPart(part, *rules, stream.GetCurrentBar()))
                          : enabled_);
}

bool PartEnableable::IsEnabledAt(const StaveState& state) const {
    const MusicOptions* const rules = state.GetEngravingRules();
    // Without rules the stored setting decides alone, and what derived classes add in
    // IsEnabledInPart, such as keys in the first bar, does not count.
    return rules ? IsEnabledInPart(state.GetPart(), *rules, state.GetBarIndex())
                 : enabled_.Get(state.GetPart());
}

int PartEnableable::GetMultirestJoining(const PartSelection&, const StaveState& state,
                                        bool atSystemStart, bool hidden, int) const {
    // 2 is for a sign that shows nothing here: hidden, not in force, or without visible effect. A
    // visible one gives 1 at the end of a bar, unless at the start of a system, and otherwise 0.
    if (hidden || !IsEnabledAt(state) || !IsSeen(state)) return 2;
    return !atSystemStart && Position() == kBarEnd ? 1 : 0;
}

void PartEnableable::ApplyToState(StaveState& state, int barIndex) const {
    if (!IsEnabledAt(state)) return;
    // The Item's share comes before Enter, so it meets the state from before the sign.
    Item::ApplyToState(state, barIndex);
    Enter(state);
}

void PartEnableable::EnterDrawnRange(DrawnStaveState& state, int32_t firstPosition) const {
    if (!IsEnabledAt(state)) return;
    Item::EnterDrawnRange(state, firstPosition);
    Enter(state);
}

void PartEnableable::Layout(StaveState& state) const {
    if (!IsEnabledAt(state)) return;
    Item::Layout(state);
    Enter(state);
}

void PartEnableable::TakeOverReplaced(const EditContext&, const Music&, const Item& old, int) {
    // The old sign must be of the same kind, since TakeValues casts it to the derived class.
    const auto& other = static_cast<const PartEnableable&>(old);
    if (other.enabled_.Default() && !enabled_.Default()) {
        // Made in a part, in the place of one for all: the others keep theirs.
        for (int32_t part : other.PartsWithValues())
            if (!enabled_.Get(part)) TakeValues(other, part);
        enabled_.Override(kFullScore) = true;
        for (const auto& own : other.enabled_.Overrides())
            if (!own.value && !enabled_.HasOverride(own.part)) enabled_.Override(own.part) = false;
        return;
    }
    PartIdSet parts{kFullScore};
    AddParts(parts, other.enabled_);
    for (int32_t part : parts) {
        // The old sign lives on only where it was in force and the new one is not. With one made
        // for part 1 and a new one for part 2, part 1 gets the old values; a new one for all
        // replaces them.
        if (!other.enabled_.Get(part) || enabled_.Get(part)) continue;
        enabled_.Override(part) = true;
        TakeValues(other, part);
    }
}

bool PartEnableable::DiffersInParts(const PartSelection& part, const Music& music,
                                    int index) const {
    PartIdSet own = PartsWithValues();
    AddParts(own, enabled_);
    own.Remove(kFullScore);
    // Parts that were removed can still have entries here, which must not count as differences.
    for (int32_t removed : music.GetParts().GetRemovedPartIds())
        own.Remove(removed);
    // The full score differs when any remaining part has an entry, a part only by its own.
    if (part.part == kFullScore ? !own.IsEmpty() : own.Contains(part.part)) return true;
    return Item::DiffersInParts(part, music, index);
}

void PartEnableable::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                    const BarEditContext& context) {
    if (id == EnabledUndoId()) return SetEnabledInPart(value.AsBool(), context);
    Item::ApplyUndoValue(id, value, context);
}
