// Order and kinds of characters, and what the user's locale says.

#include "platform/base.h"

#include <algorithm>
#include <locale.h>
#include <string>
#include <string_view>
#include <wctype.h>

#include "core/system/user_locale.h"
#include "core/text/chars.h"

namespace {

// The plain letters of U+00DF to U+017F.
constexpr std::string_view kBaseLetters =
    "saaaaaaaceeeeiiiidnooooo\xF7ouuuuyty"
    "aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiiiiijjkkkllllllllllnnnnnnnnnoooooooo"
    "rrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzzs";
// The first entry of kBaseLetters belongs to this unit and each later one to the next, so an entry
// added or dropped would shift all that follow.
constexpr WCHAR kFirstAccented = 0x00DF;

// U+00E9 has index 10 and gives e. The division sign U+00F7 stands for itself in the table; the
// cast to unsigned char keeps it from turning negative where char is signed. Expects a small
// letter, as the table has no capitals before U+00DF.
WCHAR BaseLetter(WCHAR lower) {
    const size_t index = static_cast<size_t>(lower) - kFirstAccented;
    return lower >= kFirstAccented && index < kBaseLetters.size()
               ? static_cast<unsigned char>(kBaseLetters[index])
               : lower;
}

// Signs come before digits, and these before letters.
int Weight(WCHAR unit) {
    // The group sits above the 16 bits of the unit and so outweighs it: a hyphen weighs 45, the
    // digit 9 65536 + 57 = 65593, and b or B 131072 + 98 = 131170.
    const WCHAR letter = BaseLetter(ToLowerChar(unit));
    const int group = IsLetterChar(letter) ? 2 : IsDigitChar(letter) ? 1 : 0;
    return group << 16 | letter;
}

// Keeps the accent that Weight drops, but not the case.
int LowerUnit(WCHAR unit) {
    return ToLowerChar(unit);
}

// 0 for a unit that is its own small form, signs and digits included, and 1 for a capital.
int SmallFirst(WCHAR unit) {
    return unit == ToLowerChar(unit) ? 0 : 1;
}

// The first unequal pair decides. If there is none, the shorter text comes first, and 0 means
// equal under this weighing.
template <typename Weigh>
int Compare(std::u16string_view first, std::u16string_view second, Weigh weigh) {
    const size_t common = std::min(first.size(), second.size());
    for (size_t i = 0; i < common; ++i)
        if (const int difference = weigh(first[i]) - weigh(second[i]); difference != 0)
            return difference;
    return static_cast<int>(first.size()) - static_cast<int>(second.size());
}

// A negative length runs up to the zero, which is not part of the view.
std::u16string_view View(const WCHAR* text, int length) {
    return {text, static_cast<size_t>(length < 0 ? WStrLength(text) : length)};
}

struct Country {
    const WCHAR* code;
    const WCHAR* name;
};

constexpr Country kCountries[] = {
    {u"AR", u"Argentina"},      {u"AT", u"Austria"},     {u"AU", u"Australia"},
    {u"BE", u"Belgium"},        {u"BG", u"Bulgaria"},    {u"BR", u"Brazil"},
    {u"CA", u"Canada"},         {u"CH", u"Switzerland"}, {u"CL", u"Chile"},
    {u"CN", u"China"},          {u"CO", u"Colombia"},    {u"CZ", u"Czech Republic"},
    {u"DE", u"Germany"},        {u"DK", u"Denmark"},     {u"EE", u"Estonia"},
    {u"ES", u"Spain"},          {u"FI", u"Finland"},     {u"FR", u"France"},
    {u"GB", u"United Kingdom"}, {u"GR", u"Greece"},      {u"HK", u"Hong Kong"},
    {u"HR", u"Croatia"},        {u"HU", u"Hungary"},     {u"IE", u"Ireland"},
    {u"IL", u"Israel"},         {u"IN", u"India"},       {u"IS", u"Iceland"},
    {u"IT", u"Italy"},          {u"JP", u"Japan"},       {u"KR", u"Korea"},
    {u"LT", u"Lithuania"},      {u"LU", u"Luxembourg"},  {u"LV", u"Latvia"},
    {u"MX", u"Mexico"},         {u"NL", u"Netherlands"}, {u"NO", u"Norway"},
    {u"NZ", u"New Zealand"},    {u"PE", u"Peru"},        {u"PH", u"Philippines"},
    {u"PL", u"Poland"},         {u"PT", u"Portugal"},    {u"RO", u"Romania"},
    {u"RS", u"Serbia"},         {u"RU", u"Russia"},      {u"SE", u"Sweden"},
    {u"SG", u"Singapore"},      {u"SI", u"Slovenia"},    {u"SK", u"Slovakia"},
    {u"TR", u"Turkey"},         {u"TW", u"Taiwan"},      {u"UA", u"Ukraine"},
    {u"US", u"United States"},  {u"VE", u"Venezuela"},   {u"ZA", u"South Africa"},
};

// Where the session names no country, it is the United States.
std::u16string CountryName() {
    const String code = UserLocale::GetCountryCode();
    const Country* found = std::ranges::find_if(
        kCountries, [&](const Country& country) { return code == country.code; });
    return found != std::end(kCountries) ? found->name : u"United States";
}

// An empty text means that the kind is not known, which GetLocaleInfo reports as a failure. Month
// kinds count on from 0x0038, so 0x0038 is month 1 and 0x0043 month 12.
std::u16string LocaleText(DWORD kind) {
    if (kind >= LOCALE_SMONTHNAME1 && kind < LOCALE_SMONTHNAME1 + 12)
        return UserLocale::GetMonthName(static_cast<int>(kind - LOCALE_SMONTHNAME1) + 1).Chars();
    if (kind == LOCALE_SENGCOUNTRY) return CountryName();
    if (kind == LOCALE_IDEFAULTANSICODEPAGE) return u"1252";
    return {};
}

WORD CharacterClass(WCHAR unit) {
    // A fixed locale, made at the first call and kept, so the classes do not change with the
    // user's settings.
    static const locale_t everywhere = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    struct Class {
        int (*test)(wint_t, locale_t);
        WORD bit;
    };
    static constexpr Class kClasses[] = {
        {iswupper_l, C1_UPPER}, {iswlower_l, C1_LOWER},   {iswdigit_l, C1_DIGIT},
        {iswspace_l, C1_SPACE}, {iswpunct_l, C1_PUNCT},   {iswcntrl_l, C1_CNTRL},
        {iswblank_l, C1_BLANK}, {iswxdigit_l, C1_XDIGIT}, {iswalpha_l, C1_ALPHA},
    };
    // The no-break space gets its bits here, because the library's tests may not count it as a
    // space.
    int bits = unit == 0x00A0 ? C1_SPACE | C1_BLANK : 0;
    // The bits add up: A is a capital, a hexadecimal digit and a letter, 0x0001 | 0x0080 | 0x0100
    // = 0x0181.
    for (const Class& each : kClasses)
        if (each.test(unit, everywhere)) bits |= each.bit;
    return static_cast<WORD>(bits);
}

} // namespace

int CompareString(DWORD, DWORD flags, const WCHAR* first, int firstLength, const WCHAR* second,
                  int secondLength) {
    if (!first || !second) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    const std::u16string_view a = View(first, firstLength);
    const std::u16string_view b = View(second, secondLength);
    // Each pass runs only when the one before found no difference, so an accent counts only
    // between texts with the same base letters, and case only when the accents agree too. "cote"
    // and "côte" tie at first, then o (0x6F) comes before ô (0xF4). "Cote" and "cote" tie twice,
    // then the capital goes last; with NORM_IGNORECASE they are equal.
    int difference = Compare(a, b, Weight);
    if (difference == 0) difference = Compare(a, b, LowerUnit);
    if (difference == 0 && !(flags & NORM_IGNORECASE)) difference = Compare(a, b, SmallFirst);
    // Equal is 2 and not 0, as 0 is the answer for a failure.
    return difference < 0 ? CSTR_LESS_THAN : difference > 0 ? CSTR_GREATER_THAN : CSTR_EQUAL;
}

BOOL GetStringType(DWORD kind, const WCHAR* text, int length, WORD* classes) {
    if (kind != CT_CTYPE1 || !text) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    // Writes one word for each unit, so classes needs room for as many; with a negative length the
    // closing zero gets none.
    std::ranges::transform(View(text, length), classes, CharacterClass);
    return TRUE;
}

int GetLocaleInfo(DWORD, DWORD kind, WCHAR* text, int capacity) {
    const std::u16string found = LocaleText(kind);
    // Counts the zero: "1252" gives 5, which is also the answer to a query with capacity 0.
    const int size = static_cast<int>(found.size()) + 1;
    if (found.empty() || (capacity != 0 && size > capacity)) {
        SetLastError(found.empty() ? ERROR_INVALID_PARAMETER : ERROR_INSUFFICIENT_BUFFER);
        return 0;
    }
    if (capacity != 0) std::copy_n(found.c_str(), size, text);
    return size;
}
