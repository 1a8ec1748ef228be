/*
 * Holds a metre in several forms that must agree: the numbers as stored, the beam groups, and the
 * Meter computed from both. Store derives the numbers and the Meter, and reads the groups, so
 * these have to be set before it is called. Reading repairs the numbers first, then fits the
 * groups to them, and calls Store last. The text is kept separately and is not derived again on
 * reading.
 */
#include "score/signatures/time_signature.h"

#include "score/bars/changed_bars.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/undo/set_property.h"

#include <algorithm>
#include <bit>

namespace {

constexpr int32_t kFlagsId = TypeCode::TimeSignature * 1000;

constexpr int kShortestLogUnit = 3; // a 128th note

// Of old files.
constexpr uint8_t kUnusedFlag = 2;
constexpr uint8_t kFromFirstVersions = 4;

// A symbol is a single character, for which the two numbers are ignored.
String TextOfSymbol(uint16_t symbol, int top, int denominator) {
    constexpr WChar commonTime = 60;
    constexpr WChar cutTime = 61;
    if (symbol == TimeSignature::CommonTime) return String(commonTime);
    if (symbol == TimeSignature::CutTime) return String(cutTime);
    return TimeSignature::MakeStackedText(String(top), String(denominator));
}

} // namespace

TimeSignature::TimeSignature(int top, int denominator, Symbol symbol)
    : TimeSignature(BeamGroups(top, denominator), TextOfSymbol(symbol, top, denominator), symbol) {}

TimeSignature::TimeSignature(const BeamGroups& groups, const String& text, Symbol symbol)
    : Item(kBarStart), symbol_(symbol), flags_(kDrawnBySystem), text_(text), groups_(groups) {
    Store(groups.Top(), groups.Bottom());
}

void TimeSignature::Store(int top, int denominator) {
    const unsigned value = denominator > 0 ? static_cast<unsigned>(denominator) : 4;
    top_ = static_cast<uint8_t>(top);
    // Units are powers of two with 1024 to a whole note: for 8 the bit width is 4, so 10 + 1 - 4 =
    // 7 and the unit is 128. For 4 it is 8, hence 256.
    logUnitLength_ = static_cast<uint8_t>(kLogWholeNote + 1 - std::bit_width(value));
    meter_ = {top, denominator, {}};
    // Groups are listed for units shorter than a quarter, with one entry for each unit: 6/8 gets
    // six.
    if (GetUnitLength() >= kQuarterNote) return;
    for (int i = 0; i < top; ++i)
        meter_.groups.push_back(groups_.GroupSizeAt(i));
}

// The limits keep a bar below 32 whole notes: 63 halves and 126 quarters are both 32256 units.
// They also fit the 8 bits of top_.
int TimeSignature::MaxNumerator(int denominator) {
    if (denominator == 1) return 31;
    return denominator == 2 ? 63 : 126;
}

String TimeSignature::MakeStackedText(const String& top, const String& bottom) {
    // The separator is three characters, a backslash, an n and a backslash: a code of styled text,
    // not a line break.
    return top + u"\\n\\" + bottom;
}

void TimeSignature::SetDrawnBySystem(bool on, const BarEditContext& context) {
    // The other flag bits stay as they are.
    SetFlags(on ? flags_ | kDrawnBySystem : flags_ & ~kDrawnBySystem, context);
}

void TimeSignature::SetFlags(uint8_t flags, const BarEditContext& context) {
    if (flags == flags_) return;
    context.Changes().AddRedrawStave(context.bar);
    // While flags_ still has the old value, which undo needs.
    RecordProperty(*this, kFlagsId, flags_, context);
    flags_ = flags;
}

void TimeSignature::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                        const BarEditContext& context) {
    if (id == kFlagsId) return SetFlags(static_cast<uint8_t>(value.AsInt()), context);
    Item::ApplyPlainUndoValue(id, value, context);
}

void TimeSignature::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    stream.UInt8(u"Top", top_);
    stream.UInt8(u"LogUnitLength", logUnitLength_);
    stream.UInt16(u"BeatGroups", groups_.GetBeatGroupsMask());
    stream.UInt16(u"SymbolNum", symbol_);
    stream.Text(u"TimeSignatureString", text_);
    stream.UInt8(u"Flags", flags_);
    stream.SizedSection([&] { groups_.Write(stream); });
}

void TimeSignature::Read(ScoreInStream& stream) {
    Item::Read(stream);
    stream.UInt8(u"Top", top_);
    stream.UInt8(u"LogUnitLength", logUnitLength_);
    // Files of exactly 8.30 lack this field; reading it there would shift all that follows.
    const bool hasNoMask = stream.GetFileVersion() == FileVersion(8, 30);
    uint16_t mask = 0;
    if (!hasNoMask) stream.UInt16(u"BeatGroups", mask);
    stream.UInt16(u"SymbolNum", symbol_);
    stream.Text(u"TimeSignatureString", text_);
    stream.UInt8(u"Flags", flags_);
    if (!stream.IsFrom(0, 9)) flags_ |= kFromFirstVersions;
    flags_ &= ~kUnusedFlag;

    // Every bar takes its length from here: nonsense becomes common time.
    int top = top_;
    // Has to be known before GetDenominator is called, which would shift by a negative number for
    // a value above 10.
    const bool isKnownUnit = logUnitLength_ >= kShortestLogUnit && logUnitLength_ <= kLogWholeNote;
    int denominator = isKnownUnit ? GetDenominator() : 4;
    // A top of 130 over 4 exceeds 126 and becomes 4/4, as does a top of 0.
    if (!isKnownUnit || top == 0 || top > MaxNumerator(denominator)) top = denominator = 4;
    // A symbol overrules the stored numbers, so that sign and bar length agree.
    if (symbol_ == CommonTime) top = denominator = 4;
    if (symbol_ == CutTime) top = denominator = 2;

    // Default groups, which stay if the file is too old to have its own.
    groups_ = BeamGroups(top, denominator);
    stream.SizedSection([&] {
        if (stream.IsFrom(8, 33)) groups_.Read(stream);
    });
    // Groups stored for another metre, such as those of 6/8 in a bar of 3/4, are dropped.
    if (groups_.Top() != top || groups_.Bottom() != denominator)
        groups_ = BeamGroups(top, denominator);
    // After the check above, which could otherwise replace what the mask sets.
    if (!stream.IsFrom(8, 33) && !hasNoMask) groups_.SetFromBeatGroupsMask(mask);
    Store(top, denominator);
}
