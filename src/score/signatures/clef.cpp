/*
 * Holds a clef change within a bar: its style for the score and for single parts, its flags, and
 * how it is measured, drawn, undone and stored. While a stave is drawn, DrawOnStave shows the clef
 * and Enter hands it to the stave state for what follows. GetExtent and DrawClef both reckon with
 * cue size, so a change to one must be matched in the other.
 */
#include "score/signatures/clef.h"

#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/items/style_mapper.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_units.h"
#include "score/undo/set_property.h"

namespace {

constexpr int32_t kFlagsId = TypeCode::Clef * 1000;

// A clef stands clear of what comes before and after it, in 1/32 spaces.
constexpr int16_t kSpaceBefore = 32;
constexpr int kSpaceAfter = 4;

// What "PartClefOmitRule" says about clefs in parts that leave clefs out.
enum PartClefOmitRule : int32_t { OmitPartClefs, OmitAllChanges };

} // namespace

Clef::Clef(ClefStyle* style, int16_t position, const PartSelection& madeFor)
    : PartEnableable(madeFor, position), styles_(style) {
    // A clef made in a part is kept both as the score's style and as that part's own.
    if (madeFor.part != kFullScore) styles_.Override(madeFor.part) = style;
}

void Clef::CountStyleUses(int delta) {
    // Only the sign of delta matters: above zero the styles are counted, otherwise not.
    ForEachStyle(styles_, [delta](auto& style) { style.SetCounted(delta > 0); });
}

bool Clef::GivePartStyle(int32_t part, ClefStyle* style) {
    // A part that has its own style keeps it, and false tells the caller so.
    if (styles_.HasOverride(part)) return false;
    styles_.Override(part) = style;
    return true;
}

void Clef::SetNotRepeatedAtSystemStart(bool on) {
    flags_ = on ? flags_ | kNotRepeated : flags_ & ~kNotRepeated;
}

void Clef::SetFlags(uint8_t flags, const BarEditContext& context) {
    if (flags == flags_) return;
    // The old value must be recorded before it is overwritten. Undo comes back through here from
    // ApplyPlainUndoValue, so the value it replaces is recorded in turn.
    RecordProperty(*this, kFlagsId, flags_, context);
    flags_ = flags;
    // Parts may leave it out now, or show it.
    if (GetBar()) GetBar()->GetStave().InvalidateStates(GetBar()->GetIndex());
}

void Clef::SetPartClefFlag(bool on, const BarEditContext& context) {
    SetFlags(on ? flags_ | kPartClef : flags_ & ~kPartClef, context);
}

bool Clef::IsEnabledInPart(const PartSelection& part, const MusicOptions& rules,
                           int barIndex) const {
    const bool enabled = Enabled().Get(part);
    // The omit rules touch only parts that ask for it, and never a clef in bar 0.
    if (!enabled || part.part == kFullScore || barIndex == 0 || !rules.GetOmitClefsInPart(part))
        return enabled;
    switch (rules.GetPartClefOmitRule(part)) {
    case OmitPartClefs:
        return !HasPartClefFlag();
    case OmitAllChanges:
        return false;
    default:
        return true;
    }
}

PartIdSet Clef::PartsWithValues() const {
    PartIdSet parts{kFullScore};
    AddParts(parts, styles_);
    return parts;
}

void Clef::TakeValues(const PartEnableable& other, int32_t part) {
    ClefStyle* const style = static_cast<const Clef&>(other).styles_.Get(part);
    if (!style) return;
    styles_.Override(part) = style;
}

void Clef::RemapStyles(const StyleMapper& mapper) {
    ForEachStyle(styles_, [&](auto& style) { style = mapper.MapClefStyle(style); });
}

bool Clef::GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                     int16_t& right) const {
    left = right = 0;
    const ClefStyle* const style = GetClefStyle(part);
    const MusicOptions* const rules = state.GetEngravingRules();
    // A clef that is not seen takes no room, yet the answer is still true, with both sides 0.
    if (!IsEnabledAt(state) || IsHiddenIn(part) || !style || !style->GetSymbol() || !rules ||
        IsSeenAtNextSection(part, rules))
        return true;
    const int size = CueSize | (state.IsSmall() ? SmallStaveSize : 0);
    left = -kSpaceBefore;
    // With a scaled width of 60 the extent runs from -32 to 64.
    right = static_cast<int16_t>(rules->ScaleForSize(part, style->GetSymbol()->Width(part), size) +
                                 kSpaceAfter);
    return true;
}

void Clef::Enter(StaveState& state) const {
    state.SetClef(this, state.GetBarIndex());
}

void Clef::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    // A clef that is off must not reach Enter, or it would take effect on what follows. One left
    // to the next section is not drawn by DrawClef but still enters the state.
    if (!IsEnabledAt(state)) return;
    Item::DrawOnStave(x, painter, state);
    const PartSelection& part = painter.GetPart();
    if (!IsLeftToNextSection(part)) DrawClef(x, painter, GetClefStyle(part), {.item = this}, true);
    Enter(state);
}

void DrawClef(int x, MusicPainter& painter, const ClefStyle* style, const DrawRequest& request,
              bool small) {
    if (!style || !style->GetSymbol()) return;
    if (!small) return painter.DrawSymbol(request, *style->GetSymbol(), {x, 0});

    // The symbol shrinks towards the middle line: its own line stays where it is.
    const int centre = style->CentrePos * kHalfSpace;
    painter.AdvanceYOrigin(centre);
    painter.AddSizeBits(CueSize);
    // Where the centre lies in the smaller symbol. With centre 32 and a size of three quarters it
    // is 24; drawing 24 below the raised origin brings that point back to 32.
    const int shrunk =
        painter.GetEngravingRules()->ScaleForSize(painter.GetPart(), centre, CueSize);
    painter.DrawSymbol(request, *style->GetSymbol(), {x, -shrunk});
    painter.ClearSizeBits();
    painter.AdvanceYOrigin(-centre);
}

void Clef::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                               const BarEditContext& context) {
    if (id == kFlagsId) return SetFlags(static_cast<uint8_t>(value.AsInt()), context);
    PartEnableable::ApplyPlainUndoValue(id, value, context);
}

void Clef::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    WritePartStyles<ScoreList::ClefStyles>(stream, u"ClefStyle", styles_);
    stream.UInt8(u"Flags", flags_ | (IsHiddenInScore() ? 0 : kShown));
    stream.SizedSection([&] { WriteEnabled(stream); });
}

void Clef::Read(ScoreInStream& stream) {
    Item::Read(stream);
    const StyleTable<ClefStyle>& table = stream.GetMusic()->GetHouseStyle().ClefStyles();
    // Files before 14.0 hold one style reference, so their clefs start without styles for single
    // parts.
    if (stream.IsFrom(14, 0))
        ReadPartStyles<ScoreList::ClefStyles>(stream, u"ClefStyle", table, styles_);
    else
        styles_ = PartStyles<ClefStyle>(stream.ReadClefStyleReference(u"ClefStyle"));

    stream.UInt8(u"Flags", flags_);
    // This must come before the mask below, which drops kShown from flags_. For files before 3.8
    // the mask drops kNotRepeated as well.
    if (!stream.IsFrom(2, 10) && !(flags_ & kShown)) HideOnReading();
    flags_ &= stream.IsFrom(3, 8) ? kNotRepeated | kPartClef : kPartClef;
    stream.SizedSection([&] {
        if (stream.IsFrom(14, 0)) stream.PerPart(u"Enabled", enabled_);
    });
}
