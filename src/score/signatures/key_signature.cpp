/*
 * Holds a key with its mode, for the score and for parts that differ, and carries it through
 * editing, layout, drawing and files. Edits go through SetSharps and SetMajor, which undoing uses
 * as well. Layout and drawing compare the key with the one still in force in the stave state, so
 * Enter may put this key into the state only after they have looked. Serialize and Read must keep
 * the same order of fields.
 */
#include "score/signatures/key_signature.h"

#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/bars/respaced_bars.h"
#include "score/painting/music_painter.h"
#include "score/signatures/key_change.h"
#include "score/signatures/keys.h"
#include "score/signatures/shown_key_change.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/stave_base.h"
#include "score/stream/part_map_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

enum UndoId : int32_t {
    kSharpsId = TypeCode::KeySignature * 1000,
    kMajorId = kSharpsId + 2,
};

enum StoredFlag : uint8_t { MajorFlag = 1, ShownFlag = 2 };

constexpr int16_t kSpaceBefore = 16; // 1/32 spaces

// The lower limit is kOpenKey, one below seven flats, so that a stave without a key keeps that
// value: 9 becomes 7, and -8 stays.
void LimitKey(int8_t& sharps) {
    sharps = std::clamp<int8_t>(sharps, kOpenKey, kMostSharps);
}

} // namespace

KeySignature::KeySignature(int sharps, bool major, int16_t position, bool oneStaffOnly,
                           const PartSelection& madeFor)
    : PartEnableable(madeFor, position), sharps_(static_cast<int8_t>(sharps)), major_(major),
      oneStaffOnly_(oneStaffOnly) {
    if (madeFor.part == kFullScore) return;
    // The part gets an entry of its own besides the default, so that TakeOverReplaced can later
    // give the full score another key without changing this one.
    sharps_.Override(madeFor.part) = static_cast<int8_t>(sharps);
    major_.Override(madeFor.part) = major;
}

int KeySignature::GetSharpsOrZero(const PartSelection& part) const {
    const int sharps = GetSharps(part);
    return sharps == kOpenKey ? 0 : sharps;
}

void KeySignature::SetSharps(int sharps, const BarEditContext& context) {
    const auto value = static_cast<int8_t>(sharps);
    if (!ChangesPartValue(sharps_, value, context)) return;
    // Redrawing is asked for here, and StorePartValue is told to draw nothing again.
    context.Changes().AddRedrawStave(context.bar);
    if (GetBar()) RespaceAfterSign(*GetBar(), TypeId(), context.Changes());
    StorePartValue(*this, sharps_, value, kSharpsId, context, DrawAgain::Nothing);
    // How transposed notes are spelled follows the key.
    if (GetBar()) GetBar()->GetStave().InvalidateStates(GetBar()->GetIndex());
}

void KeySignature::SetMajor(bool major, const BarEditContext& context) {
    if (!ChangesPartValue(major_, major, context)) return;
    // No respacing here: the width of a key comes from its sharps alone.
    StorePartValue(*this, major_, major, kMajorId, context);
}

void KeySignature::Transpose(int chromatic, int diatonic, const BarEditContext& context) {
    // A copy, because SetSharps changes sharps_ during the loop and each part must start from its
    // own old key.
    const PartMap<int8_t> old = sharps_;
    PartIdSet parts{kFullScore};
    AddParts(parts, old);
    for (const int32_t part : parts) {
        const int sharps = old.Get(part);
        if (sharps == kOpenKey) continue;
        // TransposeKey takes the interval off the key, so the signs are turned to go up. For C
        // major up a major second, 4 quarter tones and 1 step, it gets -4 and -1 and answers 2
        // sharps.
        SetSharps(TransposeKey(sharps, -chromatic, -diatonic, false).sharps,
                  BarEditContext(EditContext(PartSelection(part), context), context.bar));
    }
}

int KeySignature::GetDisplaySharps(const StaveContext& state) const {
    const int sharps = GetSharps(state.GetPart());
    // An open key ends here, while C major, also shown as 0, goes on to be transposed.
    if (sharps == kOpenKey || !state.ShowsKeySignatures()) return 0;
    const int chromatic = state.GetChromaticTransposition();
    const int diatonic = state.GetDiatonicTransposition();
    return TransposeKey(sharps, chromatic, diatonic, state.AvoidsRemoteKeys(chromatic, diatonic))
        .sharps;
}

bool KeySignature::IsEnabledInPart(const PartSelection& part, const MusicOptions& rules,
                                   int barIndex) const {
    // In the first bar a key is in force in every part, whatever enabled_ says.
    return barIndex == 0 || PartEnableable::IsEnabledInPart(part, rules, barIndex);
}

PartIdSet KeySignature::PartsWithValues() const {
    PartIdSet parts{kFullScore};
    AddParts(parts, sharps_);
    AddParts(parts, major_);
    return parts;
}

void KeySignature::TakeValues(const PartEnableable& other, int32_t part) {
    const auto& key = static_cast<const KeySignature&>(other);
    sharps_.Override(part) = key.sharps_.Get(part);
    major_.Override(part) = key.major_.Get(part);
}

bool KeySignature::SameKey(const KeySignature& other) const {
    // Position, enabled parts and oneStaffOnly_ are not compared.
    return sharps_ == other.sharps_ && major_ == other.major_;
}

bool KeySignature::GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                             int16_t& right) const {
    // An extent of 0 is the answer for a key that is not in force, is hidden, is seen at the next
    // section or shows no accidentals; the space before it goes with it.
    left = right = 0;
    if (!IsEnabledAt(state) || IsHiddenIn(part) ||
        IsSeenAtNextSection(part, state.GetEngravingRules()))
        return true;
    const int width = GetWidthOfKeyChange(*this, state);
    if (width == 0) return true;
    left = -kSpaceBefore;
    right = static_cast<int16_t>(width);
    return true;
}

void KeySignature::Enter(StaveState& state) const {
    state.SetKeySignature(this);
    state.ResetAllToKey();
}

bool KeySignature::IsSeen(const StaveState& state) const {
    return GetWidthOfKeyChange(*this, state) > 0;
}

void KeySignature::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    if (!IsEnabledAt(state)) return;
    Item::DrawOnStave(x, painter, state);
    // Has to come before Enter, or the key would be compared with itself. Without a change of its
    // own to show, the sign passes on a default one.
    const auto change = FindShownKeyChange(*this, state).value_or(ShownKeyChange());
    if (!IsLeftToNextSection(painter.GetPart()))
        DrawKeyChange(x, painter, state, change.oldSharps, change.newSharps, {.item = this});
    // Also when nothing was drawn, since the rest of the stave needs the key.
    Enter(state);
}

void KeySignature::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                  const BarEditContext& context) {
    switch (id) {
    case kSharpsId:
        return SetSharps(value.AsInt(), context);
    case kMajorId:
        return SetMajor(value.AsBool(), context);
    default:
        return PartEnableable::ApplyUndoValue(id, value, context);
    }
}

void KeySignature::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    const PartSelection part(stream.GetCurrentPartId());
    stream.Int8(u"Sharps", sharps_.Get(part));
    const int shown = IsHiddenIn(part) ? 0 : ShownFlag;
    // Mode and visibility are put back into the byte that Read takes them from: a shown major key
    // adds 1 and 2.
    stream.UInt8(u"Flags", flags_ | shown | (major_.Get(part) ? MajorFlag : 0));
    stream.SizedSection([&] {
        stream.Bool(u"OneStaffOnly", oneStaffOnly_);
        stream.PerPart(u"Major", major_);
        WriteEnabled(stream);
        stream.PerPart(u"PartMapSharps", sharps_);
    });
}

void KeySignature::Read(ScoreInStream& stream) {
    Item::Read(stream);
    int8_t sharps = 0;
    stream.Int8(u"Sharps", sharps);
    stream.UInt8(u"Flags", flags_);
    // These single values serve as the default for all parts. In newer files the maps in the
    // section below replace them.
    sharps_ = PartMap<int8_t>(sharps);
    major_ = PartMap<bool>((flags_ & MajorFlag) != 0);
    if (!stream.IsFrom(2, 10) && !(flags_ & ShownFlag)) HideOnReading();
    // Serialize adds both bits afresh; left in flags_, an old major bit would still be written
    // after a change to minor.
    flags_ &= ~(MajorFlag | ShownFlag);
    stream.SizedSection([&] {
        if (stream.IsFrom(5, 8)) stream.Bool(u"OneStaffOnly", oneStaffOnly_);
        if (!stream.IsFrom(27, 21)) return;
        stream.PerPart(u"Major", major_);
        stream.PerPart(u"Enabled", enabled_);
        stream.PerPart(u"PartMapSharps", sharps_);
    });
    // Only after the section, which can bring in other values for the score and the parts.
    LimitKey(sharps_.Override(kFullScore));
    // Walks over a copy, as Override gives write access to the map that is being walked.
    for (const auto& own : std::vector(sharps_.Overrides()))
        LimitKey(sharps_.Override(own.part));
}
