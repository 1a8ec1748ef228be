#pragma once

#include <cstdint>
#include <cstring>

#include "core/text/chars.h"

class AnsiString;
class ResId;
class String;
class StringList;

// The head of a String's buffer. The units and a closing zero follow it in memory.
struct StringBuffer {
    int32_t references; // negative: a constant, never counted, written or freed
    uint32_t hash;      // 0: not computed yet
    int32_t length;     // in units
    int32_t capacity;   // in units, without the closing zero
};

// A constant buffer, complete with its hash at compile time. Made by u"..."_s.
template <int N>
struct ConstantText {
    StringBuffer head;
    WChar units[N];

    constexpr ConstantText(const WChar (&text)[N]) : head{-1, 0, N - 1, N - 1}, units{} {
        for (int i = 0; i < N; ++i)
            units[i] = text[i];
        for (int i = 0; i < N - 1; ++i)
            head.hash = head.hash * 31 + text[i];
        ++head.hash;
    }
};

inline constexpr ConstantText<1> kEmptyText{u""};

// A text that a function only reads: a String or zero-terminated units, taken without a copy.
// For parameters; it does not keep the text alive.
struct TextRef {
    const WChar* units;
    int length;

    TextRef(const String& text);
    TextRef(const WChar* text) : units(text ? text : kEmptyText.units), length(WStrLength(text)) {}
    TextRef(const WChar* text, int count) : units(text), length(count) {}
};

// UTF-16 text behind one pointer. Copies share the buffer and count it with a plain integer, so a
// String and its copies stay on one thread; give another thread a DeepCopy. Constants (u"..."_s and
// the empty text) are not counted and may be used everywhere.
//
// Positions and lengths are in units. A search answers -1 when there is nothing to find.
class String {
public:
    constexpr String() : buffer_(const_cast<StringBuffer*>(&kEmptyText.head)) {}
    constexpr String(const String& other) : buffer_(other.buffer_) {
        if (buffer_->references > 0) ++buffer_->references;
    }
    constexpr String(String&& other) noexcept : buffer_(other.buffer_) {
        other.buffer_ = const_cast<StringBuffer*>(&kEmptyText.head);
    }
    explicit constexpr String(const StringBuffer& constant)
        : buffer_(const_cast<StringBuffer*>(&constant)) {}

    // A null pointer gives the empty text; length -1 means up to the zero.
    String(const WChar* text);
    String(const WChar* text, int length);
    explicit String(TextRef text);
    explicit String(WChar unit, int count = 1);
    // 8-bit text up to the zero; the code pages are those of AnsiString.
    explicit String(const char* text, int codePage = 0);
    explicit String(const AnsiString& text, int codePage = 0);

    // Decimal text of a number. String(5003) is "5003"; String(ResId(5003)) is a resource's text.
    explicit String(int value);
    explicit String(unsigned value);
    explicit String(long value);
    explicit String(unsigned long value);
    explicit String(long long value) : String(static_cast<long>(value)) {}
    // Fixed-point text; decimals -1 gives as many as the number needs. `trim` drops trailing zeros
    // after the point, and then the point.
    String(float value, int decimals, bool trim);
    String(double value, int decimals, bool trim);
    explicit String(bool) = delete;
    explicit String(char, int = 1) = delete;
    explicit String(wchar_t, int = 1) = delete;

    // The text of a resource; "%1", "%2" ... stand for the arguments. Empty when it is missing.
    String(const ResId& id);
    String(const ResId& id, const String& first);
    String(const ResId& id, const String& first, const String& second);
    String(const ResId& id, const StringList& arguments);

    constexpr ~String() {
        if (buffer_->references > 0 && --buffer_->references == 0) Free(buffer_);
    }
    constexpr String& operator=(const String& other) {
        String copy(other);
        Swap(copy);
        return *this;
    }
    constexpr String& operator=(String&& other) noexcept {
        Swap(other);
        return *this;
    }

    static const String& Empty();
    static String ConstructFromChars(const WChar* text, int length) { return String(text, length); }
    static String FromInt(int64_t value) { return String(static_cast<long>(value)); }
    static String FromReal(float value, int decimals, bool trim) { return {value, decimals, trim}; }
    static String FromReal(double value, int decimals, bool trim) {
        return {value, decimals, trim};
    }
    // Bytes that are no UTF-8 become U+FFFD. Length -1 means up to the zero.
    static String FromUtf8(const char* text, int length = -1);

    int Length() const { return buffer_->length; }
    bool IsEmpty() const { return buffer_->length == 0; }
    bool IsNotEmpty() const { return buffer_->length != 0; }
    const WChar* Chars() const { return reinterpret_cast<const WChar*>(buffer_ + 1); }
    const WChar* begin() const { return Chars(); }
    const WChar* end() const { return Chars() + Length(); }
    // 0 at or past the end.
    WChar At(unsigned index) const {
        return index < static_cast<unsigned>(buffer_->length) ? Chars()[index] : u'\0';
    }
    WChar Last() const { return At(static_cast<unsigned>(Length() - 1)); }
    String First(int count) const { return Mid(0, count > 0 ? static_cast<unsigned>(count) : 0); }
    // Unsigned: a start past the end gives the empty text, and a count of -1 all the rest.
    String Mid(unsigned start, unsigned count = 0xFFFFFFFF) const;
    String DeepCopy() const;

    int Find(TextRef text, int from = 0) const;
    int FindFirst(WChar unit, int from = 0) const;
    int FindLast(WChar unit) const;
    bool Contains(TextRef text) const { return Find(text) >= 0; }
    bool StartsWith(TextRef text) const;
    bool EndsWith(TextRef text) const;

    // h = h * 31 + unit over all units, plus 1.
    uint32_t Hash() const { return buffer_->hash ? buffer_->hash : ComputeHash(); }

    // The number at the start of the text: blanks, a sign and digits; 0 when there is none. Values
    // out of range give the nearest limit.
    int ToInt() const;
    int64_t ToInt64() const;
    float ToFloat() const;
    double ToDouble() const;
    // True for the empty text, as IsAlphanumeric is.
    bool IsAllDigits() const;
    bool IsAlphanumeric() const;
    bool HasEastAsianCharacter() const;

    // These answer a changed copy. An empty search text changes nothing.
    String Replace(TextRef search, TextRef replacement) const;
    String Replace(WChar from, WChar to) const;
    String RemoveChar(WChar unit) const;
    String RemoveWhiteSpace() const;
    String Trimmed() const;
    String ToLower() const;
    String ToUpper() const;

    // Puts the application's name for every "%app".
    String ReplaceAppName() const;
    static void SetAppName(const String& name);

    String& operator+=(TextRef text);
    String& operator+=(WChar unit);
    String& operator+=(int) = delete;
    // Makes room for a text that += will build up to this length.
    void Reserve(int capacity);

    bool Equals(TextRef text) const {
        return text.length == Length() &&
               memcmp(text.units, Chars(), text.length * sizeof(WChar)) == 0;
    }
    // Case is ignored unit by unit, the same way in every locale.
    bool EqualsNoCase(TextRef text) const;
    // By unit value. Negative, 0 or positive.
    int Compare(TextRef text) const {
        return WStrCompare(Chars(), Length(), text.units, text.length);
    }

    constexpr void Swap(String& other) {
        StringBuffer* const buffer = buffer_;
        buffer_ = other.buffer_;
        other.buffer_ = buffer;
    }

private:
    friend bool operator==(const String& a, const String& b);

    static void Free(StringBuffer* buffer);
    WChar* Units() { return reinterpret_cast<WChar*>(buffer_ + 1); }
    uint32_t ComputeHash() const;
    // A new buffer of that length, its units not set yet.
    WChar* Allocate(int length);
    WChar* MakeRoom(int extra, String& old);
    void AssignDecimal(uint64_t magnitude, bool negative);
    void AssignReal(const char* first, const char* last, bool trim);
    template <typename Change>
    String Mapped(Change change) const;
    template <typename Drops>
    String Without(Drops drops) const;

    StringBuffer* buffer_;
};

inline TextRef::TextRef(const String& text) : units(text.Chars()), length(text.Length()) {}

// u"pen.stem"_s: a constant that needs no memory and exists before any start-up code runs. Write
// `inline constexpr String kPenStem = u"pen.stem"_s;` in a header.
template <ConstantText Text>
constexpr String operator""_s() {
    return String(Text.head);
}

inline bool operator==(const String& a, const String& b) {
    const StringBuffer& x = *a.buffer_;
    const StringBuffer& y = *b.buffer_;
    if (&x == &y) return true;
    if (x.length != y.length || (x.hash != y.hash && x.hash && y.hash)) return false;
    return memcmp(a.Chars(), b.Chars(), x.length * sizeof(WChar)) == 0;
}

// Against a literal most comparisons end at the length. Right for a buffer that is not full, too.
template <int N>
inline bool operator==(const String& a, const WChar (&b)[N]) {
    const int length = a.Length();
    return length < N && b[length] == 0 && memcmp(a.Chars(), b, length * sizeof(WChar)) == 0;
}

template <typename T>
inline constexpr bool kIsTextPointer = false;
template <>
inline constexpr bool kIsTextPointer<const WChar*> = true;
template <>
inline constexpr bool kIsTextPointer<WChar*> = true;

template <typename T>
requires kIsTextPointer<T>
inline bool operator==(const String& a, const T& b) {
    return a.Equals(TextRef(b));
}

inline bool operator<(const String& a, const String& b) {
    return a.Compare(b) < 0;
}

inline String operator+(String a, TextRef b) {
    a += b;
    return a;
}
inline String operator+(String a, WChar b) {
    a += b;
    return a;
}
inline String operator+(const WChar* a, const String& b) {
    return String(a) + TextRef(b);
}
inline String operator+(WChar a, const String& b) {
    return String(a) + TextRef(b);
}
String operator+(const String&, int) = delete;

// So that a String can be the key of the standard hash containers.
namespace std {
template <typename T>
struct hash;
template <>
struct hash<String> {
    size_t operator()(const String& text) const noexcept { return text.Hash(); }
};
} // namespace std
