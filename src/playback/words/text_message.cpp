/*
 * Turns the MIDI orders in a score text into TextMessage records and writes such records back as
 * text. ReadTextMessages moves one Reader through the text: a letter from kLetters sets the kind
 * of message and the form of its arguments, and ReadArguments then takes the numbers behind it.
 * ToText uses the same table in the other direction. The Reader's position is shared by all these
 * steps, so whatever one step consumes is gone for the next.
 */
#include "playback/words/text_message.h"

#include <algorithm>
#include <optional>

namespace {

using Kind = TextMessage::Kind;

constexpr int kMaxDataByte = 127;
constexpr int kMaxByte = 255;
constexpr int kMaxNumber = 0xffffff; // longer numbers stop counting here

// The form of the numbers behind a letter. One, Two and OneOrTwo take values up to 127, Bytes
// takes one or more up to 255, and AnyNumber takes a single number without a range check.
enum class Arguments { One, Two, OneOrTwo, AnyNumber, Program, ProgramFrom1, Bytes };

struct Letter {
    WChar letter;
    Kind kind;
    Arguments arguments;
};
// Upper and lower case differ: "A" and "a" are two kinds of message. Program has two rows, and "P"
// must stay before "p", because ToText takes the first row of a kind and writes a program that
// counts from 0.
constexpr Letter kLetters[] = {{u'A', Kind::ChannelPressure, Arguments::One},
                               {u'B', Kind::PitchBend, Arguments::Two},
                               {u'C', Kind::Controller, Arguments::Two},
                               {u'D', Kind::Data, Arguments::Bytes},
                               {u'N', Kind::NoteOn, Arguments::Two},
                               {u'O', Kind::NoteOff, Arguments::OneOrTwo},
                               {u'P', Kind::Program, Arguments::Program},
                               {u'p', Kind::Program, Arguments::ProgramFrom1},
                               {u'S', Kind::SystemExclusive, Arguments::Bytes},
                               {u'T', Kind::Tempo, Arguments::AnyNumber},
                               {u'X', Kind::RawData, Arguments::Bytes},
                               {u'a', Kind::KeyPressure, Arguments::Two}};

int DigitValue(WChar unit) {
    if (unit >= u'0' && unit <= u'9') return unit - u'0';
    if (unit >= u'a' && unit <= u'f') return unit - u'a' + 10;
    if (unit >= u'A' && unit <= u'F') return unit - u'A' + 10;
    // Larger than any base, so that the loop in ReadNumber stops at whatever is no digit.
    return kMaxByte;
}

class Reader {
public:
    Reader(const String& text, int position) : text_(text), position_(position) {}

    bool IsAtEnd() const { return position_ >= text_.Length(); }
    WChar Take() { return text_.At(position_++); }
    void SkipSpaces() {
        while (text_.At(position_) == u' ')
            ++position_;
    }

    // Decimal with an optional sign, or binary behind a "b" and hexadecimal behind an "h".
    std::optional<int> ReadNumber() {
        // Kept so that a prefix or sign without digits behind it can be given back.
        const int start = position_;
        SkipSpaces();
        int base = 10;
        bool isNegative = false;
        switch (text_.At(position_)) {
        case u'b':
            base = 2;
            ++position_;
            break;
        case u'h':
            base = 16;
            ++position_;
            break;
        case u'-':
            isNegative = true;
            [[fallthrough]];
        case u'+':
            ++position_;
            break;
        }
        const int firstDigit = position_;
        int value = 0;
        // The limit holds after each digit, so the product cannot overflow an int: even in base 16
        // it stays below 2^28. In hexadecimal the letters A to F count as digits, so a message
        // letter such as "C" needs a space before it there.
        for (; DigitValue(text_.At(position_)) < base; ++position_)
            value = std::min(value * base + DigitValue(text_.At(position_)), kMaxNumber);
        if (position_ == firstDigit) {
            position_ = start;
            return std::nullopt;
        }
        // Spaces behind a number are taken too, so that a separator is found after them, as in "64
        // , 127".
        SkipSpaces();
        return isNegative ? -value : value;
    }

    // Numbers with one of the separators between them.
    std::vector<int> ReadNumbers(const String& separators) {
        std::vector<int> numbers;
        // Ends at the first thing that is no number. A separator at the very end does no harm:
        // "1,2," gives 1 and 2.
        while (const std::optional<int> number = ReadNumber()) {
            numbers.push_back(*number);
            if (IsAtEnd() || separators.FindFirst(text_.At(position_)) < 0) break;
            ++position_;
        }
        return numbers;
    }

private:
    const String& text_;
    int position_;
};

// True for an empty list, so callers check the count themselves.
bool AreAllWithin(const std::vector<int>& numbers, int most) {
    return std::all_of(numbers.begin(), numbers.end(),
                       [&](int number) { return number >= 0 && number <= most; });
}

uint8_t DataByteOrNone(int value) {
    return value >= 0 && value <= kMaxDataByte ? static_cast<uint8_t>(value) : MIDIPatch::kNoBank;
}

// A bank can be one number or two; large ones hold both halves.
bool StorePatch(const std::vector<int>& numbers, bool countsFrom1, TextMessage& message) {
    // The program comes last: "5" is a program alone, "300,5" has a bank before it, and "2,44,5"
    // has the two halves of the bank.
    if (numbers.empty() || numbers.size() > 3) return false;
    // Counting from 1, "p1" gives 0 and "p128" gives 127. "p0" gives 0 as well, since only numbers
    // above 0 are lowered.
    const int program = numbers.back() - (countsFrom1 && numbers.back() > 0 ? 1 : 0);
    if (program < 0 || program > kMaxDataByte) return false;
    message.patch.program = static_cast<uint8_t>(program);
    if (numbers.size() == 1) return true;
    const int low = numbers[numbers.size() - 2];
    // A single bank number is split into 7-bit halves: 300 gives 300 >> 7 = 2 here and 300 & 127 =
    // 44 below. A bank up to 127 gets a high half of 0.
    const int high = numbers.size() == 3 ? numbers[0] : low >> 7;
    // A half that is out of range becomes kNoBank and does not reject the message, unlike a
    // program that is out of range.
    message.patch.bankHigh = DataByteOrNone(high);
    message.patch.bankLow = DataByteOrNone(low > kMaxDataByte ? low & kMaxDataByte : low);
    return true;
}

bool ReadArguments(Reader& reader, Arguments arguments, TextMessage& message) {
    const bool isProgram = arguments == Arguments::Program || arguments == Arguments::ProgramFrom1;
    const std::vector<int> numbers = reader.ReadNumbers(isProgram ? u",/" : u",");
    const size_t count = numbers.size();
    if (isProgram) return StorePatch(numbers, arguments == Arguments::ProgramFrom1, message);
    if (arguments == Arguments::Bytes) {
        // Values above 255 are cut here, but then the next line returns false and the caller drops
        // the message.
        message.bytes.assign(numbers.begin(), numbers.end());
        return count > 0 && AreAllWithin(numbers, kMaxByte);
    }
    if (arguments != Arguments::AnyNumber && !AreAllWithin(numbers, kMaxDataByte)) return false;
    const bool takesOne = arguments != Arguments::Two;
    const bool takesTwo = arguments == Arguments::Two || arguments == Arguments::OneOrTwo;
    // This also rejects an empty list, so numbers[0] exists below.
    if (!(takesOne && count == 1) && !(takesTwo && count == 2)) return false;
    message.first = numbers[0];
    if (count == 2) message.second = numbers[1];
    return true;
}

// The spaces do not hinder reading the text again, as ReadNumber skips them.
String JoinBytes(const std::vector<uint8_t>& bytes) {
    String text;
    for (const uint8_t byte : bytes) {
        if (text.IsNotEmpty()) text += u", ";
        text += String(int{byte});
    }
    return text;
}

} // namespace

std::vector<TextMessage> ReadTextMessages(const String& text) {
    std::vector<TextMessage> messages;
    const int start = text.FindFirst(u'~');
    if (start < 0) return messages;

    // Starts on the tilde itself, which is no letter of the table and is skipped like other
    // unknown characters. One tilde is therefore enough for several messages: "~C64,127 N60,100"
    // gives two.
    Reader reader(text, start);
    while (!reader.IsAtEnd()) {
        const WChar unit = reader.Take();
        const auto letter = std::find_if(std::begin(kLetters), std::end(kLetters),
                                         [&](const Letter& row) { return row.letter == unit; });
        if (letter == std::end(kLetters)) continue;
        TextMessage message{.kind = letter->kind};
        // After a failure the numbers already read stay consumed, and the search for a letter goes
        // on behind them.
        if (ReadArguments(reader, letter->arguments, message)) messages.push_back(message);
    }
    return messages;
}

String TextMessage::ToText() const {
    // There is a row for each Kind, so the search finds one.
    const auto letter = std::find_if(std::begin(kLetters), std::end(kLetters),
                                     [&](const Letter& row) { return row.kind == kind; });
    const String head = u"~" + String(letter->letter) + u" ";
    if (letter->arguments == Arguments::Bytes)
        return bytes.empty() ? String() : head + JoinBytes(bytes);
    if (kind == Kind::Program) return head + String(int{patch.program});
    return head + String(first) + (second < 0 ? String() : u"," + String(second));
}
