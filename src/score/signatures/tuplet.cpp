/*
 * Holds a tuplet's ratio, length, text and look, and packs its bracket mode, number format, fixed
 * span and automatic position into one byte of flags. Edits to that byte all pass through
 * SetFlags, which records the old value for undo and rebuilds the text when the format changes.
 * The layout reports beaming and calls ChooseSide, whose results are kept in mutable members for
 * ShowsBracket and the drawing. The length in the bar and the drawn duration are separate values:
 * ChooseSpan derives the second from the first.
 */
#include "score/signatures/tuplet.h"

#include "score/bars/bar.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/duration.h"
#include "score/options/music_options.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_state.h"
#include "score/stream/part_map_stream.h"
#include "score/text/score_text_source.h"
#include "score/undo/set_property.h"

#include <algorithm>

namespace {

enum UndoId : int32_t { kFlagsId = TypeCode::Tuplet * 1000, kTextStyleId, kFlippedId };

// "TupletPosWithBracket" and its twin
enum SideRule : int32_t { Above, Below, AtHeads, AtStems };

} // namespace

Tuplet::Tuplet(int16_t position, uint8_t voices, int left, int right, int unit, LineStyle* style,
               TextStyle* textStyle)
    : Line(position, voices, 0, style), length_(static_cast<int16_t>(right * unit)),
      unit_(static_cast<int16_t>(unit)), left_(static_cast<uint8_t>(left)),
      right_(static_cast<uint8_t>(right)),
      flags_(static_cast<uint8_t>(BracketMode::Automatic) |
             static_cast<uint8_t>(NumberFormat::Left) << kFormatShift | kAutoPosition),
      text_(String(), textStyle) {
    // Needs the length, the left number and the flags, so it can't run before they are set. Line
    // gets the duration 0 until then.
    UpdateSpan();
    BuildText();
}

// From the first note to the start of the last one, or to the end.
int Tuplet::ChooseSpan(bool isFixed) const {
    // With 3 in the time of 2 and unit 128 the length is 256: a fixed span gives 255, otherwise
    // 256 * 2 / 3 = 170, the start of the third note. The maximum keeps a left number of 0 from
    // dividing by zero.
    return isFixed ? length_ - 1 : length_ * (left_ - 1) / std::max<int>(left_, 1);
}

void Tuplet::UpdateSpan() {
    SetDurationRaw(ChooseSpan(HasFixedSpan()));
}

void Tuplet::StoreLength(int length) {
    // Takes no edit context and so records nothing for undo.
    length_ = static_cast<int16_t>(length);
    UpdateSpan();
}

TupletSpan Tuplet::GetSpan() const {
    return {.position = Position(),
            .end = static_cast<int16_t>(GetEndPosition()),
            .left = left_,
            .right = right_,
            .unit = static_cast<uint16_t>(unit_),
            .tuplet = const_cast<Tuplet*>(this)};
}

Tuplet::BracketMode Tuplet::GetBracketMode() const {
    const int mode = flags_ & kBracketMask;
    // Two bits can hold 3, which is no mode and counts as None.
    return mode > static_cast<int>(BracketMode::Automatic) ? BracketMode::None
                                                           : static_cast<BracketMode>(mode);
}

Tuplet::NumberFormat Tuplet::GetNumberFormat() const {
    const int format = (flags_ & kFormatMask) >> kFormatShift;
    // Three bits reach up to 7; whatever lies above Fixed counts as Fixed.
    return static_cast<NumberFormat>(std::min(format, static_cast<int>(NumberFormat::Fixed)));
}

void Tuplet::BuildText() {
    const NumberFormat format = GetNumberFormat();
    // A fixed text stays as it is. The format None still gets its number here, but DrawPiece
    // leaves it out.
    if (format == NumberFormat::Fixed) return;
    String text(left_);
    if (format == NumberFormat::Ratio || format == NumberFormat::RatioAndNote)
        text += u":" + String(right_);
    text_.SetText(text);
    if (format != NumberFormat::RatioAndNote) return;
    text_.AppendText(u" ");
    // Letters stand for notes in the font for music in texts.
    if (const Bar* const bar = GetBar())
        text_.AppendFontCodes(bar->GetStave().GetMusic().GetTextSource().GetMusicTextFont());
    text_.AppendText(DurationToText(unit_, DurationTextForm::FirstLetterWithDot));
}

void Tuplet::SetFlags(uint8_t flags, const BarEditContext& context) {
    if (flags == flags_) return;
    // Recorded before the change, so that undo finds the old value. Undo comes back through this
    // method, which then records the value it replaces.
    RecordProperty(*this, kFlagsId, flags_, context);
    const bool changesText = (flags ^ flags_) & kFormatMask;
    flags_ = flags;
    if (changesText) BuildText();
}

void Tuplet::SetBracketMode(BracketMode mode, const BarEditContext& context) {
    SetFlags((flags_ & ~kBracketMask) | static_cast<uint8_t>(mode), context);
}

void Tuplet::SetNumberFormat(NumberFormat format, const BarEditContext& context) {
    SetFlags((flags_ & ~kFormatMask) | static_cast<uint8_t>(format) << kFormatShift, context);
}

void Tuplet::SetFixedSpan(bool on, const BarEditContext& context) {
    if (on == HasFixedSpan()) return;
    // SetFlags doesn't touch the duration, so both have to change here. The flag still has its old
    // value at this point, which is why ChooseSpan is told the new one.
    SetDuration(ChooseSpan(on), context);
    SetFlag(kFixedSpan, on, context);
}

void Tuplet::SetAutoPosition(bool on, const BarEditContext& context) {
    SetFlag(kAutoPosition, on, context);
}

void Tuplet::SetTextStyle(TextStyle* style, const BarEditContext& context) {
    if (style == text_.GetTextStyle()) return;
    RecordProperty(*this, kTextStyleId, text_, context);
    text_.SetTextStyle(style);
}

void Tuplet::SetFlipped(bool flipped, const BarEditContext& context) {
    if (!ChangesPartValue(flipped_, flipped, context)) return;
    StorePartValue(*this, flipped_, flipped, kFlippedId, context);
}

bool Tuplet::FlipParts(const BitMask192&, const BarEditContext& context) {
    // The side is up to the rules only while the position is automatic; otherwise there is nothing
    // to flip, and false tells the caller so.
    if (!IsAutoPositioned()) return false;
    SetFlipped(!flipped_.Get(context), context);
    return true;
}

bool Tuplet::ShowsBracket() const {
    // In automatic mode the answer rests on SetBeamed and ChooseSide, so it holds only after the
    // layout has called them.
    const BracketMode mode = GetBracketMode();
    return mode == BracketMode::Always ||
           (mode == BracketMode::Automatic && (!beamed_ || isAtHeads_));
}

bool Tuplet::ChooseSide(bool stemsUp, std::optional<bool> isUpper, const MusicOptions& rules,
                        const PartSelection& part) const {
    // ShowsBracket can't be asked here, since it looks at `isAtHeads_`, which is only set further
    // down.
    const bool hasBracket = GetBracketMode() == BracketMode::Always ||
                            (GetBracketMode() == BracketMode::Automatic && !beamed_);
    const int32_t rule = isUpper      ? (*isUpper ? Above : Below)
                         : hasBracket ? rules.GetTupletPosWithBracket()
                                      : rules.GetTupletPosWithoutBracket();
    // Heads lie below when stems go up. For an upper voice with stems up the rule is Above, so the
    // tuplet is not at the heads and ends up above; flipped, it goes to the heads and thus below.
    const bool atHeads =
        rule == AtHeads || (rule == Above && !stemsUp) || (rule == Below && stemsUp);
    // One pair of members serves all parts, so they hold the result for the part that was asked
    // last.
    isAtHeads_ = atHeads != flipped_.Get(part);
    placedAbove_ = isAtHeads_ != stemsUp;
    return placedAbove_;
}

void Tuplet::ApplyToTuplets(TupletList& tuplets, uint8_t voice) const {
    Line::ApplyToTuplets(tuplets, voice);
    // `Voices` has to match exactly: a tuplet set for several voices is not added for one of them.
    if (Voices() == voice) tuplets.Add(GetSpan());
}

void Tuplet::ApplyToState(StaveState& state, int barIndex) const {
    Line::ApplyToState(state, barIndex);
    state.AddTuplet(GetSpan(), Voices());
}

void Tuplet::RemapStyles(const StyleMapper& mapper) {
    Line::RemapStyles(mapper);
    text_.RebindStyle(mapper);
}

void Tuplet::CountStyleUses(int delta) {
    Line::CountStyleUses(delta);
    // The text has a style of its own beside that of the line; only the direction of the count is
    // passed on.
    text_.CountStyleUse(delta > 0);
}

void Tuplet::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                 const BarEditContext& context) {
    switch (id) {
    case kFlagsId:
        return SetFlags(static_cast<uint8_t>(value.AsInt()), context);
    case kTextStyleId:
        // The whole text was recorded, but just its style is taken back.
        return SetTextStyle(value.AsRecord<StyledString>().GetTextStyle(), context);
    default:
        return Line::ApplyPlainUndoValue(id, value, context);
    }
}

void Tuplet::ApplyUndoValue(int32_t id, const PropertyValue& value, const BarEditContext& context) {
    if (id == kFlippedId) return SetFlipped(value.AsBool(), context);
    Line::ApplyUndoValue(id, value, context);
}

void Tuplet::ResetPosition(const BitMask192& selected, const StaveState& state,
                           const BarEditContext& context, bool horizontal, bool vertical) {
    Line::ResetPosition(selected, state, context, horizontal, vertical);
    // When `context.clear` is set the flag is left alone, while the flip is taken back in both
    // cases.
    if (!context.clear) SetAutoPosition(true, context);
    SetFlipped(false, context);
}

void Tuplet::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Line::ResetDesign(selected, context);
    SetFlipped(false, context);
}

bool Tuplet::DiffersInParts(const PartSelection& part, const Music& music, int index) const {
    // The full score differs as soon as a part that hasn't been removed has its own flip; a part
    // looks at its own entry alone.
    const bool differs = part.part == kFullScore
                             ? flipped_.HasOverrideOutside(music.GetParts().GetRemovedPartIds())
                             : flipped_.HasOverride(part.part);
    return differs || Line::DiffersInParts(part, music, index);
}

ItemTypeSet Tuplet::GetUserPropertyIds() const {
    return Line::GetUserPropertyIds().Union(
        {UserProperty::TupletFormat, UserProperty::TupletBracket, UserProperty::TupletFixedSpan});
}

ItemCreateSpec Tuplet::GetUserProperty(int id, const PartSelection& part) const {
    switch (id) {
    case UserProperty::TupletFormat:
        return ItemCreateSpec::FromInteger(id, static_cast<int32_t>(GetNumberFormat()));
    case UserProperty::TupletBracket:
        return ItemCreateSpec::FromInteger(id, static_cast<int32_t>(GetBracketMode()));
    case UserProperty::TupletFixedSpan:
        return ItemCreateSpec::FromSwitches(id, HasFixedSpan());
    default:
        return Line::GetUserProperty(id, part);
    }
}

void Tuplet::SetUserProperty(const ItemCreateSpec& value, const BarEditContext& context) {
    if (value.IsEmpty()) return;
    switch (value.Id()) {
    case UserProperty::TupletFormat:
        // Cut to three bits, so that a larger number can't spill into the flag for the fixed span.
        return SetNumberFormat(static_cast<NumberFormat>(value.AsInt() & 7), context);
    case UserProperty::TupletBracket:
        return SetBracketMode(static_cast<BracketMode>(value.AsInt() & kBracketMask), context);
    case UserProperty::TupletFixedSpan:
        return SetFixedSpan(value.AsBool(), context);
    default:
        return Line::SetUserProperty(value, context);
    }
}

void Tuplet::Serialize(ScoreOutStream& stream) const {
    Line::Serialize(stream);
    stream.Record(u"Text", text_);
    stream.Int16(u"Unit", unit_);
    stream.UInt8(u"Left", left_);
    stream.UInt8(u"Right", right_);
    // The top bit carries the flip of the full score; those of the parts follow in the section.
    stream.UInt8(u"Flags", flags_ | (flipped_.Default() ? kStoredFlip : 0));
    stream.Int16(u"TupletLength", length_);
    stream.SizedSection([&] { stream.PerPart(u"TupletFlipped", flipped_); });
}

void Tuplet::Read(ScoreInStream& stream) {
    Line::Read(stream);
    stream.Record(u"Text", text_);
    stream.Int16(u"Unit", unit_);
    stream.UInt8(u"Left", left_);
    stream.UInt8(u"Right", right_);
    stream.UInt8(u"Flags", flags_);
    // The flip has to be taken out before the old layout of the flags is shifted, as the mask
    // there drops the top bit. It is then cleared in memory, or Serialize would go on writing it
    // after the tuplet is flipped back.
    flipped_ = PartMap<bool>((flags_ & kStoredFlip) != 0);
    flags_ &= ~kStoredFlip;
    // The first versions had one bit less for the bracket.
    if (!stream.IsFrom(2, 5)) flags_ = (((flags_ & 0xFE) << 1) | (flags_ & 1)) & 0x3F;
    if (left_ == 0 || right_ == 0) left_ = right_ = 1;
    unit_ = std::max<int16_t>(unit_, 1);
    // Starts at 0 so that a missing or unusable length shows, and is then worked out from the
    // ratio: 2 * 128 = 256.
    length_ = 0;
    stream.Int16(u"TupletLength", length_);
    if (length_ <= 0) length_ = static_cast<int16_t>(right_ * unit_);
    stream.SizedSection([&] {
        if (stream.IsFrom(27, 21)) stream.PerPart(u"TupletFlipped", flipped_);
    });
}
