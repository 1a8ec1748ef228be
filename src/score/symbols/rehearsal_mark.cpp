/*
 * Turns the number of a rehearsal mark into its text and back, and draws, stores and resets the
 * marks. A mark that counts on does not know its own number: the system stave works it out when it
 * is drawn, and the style in the engraving rules then decides between letters, numbers and bar
 * numbers. Heights and visibility are kept for each place in the system by positions_, which is
 * asked before the base class about undo and differences between parts.
 */
#include "score/symbols/rehearsal_mark.h"

#include "core/text/text.h"
#include "score/bars/bar.h"
#include "score/bars/system_places.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/system_stave.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"
#include "score/text/styled_string.h"

namespace {

constexpr int kLetters = 26;
// Limits only the stored number of marks that count on, which GetNumber ignores anyway.
constexpr int32_t kHighestConsecutive = 10000;
constexpr int kLongestText = 64; // numbers of damaged files can be anything
// Keeps the result of ReadMark within 32 bits: "Z999999" gives 999999 * 26 + 25 = 25999999.
constexpr int kMostDigits = 6;

constexpr bool IsDigit(WChar c) {
    return c >= u'0' && c <= u'9';
}

// 0 to 25, in either case; -1 for other signs.
constexpr int LetterOf(WChar c) {
    if (c >= u'a' && c <= u'z') return c - u'a';
    return c >= u'A' && c <= u'Z' ? c - u'A' : -1;
}

} // namespace

RehearsalMark::RehearsalMark(int16_t position, int32_t mark, bool consecutive)
    : Item(position), mark_(mark), consecutive_(consecutive) {}

// Numbers count from 0. 27 gives "BB" with repeated letters (27 % 26 = 1 is B, in round 1), "B1"
// with letters and numbers, and "28" as a number.
String FormatMark(int32_t style, int barNumber, int32_t number) {
    if (style == BarNumbers) return String(barNumber);
    // Adds in 64 bits, as the highest 32-bit number would overflow.
    if (style == Numbers) return String::FromInt(int64_t{number} + 1);
    // A negative number would give a negative remainder and so a sign before "A".
    if (number < 0 || (style != RepeatedLetters && style != LettersWithNumbers)) return String();
    const auto letter = static_cast<WChar>(u'A' + number % kLetters);
    const int round = number / kLetters;
    if (style == RepeatedLetters) return String(letter, std::min(round + 1, kLongestText));
    return round == 0 ? String(letter) : letter + String(round);
}

std::optional<int32_t> ReadMark(const String& text) {
    const int length = text.Length();
    if (length == 0) return std::nullopt;
    const int letter = LetterOf(text.At(0));
    // Digits begin at once or behind a single letter. A letter alone has none and counts as
    // repeated once.
    const int firstDigit = letter < 0 ? 0 : 1;
    bool isNumber = length > firstDigit && length - firstDigit <= kMostDigits;
    bool isRepeated = letter >= 0;
    for (int i = firstDigit; i < length; ++i) {
        isNumber = isNumber && IsDigit(text.At(static_cast<unsigned>(i)));
        isRepeated = isRepeated && LetterOf(text.At(static_cast<unsigned>(i))) == letter;
    }
    // "BB" is (2 - 1) * 26 + 1 = 27, the number that FormatMark writes as "BB".
    if (isRepeated) return (length - 1) * kLetters + letter;
    if (!isNumber) return std::nullopt;
    const int number = text.Mid(static_cast<unsigned>(firstDigit)).ToInt();
    // "c2" is 2 * 26 + 2 = 54, which comes back as "C2". Plain numbers count from 1 for the user,
    // so "14" is 13 and "0" is no mark.
    if (letter >= 0) return number * kLetters + letter;
    return number > 0 ? std::optional(number - 1) : std::nullopt;
}

void RehearsalMark::DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const {
    const Music& music = *painter.GetMusic();
    const SystemStave& stave = music.GetSystemStave();
    const String text =
        FormatMark(music.GetEngravingRules().GetRehearsalMarksStyle(),
                   stave.GetBarNumber(state.GetBarIndex()), stave.GetRehearsalMarkNumber(*this));
    if (text.IsEmpty()) return;
    TextStyle* const style =
        music.GetHouseStyle().TextStyles().Find(StyleIds::TextSystemRehearsalmarks);
    if (!style) return;
    DrawSystemText(StyledString(text, style), positions_, x, style->GetAlignment(), {.item = this},
                   painter, state);
}

void RehearsalMark::ApplyUndoValue(int32_t id, const PropertyValue& value,
                                   const BarEditContext& context) {
    if (!positions_.ApplyUndoValue(*this, id, value, context))
        Item::ApplyUndoValue(id, value, context);
}

void RehearsalMark::ResetPosition(const BitMask192& selected, const StaveState& state,
                                  const BarEditContext& context, bool horizontal, bool vertical) {
    // The sideways default needs the engraving rules, while the height goes back to 0 without
    // them, in the selected places.
    if (horizontal && state.GetEngravingRules())
        SetDx(DefaultDx(context, *state.GetEngravingRules()), context);
    if (vertical && !context.clear) positions_.SetDyByMask(*this, 0, selected, context);
}

void RehearsalMark::ResetDesign(const BitMask192& selected, const BarEditContext& context) {
    Item::ResetDesign(selected, context);
    positions_.ShowAll(*this, context);
}

bool RehearsalMark::DiffersInParts(const PartSelection& part, const Music& music, int index) const {
    return positions_.DiffersInParts(part.part, music.GetParts().GetRemovedPartIds()) ||
           Item::DiffersInParts(part, music, index);
}

// Read takes the same fields in the same order, down to the empty section at the end, so the two
// have to change together.
void RehearsalMark::Serialize(ScoreOutStream& stream) const {
    Item::Serialize(stream);
    positions_.Write(stream);
    stream.Int32(u"Mark", mark_);
    stream.Bool(u"Consecutive", consecutive_);
    stream.SizedSection([] {});
}

void RehearsalMark::Read(ScoreInStream& stream) {
    Item::Read(stream);
    positions_.Read(stream);
    stream.Int32(u"Mark", mark_);
    stream.Bool(u"Consecutive", consecutive_);
    // Marks with a number of their own keep whatever the file says, so FormatMark has to cope with
    // any value.
    if (consecutive_ && (mark_ < 0 || mark_ > kHighestConsecutive)) mark_ = 0;
    stream.SizedSection([] {});
}
