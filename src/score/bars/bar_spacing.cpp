/*
 * Changes what the staves share about one bar, takes changes back and offers the values as
 * properties. The setters compare a new value with the old, store it under an undo id and ask for
 * a redraw if something changed. ChangeForPart stores it for the part being edited, while
 * ChangeInPlace turns to the full score when that part has no value of its own. ApplyUndoValue
 * leads the ids back to the same setters, and SetUserProperty leads there from the user's side.
 * The pause type stands apart, with one value for all parts and its own way of being recorded and
 * undone.
 */
#include "score/bars/bar_spacing.h"

#include "score/bars/bar_properties.h"
#include "score/bars/changed_bars.h"
#include "score/bars/section_end.h"
#include "score/bit_mask192.h"
#include "score/edit_context.h"
#include "score/housestyle/spacing_table.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/options/music_options.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

// Names without a number count on from the one before: the pause is base + 10, the five system
// starts take 11 to 15 and kEndsMultirestId is 16. A further SystemStart would move the ids behind
// it.
enum UndoId : int32_t {
    kSpacingsId = TypeCode::BarSpacing * 1000,
    kLhsIndentId = kSpacingsId + 2,
    kBarNumDxId = kSpacingsId + 5,
    kBarNumDyId,
    kRhsIndentId,
    kBreakTypeId,
    kSectionEndId,
    kPauseTypeId,
    kFirstSystemStartId, // one for every SystemStart
    kEndsMultirestId = kFirstSystemStartId + static_cast<int>(SystemStart::Count),
    kSuppressAutoLayoutId,
    kExtraGapId,
};

// The breaks that the properties window offers, in its order.
constexpr BarBreak kBreakChoices[] = {BarBreak::None, BarBreak::EndOfSystemOrPage,
                                      BarBreak::EndOfPage, BarBreak::MiddleOfSystem,
                                      BarBreak::MiddleOrEndOfSystem};

// The time signature has no property here. An id besides the three named ones gives Bracket, so
// callers have to pass only ids of system starts.
SystemStart SystemStartOfProperty(int id) {
    switch (id) {
    case UserProperty::ShowsKeySignature:
        return SystemStart::KeySig;
    case UserProperty::ShowsClef:
        return SystemStart::Clef;
    case UserProperty::ShowsBarline:
        return SystemStart::SystemicBarline;
    default:
        return SystemStart::Bracket;
    }
}

} // namespace

BarSpacing::BarSpacing(int index, int length)
    : barNum_(static_cast<int16_t>(index)),
      spacings_(SpacingList(length, SpacingList::kEmptyBarGap)) {
    // All signs at the start of a system are drawn until they are switched off.
    systemStarts_.fill(PartMap<bool>(true));
}

BarSpacing::BarSpacing(int index, int length, const PartIdSet& parts) : BarSpacing(index, length) {
    for (int32_t part : parts)
        MakeOwnValues(part);
}

// Fills in only what is missing, so values that the part already has survive. The part begins with
// a copy of the full score's spacing, but with no breaks, left indents or number offsets.
// rhsIndent_, sectionEnd_, systemStarts_ and doesNotEndMultirest_ are left out: there the part
// goes on following the full score. Nothing is recorded for undo.
void BarSpacing::MakeOwnValues(int32_t part) {
    const auto give = [part](auto& map, auto value) {
        if (part != kFullScore && !map.HasOverride(part)) map.Override(part) = value;
    };
    give(spacings_, spacings_.Default());
    give(breakType_, BarBreak::None);
    for (PartMap<int16_t>* map :
         {&lhsIndent_, &barNumDx_, &barNumDy_, &numBarRestExcepItems_, &extraGap_})
        give(*map, int16_t{0});
    give(suppressAutoLayout_, false);
    give(layout_, LayoutResult());
}

// Returns whether the value changed, on which the callers hang their redraws. DrawAgain::Nothing
// leaves it to them to say how much has to be drawn.
template <typename T>
bool BarSpacing::ChangeForPart(PartMap<T>& map, T value, int32_t id, const EditContext& edit) {
    if (!ChangesPartValue(map, value, edit)) return false;
    StorePartValue(*this, map, value, id, BarEditContext(edit, barNum_), DrawAgain::Nothing);
    return true;
}

// Changes the value where it comes from. If a part has no break of its own, a break set in that
// part goes to the full score and so shows in the other parts without one too. MakeOwnValues
// decides which values a part has from the start.
template <typename T>
bool BarSpacing::ChangeInPlace(PartMap<T>& map, T value, int32_t id, const EditContext& edit) {
    EditContext inForce = edit;
    if (!map.HasOverride(edit.part)) inForce.part = kFullScore;
    return ChangeForPart(map, value, id, inForce);
}

void BarSpacing::SetSpacings(SpacingList list, const EditContext& edit) {
    // ChangeSpacings works on a copy of the list, so the stored one is still there to compare
    // with, and a change without effect ends here.
    if (ChangeForPart(spacings_, std::move(list), kSpacingsId, edit))
        edit.Changes().AddRedrawStave(barNum_);
}

bool BarSpacing::IsEmptyInAllParts() const {
    const auto& parts = spacings_.Overrides();
    // An override hides the default, so the full score's list and those of the parts all have to
    // be looked at.
    return spacings_.Default().IsEmpty() &&
           std::all_of(parts.begin(), parts.end(),
                       [](const auto& own) { return own.value.IsEmpty(); });
}

void BarSpacing::SetBarLength(int length, const EditContext& edit) {
    const auto setLength = [&](int32_t part) {
        ChangeSpacings(EditContext(PartSelection(part), edit),
                       [&](SpacingList& list) { list.BarEnd().SetPosition(length); });
    };
    // Parts without a list of their own are served by this call.
    setLength(kFullScore);
    std::vector<int32_t> parts;
    // The ids are copied first, because setLength writes to the very map that lists them.
    for (const auto& own : spacings_.Overrides())
        parts.push_back(own.part);
    for (int32_t part : parts)
        setLength(part);
}

void BarSpacing::AddPosition(int position, const PartEditContext& edit, const SpacingTable& table) {
    // The change is worked out anew for each part from the list in force there, since parts can be
    // spaced differently.
    for (int32_t part : edit.parts) {
        ChangeSpacings(EditContext(PartSelection(part), edit),
                       [&](SpacingList& list) { list.AddPosition(position, part, table); });
    }
}

void BarSpacing::RemovePosition(int position, const PartEditContext& edit,
                                const SpacingTable& table) {
    for (int32_t part : edit.parts) {
        ChangeSpacings(EditContext(PartSelection(part), edit),
                       [&](SpacingList& list) { list.RemovePosition(position, part, table); });
    }
}

void BarSpacing::ApplyNoteSpace(int from, int to, int voiceConflictWidth, const EditContext& edit,
                                const SpacingTable& table) {
    // Only the list of the edit's part changes here, where AddPosition and RemovePosition go
    // through several parts.
    ChangeSpacings(edit, [&](SpacingList& list) {
        list.ApplyNoteSpace(from, to, voiceConflictWidth, edit, table);
    });
}

void BarSpacing::SetBreakType(BarBreak type, const EditContext& edit, bool clearSuppression) {
    // Setting the break that is already there also leaves the suppression of automatic breaks as
    // it is.
    if (!ChangeInPlace(breakType_, type, kBreakTypeId, edit)) return;
    edit.Changes().RedrawAllStaves();
    // Whether the next section begins on a new system can depend on this break, and with it
    // whether signs at the end of this bar announce what comes.
    if (IsSectionEnd(edit.part)) edit.Changes().AddChangedSigns(barNum_);
    if (!clearSuppression) return;

    // The full score's choice counts for the parts too.
    std::vector<int32_t> parts{kFullScore};
    // Copied before the loop below, in which SetSuppressAutoLayout writes to this same map.
    for (const auto& own : suppressAutoLayout_.Overrides())
        parts.push_back(own.part);
    // An edit in the full score clears its value and those of all parts in the list. An edit in a
    // part clears only that part's own value. If it has none, nothing is cleared, since a change
    // in place would land in the full score.
    for (int32_t part : parts)
        if (edit.part == kFullScore || edit.part == part)
            SetSuppressAutoLayout(false, EditContext(PartSelection(part), edit));
}

void BarSpacing::SetSuppressAutoLayout(bool on, const EditContext& edit) {
    if (ChangeInPlace(suppressAutoLayout_, on, kSuppressAutoLayoutId, edit))
        edit.Changes().RedrawAllStaves();
}

void BarSpacing::SetSectionEnd(bool on, const EditContext& edit) {
    if (!ChangeForPart(sectionEnd_, on, kSectionEndId, edit)) return;
    edit.Changes().RedrawAllStaves();
    edit.Changes().AddChangedSigns(barNum_); // those for the next section take no room
}

void BarSpacing::SetEndsMultirest(bool on, const EditContext& edit) {
    // The map holds the opposite of `on` and starts as true, so a bar doesn't end a multirest
    // until that is asked for.
    if (ChangeForPart(doesNotEndMultirest_, !on, kEndsMultirestId, edit))
        edit.Changes().RedrawAllStaves();
}

void BarSpacing::SetPauseType(int32_t type, const EditContext& edit) {
    if (type == pauseType_) return;
    // Unlike the other setters here, this one also tells playback, which a pause concerns as much
    // as the page.
    edit.Changes().SetPlaybackChanged();
    edit.Changes().RedrawAllStaves();
    // Has to come before the assignment below, as it is the old value that is recorded.
    RecordProperty(*this, kPauseTypeId, pauseType_, BarEditContext(edit, barNum_),
                   DrawAgain::Nothing);
    pauseType_ = type;
}

int BarSpacing::GetEffectiveLhsIndent(int32_t part, const MusicOptions& rules) const {
    const int own = GetLhsIndent(part);
    // With 96 (3 spaces) in the full score and 0 in the part, the part gets 96 if the bar follows
    // the end of a multirest and the rules keep such gaps. A part's own 32 stays 32.
    const bool keepsGap = part != kFullScore && own == 0 && followsMultirestEnd_ &&
                          rules.GetKeepGapsBeforeCodasInPart(part);
    return keepsGap ? GetLhsIndent(kFullScore) : own;
}

void BarSpacing::SetLhsIndent(int indent, const EditContext& edit) {
    // Read before the change, to tell below whether a gap came or went. Only then do the signs of
    // the bar before change, and bar 1 is left out there because index 0 is no real bar.
    const bool hadGap = IsGapInSystem(GetLhsIndent(edit.part));
    if (!ChangeInPlace(lhsIndent_, static_cast<int16_t>(indent), kLhsIndentId, edit)) return;
    edit.Changes().RedrawAllStaves();
    // A section that ended before is begun anew behind a gap.
    if (barNum_ > 1 && hadGap != IsGapInSystem(indent)) edit.Changes().AddChangedSigns(barNum_ - 1);
}

void BarSpacing::SetRhsIndent(int indent, const EditContext& edit) {
    if (ChangeForPart(rhsIndent_, static_cast<int16_t>(indent), kRhsIndentId, edit))
        edit.Changes().RedrawAllStaves();
}

void BarSpacing::SetExtraGapAtStartOfSystem(int gap, const EditContext& edit) {
    if (ChangeForPart(extraGap_, static_cast<int16_t>(gap), kExtraGapId, edit))
        edit.Changes().AddRedrawStave(barNum_);
}

void BarSpacing::SetDrawsAtSystemStart(SystemStart what, bool on, const EditContext& edit) {
    const auto index = static_cast<size_t>(what);
    // Gives each sign an undo id of its own: Clef, with index 3, is base + 14. ApplyUndoValue
    // subtracts the same start to get back to the sign.
    const int32_t id = kFirstSystemStartId + static_cast<int32_t>(index);
    if (ChangeForPart(systemStarts_[index], on, id, edit)) edit.Changes().RedrawAllStaves();
}

void BarSpacing::SetBarNumDx(int dx, const EditContext& edit) {
    // In a part without an offset of its own this moves the number in the full score, as
    // ChangeInPlace writes there.
    if (ChangeInPlace(barNumDx_, static_cast<int16_t>(dx), kBarNumDxId, edit))
        edit.Changes().AddRedrawStave(barNum_);
}

void BarSpacing::SetBarNumDy(int dy, const EditContext& edit) {
    if (ChangeInPlace(barNumDy_, static_cast<int16_t>(dy), kBarNumDyId, edit))
        edit.Changes().AddRedrawStave(barNum_);
}

void BarSpacing::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                     const BarEditContext& context) {
    // Going through the setter marks playback and the staves again and records the value that is
    // now replaced.
    if (id == kPauseTypeId) return SetPauseType(value.AsInt(), context);
    Editable::ApplyPlainUndoValue(id, value, context);
}

void BarSpacing::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                const BarEditContext& context) {
    // Covers base + 11 to base + 15. This holds only while kEndsMultirestId comes directly after
    // the system starts.
    if (id >= kFirstSystemStartId && id < kEndsMultirestId) {
        const auto what = static_cast<SystemStart>(id - kFirstSystemStartId);
        return SetDrawsAtSystemStart(what, value.AsBool(), context);
    }
    switch (id) {
    case kSpacingsId:
        return SetSpacings(value.AsRecord<SpacingList>(), context);
    case kLhsIndentId:
        return SetLhsIndent(value.AsInt(), context);
    case kRhsIndentId:
        return SetRhsIndent(value.AsInt(), context);
    case kBarNumDxId:
        return SetBarNumDx(value.AsInt(), context);
    case kBarNumDyId:
        return SetBarNumDy(value.AsInt(), context);
    case kBreakTypeId:
        // What the change did to suppressed breaks was recorded for itself.
        return SetBreakType(static_cast<BarBreak>(value.AsInt()), context, false);
    case kSuppressAutoLayoutId:
        return SetSuppressAutoLayout(value.AsBool(), context);
    case kExtraGapId:
        return SetExtraGapAtStartOfSystem(value.AsInt(), context);
    case kSectionEndId:
        return SetSectionEnd(value.AsBool(), context);
    case kEndsMultirestId:
        // The recorded value is that of doesNotEndMultirest_, while the setter takes its opposite.
        // Turned round here and again in the setter, a recorded true is stored as true.
        return SetEndsMultirest(!value.AsBool(), context);
    default:
        return Editable::ApplyUndoValue(id, value, context);
    }
}

void BarSpacing::ResetPosition(const BitMask192& selected, const StaveState&,
                               const BarEditContext& context, bool horizontal, bool vertical) {
    // The number moves both ways, so either direction can be reset alone. The indents are only
    // horizontal and stay as they are in a vertical reset.
    if (selected.Test(Number)) {
        if (horizontal) SetBarNumDx(0, context);
        if (vertical) SetBarNumDy(0, context);
    }
    if (!horizontal) return;
    // With context.clear set the left indent is kept, while the right one is still reset.
    if (selected.Test(LeftIndent) && !context.clear) SetLhsIndent(0, context);
    if (selected.Test(RightIndent)) SetRhsIndent(0, context);
}

ItemTypeSet BarSpacing::GetUserPropertyIds() const {
    return {UserProperty::BarIndent,         UserProperty::BarBreakType,
            UserProperty::EndsMultirest,     UserProperty::EndsSection,
            UserProperty::ShowsKeySignature, UserProperty::ShowsClef,
            UserProperty::ShowsBarline,      UserProperty::ShowsBracket};
}

static ItemCreateSpec GetBreakChoice(BarBreak type) {
    const auto* const choice = std::ranges::find(kBreakChoices, type);
    // The property's value is the place in kBreakChoices, so MiddleOfSystem gives 3. Unmarked,
    // EndOfSystem and MiddleSystemEndPage are not among the choices and give an empty value.
    if (choice == std::end(kBreakChoices)) return {};
    return ItemCreateSpec::FromInteger(UserProperty::BarBreakType,
                                       static_cast<int32_t>(choice - kBreakChoices));
}

// For the indent and the break this tells what applies in the part, with what it takes over from
// the full score under the rules. GetUserProperty knows no rules and gives the values as they are
// set. Other ids are the same in both.
ItemCreateSpec GetPropertyInForce(const BarSpacing& bar, int id, const PartSelection& part,
                                  const MusicOptions& rules) {
    if (id == UserProperty::BarIndent)
        return ItemCreateSpec::FromInteger(id, bar.GetEffectiveLhsIndent(part.part, rules));
    if (id == UserProperty::BarBreakType) return GetBreakChoice(bar.GetBreakType(part.part, rules));
    return bar.GetUserProperty(id, part);
}

ItemCreateSpec BarSpacing::GetUserProperty(int id, const PartSelection& part) const {
    switch (id) {
    case UserProperty::BarIndent:
        return ItemCreateSpec::FromInteger(id, GetLhsIndent(part.part));
    case UserProperty::BarBreakType:
        return GetBreakChoice(GetOwnBreak(part.part));
    case UserProperty::EndsMultirest:
        return ItemCreateSpec::FromSwitches(id, EndsMultirest(part.part));
    case UserProperty::EndsSection:
        return ItemCreateSpec::FromSwitches(id, IsSectionEnd(part.part));
    case UserProperty::ShowsKeySignature:
    case UserProperty::ShowsClef:
    case UserProperty::ShowsBarline:
    case UserProperty::ShowsBracket:
        return ItemCreateSpec::FromSwitches(
            id, DrawsAtSystemStart(SystemStartOfProperty(id), part.part));
    default:
        return Editable::GetUserProperty(id, part);
    }
}

void BarSpacing::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (value.IsEmpty()) return;
    // Asked for before a setter compares values, so even a value that changes nothing draws all
    // staves again.
    context.Changes().RedrawAllStaves();
    const int id = value.Id();
    switch (id) {
    case UserProperty::BarIndent:
        return SetLhsIndent(value.AsInt(), context);
    case UserProperty::BarBreakType: {
        // As an unsigned number a negative value becomes huge, so the one comparison below turns
        // away both ends. A number outside the list leaves the break alone; 2 sets EndOfPage.
        const auto choice = static_cast<size_t>(value.AsInt());
        if (choice < std::size(kBreakChoices)) SetBreakType(kBreakChoices[choice], context);
        return;
    }
    case UserProperty::EndsMultirest:
        return SetEndsMultirest(value.AsBool(), context);
    case UserProperty::EndsSection:
        return SetSectionEnd(value.AsBool(), context);
    case UserProperty::ShowsKeySignature:
    case UserProperty::ShowsClef:
    case UserProperty::ShowsBarline:
    case UserProperty::ShowsBracket:
        return SetDrawsAtSystemStart(SystemStartOfProperty(id), value.AsBool(), context);
    default:
        return Editable::SetUserProperty(value, context);
    }
}
