/*
 * Builds, searches, converts and extends UTF-16 texts in counted buffers. One heap block holds the
 * StringBuffer head, the units and a closing zero; NewBuffer makes it for Allocate, Reserve and
 * MakeRoom. Appending writes in place only when the count is exactly 1, because a shared buffer or
 * a constant (count -1) must keep its units, and it sets the hash back to 0. Numbers pass through
 * arrays on the stack in both directions. Functions that answer a changed text hand back the same
 * buffer when there is nothing to change.
 */
#include "core/text/utf16_string.h"

#include <locale.h>

#include <algorithm>
#include <cfloat>
#include <charconv>
#include <climits>
#include <cstdlib>
#include <new>

#include "core/text/ansi_string.h"
#include "core/text/code_page.h"

namespace {

constexpr size_t BytesFor(int capacity) {
    return sizeof(StringBuffer) + (static_cast<size_t>(capacity) + 1) * sizeof(WChar);
}

// Memory comes in pieces of 16 bytes; the rest of the last one is room to grow.
int RoundedCapacity(int length) {
    // A piece holds 8 units, one of them the closing zero: lengths 1 to 7 get capacity 7, and
    // length 8 gets 15.
    constexpr int kUnitsInPiece = 16 / sizeof(WChar);
    return (length / kUnitsInPiece + 1) * kUnitsInPiece - 1;
}

// The count of 1 belongs to the caller, who still has to write the units before the zero. The
// capacity must not be less than the length.
StringBuffer* NewBuffer(int length, int capacity) {
    auto* buffer = static_cast<StringBuffer*>(::operator new(BytesFor(capacity)));
    *buffer = {1, 0, length, capacity};
    reinterpret_cast<WChar*>(buffer + 1)[length] = 0;
    return buffer;
}

// The start of a text as the 8-bit characters that from_chars takes.
struct NumberText {
    char text[400];
    const char* last = text;

    explicit NumberText(const String& source) {
        // from_chars skips no blanks and takes no plus sign, so both are passed over here. After a
        // plus a minus is refused: "+-5" leaves the text empty and reads as 0.
        const WChar* unit = source.begin();
        while (unit != source.end() && IsSpaceChar(*unit))
            ++unit;
        if (unit != source.end() && *unit == u'+') {
            ++unit;
            if (unit != source.end() && *unit == u'-') return;
        }
        char* out = text;
        // Stops at the first unit outside ASCII or after 399 characters. from_chars needs the end
        // pointer, strtod_l the closing zero.
        while (unit != source.end() && *unit < 0x80 && out != text + sizeof text - 1)
            *out++ = static_cast<char>(*unit++);
        *out = '\0';
        last = out;
    }
    bool IsNegative() const { return last != text && *text == '-'; }
    // Leaves out "inf" and "nan", which from_chars would take.
    bool StartsLikeNumber() const {
        const char* digit = text + IsNegative();
        return digit != last && (*digit == '.' || IsDigitChar(static_cast<WChar>(*digit)));
    }
};

} // namespace

void String::Free(StringBuffer* buffer) {
    ::operator delete(buffer);
}

// A length of 0 or less answers null and leaves the text as it was, so callers start from an empty
// one. The former buffer is released with `fresh`.
WChar* String::Allocate(int length) {
    if (length <= 0) return nullptr;
    String fresh;
    fresh.buffer_ = NewBuffer(length, RoundedCapacity(length));
    Swap(fresh);
    return Units();
}

String::String(TextRef text) : String() {
    if (WChar* units = Allocate(text.length))
        memcpy(units, text.units, text.length * sizeof(WChar));
}

String::String(const WChar* text) : String(TextRef(text)) {}

String::String(const WChar* text, int length)
    : String(length < 0 || !text ? TextRef(text) : TextRef(text, length)) {}

String::String(WChar unit, int count) : String() {
    WChar* units = Allocate(count);
    for (int i = 0; i < count; ++i)
        units[i] = unit;
}

String::String(const char* text, int codePage)
    : String(text ? DecodeText(text, static_cast<int>(strlen(text)), codePage) : String()) {}

String::String(const AnsiString& text, int codePage)
    : String(DecodeText(text.Chars(), text.Length(), codePage)) {}

void String::AssignDecimal(uint64_t magnitude, bool negative) {
    // The largest uint64_t has 20 digits, and a sign makes 21.
    WChar digits[24];
    WChar* first = digits + 24;
    // Digits come out lowest first and are written from the back. The loop runs at least once, so
    // that 0 gives "0".
    do {
        *--first = static_cast<WChar>(u'0' + magnitude % 10);
        magnitude /= 10;
    } while (magnitude);
    if (negative) *--first = u'-';
    *this = String(TextRef(first, static_cast<int>(digits + 24 - first)));
}

String::String(int value) : String(static_cast<long>(value)) {}
String::String(unsigned value) : String(static_cast<unsigned long>(value)) {}
String::String(long value) : String() {
    // Negating in unsigned arithmetic also works for the smallest long, whose own negation would
    // overflow. For -5 the bits are 2^64 - 5, and 0 - bits is 5.
    const uint64_t bits = static_cast<uint64_t>(value);
    AssignDecimal(value < 0 ? 0 - bits : bits, value < 0);
}
String::String(unsigned long value) : String() {
    AssignDecimal(value, false);
}

void String::AssignReal(const char* first, const char* last, bool trim) {
    // Without a point the zeros belong to the number: "100" stays, while "1.500" becomes "1.5" and
    // "2.00" becomes "2".
    if (trim && memchr(first, '.', last - first)) {
        while (last[-1] == '0')
            --last;
        if (last[-1] == '.') --last;
    }
    // Looks for a digit other than 0. Rounding can leave none: -0.04 with one decimal is "-0.0"
    // and becomes "0.0".
    const char* digit = first;
    while (digit != last && (*digit == '-' || *digit == '0' || *digit == '.'))
        ++digit;
    if (digit == last && *first == '-') ++first; // no "-0"
    WChar* units = Allocate(static_cast<int>(last - first));
    while (first != last)
        *units++ = static_cast<WChar>(*first++);
}

namespace {

constexpr int kMostDecimals = 60;
constexpr int kLongestReal = 320 + kMostDecimals; // 309 digits before the point, a sign, the point

template <typename Real>
char* WriteReal(char* text, Real value, int decimals) {
    // Infinity minus itself is not a number, and that equals nothing, so both cases fail the test
    // and are written as 0.
    if (!(value - value == 0)) value = 0; // not a number, or infinite
    if (decimals < 0) {
        // The shortest text that reads back as the same number, which can need all 1,074 places.
        const auto result =
            std::to_chars(text, text + kLongestReal, value, std::chars_format::fixed);
        if (result.ec == std::errc()) return result.ptr;
        decimals = kMostDecimals;
    }
    // With this limit the longest result has 309 digits, a point, 60 decimals and a sign, 371
    // characters in all. It fits the array of 380, so the error code needs no look.
    if (decimals > kMostDecimals) decimals = kMostDecimals;
    return std::to_chars(text, text + kLongestReal, value, std::chars_format::fixed, decimals).ptr;
}

} // namespace

String::String(float value, int decimals, bool trim) : String() {
    char text[kLongestReal];
    AssignReal(text, WriteReal(text, value, decimals), trim);
}

String::String(double value, int decimals, bool trim) : String() {
    char text[kLongestReal];
    AssignReal(text, WriteReal(text, value, decimals), trim);
}

const String& String::Empty() {
    static constexpr String empty;
    return empty;
}

String String::FromUtf8(const char* text, int length) {
    if (!text) return String();
    return DecodeUtf8(text, length < 0 ? static_cast<int>(strlen(text)) : length,
                      BadBytes::Replaced);
}

String String::Mid(unsigned start, unsigned count) const {
    const unsigned length = static_cast<unsigned>(Length());
    if (start >= length) return String();
    // Subtracting avoids start + count, which would wrap round for the default count. Mid(4) of
    // six units takes 2.
    if (count > length - start) count = length - start;
    // The count can equal the length only when start is 0, so the buffer can be shared.
    if (count == length) return *this;
    return String(TextRef(Chars() + start, static_cast<int>(count)));
}

String String::DeepCopy() const {
    return buffer_->references < 0 ? *this : String(TextRef(*this));
}

int String::Find(TextRef text, int from) const {
    if (from < 0) from = 0;
    // An empty text is found where the search begins, even at the very end.
    if (text.length == 0) return from <= Length() ? from : -1;
    const WChar* units = Chars();
    // Negative when the text sought is the longer one; the loop then does not run.
    const int last = Length() - text.length;
    for (int i = from; i <= last; ++i) {
        if (units[i] == text.units[0] &&
            memcmp(units + i, text.units, text.length * sizeof(WChar)) == 0)
            return i;
    }
    return -1;
}

int String::FindFirst(WChar unit, int from) const {
    const WChar* units = Chars();
    for (int i = from < 0 ? 0 : from; i < Length(); ++i) {
        if (units[i] == unit) return i;
    }
    return -1;
}

int String::FindLast(WChar unit) const {
    const WChar* units = Chars();
    // Runs down to -1 when the unit is absent, which is the answer wanted.
    int i = Length() - 1;
    while (i >= 0 && units[i] != unit)
        --i;
    return i;
}

bool String::StartsWith(TextRef text) const {
    return text.length <= Length() && memcmp(Chars(), text.units, text.length * sizeof(WChar)) == 0;
}

bool String::EndsWith(TextRef text) const {
    return text.length <= Length() &&
           memcmp(end() - text.length, text.units, text.length * sizeof(WChar)) == 0;
}

uint32_t String::ComputeHash() const {
    uint32_t hash = 0;
    for (const WChar unit : *this)
        hash = hash * 31 + unit;
    // Must give the same value as ConstantText, or operator== would tell equal texts apart by
    // their hashes. "ab" gives 97 * 31 + 98 + 1 = 3106. A sum that wraps to 0 counts as not
    // computed and is worked out again each time.
    ++hash;
    // Constants are not written to.
    if (buffer_->references > 0) buffer_->hash = hash;
    return hash;
}

int64_t String::ToInt64() const {
    const NumberText number(*this);
    int64_t value = 0;
    // On an error from_chars leaves value alone: text without a number gives 0, and too large a
    // number gets the limit on its own side.
    if (std::from_chars(number.text, number.last, value).ec == std::errc::result_out_of_range)
        return number.IsNegative() ? INT64_MIN : INT64_MAX;
    return value;
}

int String::ToInt() const {
    const int64_t value = ToInt64();
    if (value > INT_MAX) return INT_MAX;
    return value < INT_MIN ? INT_MIN : static_cast<int>(value);
}

double String::ToDouble() const {
    const NumberText number(*this);
    if (!number.StartsLikeNumber()) return 0;
    double value = 0;
    if (std::from_chars(number.text, number.last, value).ec != std::errc::result_out_of_range)
        return value;
    // from_chars reports too large and too small alike and stores nothing. strtod_l tells them
    // apart: 1e999 gives infinity, clamped to DBL_MAX, and 1e-999 gives 0. The "C" locale keeps
    // the point as decimal sign whatever the user's locale, and is made once.
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    return std::clamp(strtod_l(number.text, nullptr, plain), -DBL_MAX, DBL_MAX);
}

float String::ToFloat() const {
    // Clamped before the cast, since a double beyond the range of float has no defined conversion.
    return static_cast<float>(std::clamp<double>(ToDouble(), -FLT_MAX, FLT_MAX));
}

bool String::IsAllDigits() const {
    for (const WChar unit : *this) {
        if (!IsDigitChar(unit)) return false;
    }
    return true;
}

bool String::IsAlphanumeric() const {
    for (const WChar unit : *this) {
        if (!IsDigitChar(unit) && !IsLetterChar(unit)) return false;
    }
    return true;
}

bool String::HasEastAsianCharacter() const {
    for (const WChar unit : *this) {
        if (IsEastAsianWide(unit)) return true;
    }
    return false;
}

String String::Replace(TextRef search, TextRef replacement) const {
    int found = search.length ? Find(search) : -1;
    if (found < 0) return *this;
    String result;
    int copied = 0;
    // The search goes on in the original text behind the last find, so replacements are not
    // searched: "a" to "aa" turns "aba" into "aabaa".
    for (; found >= 0; found = Find(search, copied)) {
        result += TextRef(Chars() + copied, found - copied);
        result += replacement;
        copied = found + search.length;
    }
    result += TextRef(Chars() + copied, Length() - copied);
    return result;
}

// The same buffer is shared when nothing changes.
template <typename Change>
String String::Mapped(Change change) const {
    const WChar* units = Chars();
    int i = 0;
    // Passes over the units that stay as they are. For "abC" in lower case i stops at 2, two units
    // are copied and the third is mapped. `change` sees that unit twice, so it must give the same
    // answer both times.
    while (i < Length() && change(units[i]) == units[i])
        ++i;
    if (i == Length()) return *this;
    String result;
    WChar* out = result.Allocate(Length());
    memcpy(out, units, i * sizeof(WChar));
    for (; i < Length(); ++i)
        out[i] = change(units[i]);
    return result;
}

template <typename Drops>
String String::Without(Drops drops) const {
    const WChar* units = Chars();
    int kept = 0;
    while (kept < Length() && !drops(units[kept]))
        ++kept;
    if (kept == Length()) return *this;
    String result(TextRef(units, kept));
    // The unit at `kept` is the first one to drop, so the loop starts behind it.
    for (int i = kept + 1; i < Length(); ++i) {
        if (!drops(units[i])) result += units[i];
    }
    return result;
}

String String::Replace(WChar from, WChar to) const {
    return Mapped([=](WChar unit) { return unit == from ? to : unit; });
}
String String::ToLower() const {
    return Mapped(ToLowerChar);
}
String String::ToUpper() const {
    return Mapped(ToUpperChar);
}
String String::RemoveChar(WChar unit) const {
    return Without([=](WChar each) { return each == unit; });
}
String String::RemoveWhiteSpace() const {
    return Without(IsSpaceChar);
}

String String::Trimmed() const {
    int first = 0;
    int last = Length();
    while (first < last && IsSpaceChar(Chars()[first]))
        ++first;
    // In a text of blanks first has reached last already, and Mid answers the empty text.
    while (last > first && IsSpaceChar(Chars()[last - 1]))
        --last;
    return Mid(static_cast<unsigned>(first), static_cast<unsigned>(last - first));
}

namespace {

String& AppName() {
    // Made at the first call, so start-up code elsewhere can use it in any order.
    static String name = u"No Application Name"_s;
    return name;
}

} // namespace

void String::SetAppName(const String& name) {
    // A copy of its own, so that the name kept here shares no plain count with a caller on another
    // thread.
    AppName() = name.DeepCopy();
}
String String::ReplaceAppName() const {
    return Replace(u"%app", AppName());
}

// Answers where `extra` more units go; the length is set, the units are the caller's to write.
// `old` takes the buffer that this text leaves, since the units to be appended may lie in it.
WChar* String::MakeRoom(int extra, String& old) {
    const int length = Length();
    // Keeps length, extra and spare together within an int; subtracting keeps the test itself from
    // overflowing.
    if (extra > INT_MAX / 4 - length) throw std::bad_alloc();
    const bool unshared = buffer_->references == 1;
    if (!unshared || buffer_->capacity < length + extra) {
        // Half as much again, so that building a text bit by bit stays linear.
        const int spare = unshared && length / 2 > extra ? length / 2 : extra;
        String grown;
        grown.buffer_ = NewBuffer(length, RoundedCapacity(length + spare));
        memcpy(grown.Units(), Chars(), length * sizeof(WChar));
        Swap(grown);
        old.Swap(grown);
    }
    buffer_->length = length + extra;
    buffer_->hash = 0;
    Units()[length + extra] = 0;
    return Units() + length;
}

String& String::operator+=(TextRef text) {
    if (text.length <= 0) return *this;
    // Must outlive the memcpy: in s += s the units are read from the buffer that s has just left.
    String old;
    WChar* room = MakeRoom(text.length, old);
    memcpy(room, text.units, text.length * sizeof(WChar));
    return *this;
}

String& String::operator+=(WChar unit) {
    const int length = buffer_->length;
    // The quick way for single units; a shared, constant or full buffer goes through MakeRoom
    // below.
    if (buffer_->references == 1 && length < buffer_->capacity) {
        buffer_->length = length + 1;
        buffer_->hash = 0;
        Units()[length] = unit;
        Units()[length + 1] = 0;
        return *this;
    }
    return *this += TextRef(&unit, 1);
}

void String::Reserve(int capacity) {
    // A shared or constant buffer is replaced even when it is large enough, as += could not write
    // into it.
    if (buffer_->references == 1 && buffer_->capacity >= capacity) return;
    String fresh;
    fresh.buffer_ = NewBuffer(Length(), RoundedCapacity(capacity > Length() ? capacity : Length()));
    memcpy(fresh.Units(), Chars(), Length() * sizeof(WChar));
    Swap(fresh);
}

bool String::EqualsNoCase(TextRef text) const {
    // Case is compared unit against unit, so texts of different lengths cannot be equal.
    if (text.length != Length()) return false;
    for (int i = 0; i < text.length; ++i) {
        const WChar a = Chars()[i];
        const WChar b = text.units[i];
        if (a != b && ToLowerChar(a) != ToLowerChar(b)) return false;
    }
    return true;
}
