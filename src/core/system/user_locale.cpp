/*
 * Answers from two sources: codes are cut out of the environment variables' text, while month
 * names and dates come from a locale object handed to each C library call. The two can disagree,
 * since the variables may name a locale that is not installed. A lookup that finds nothing gives
 * an empty String.
 */
#include "core/system/user_locale.h"

#include <langinfo.h>
#include <locale.h>

#include <cctype>
#include <cstdlib>
#include <initializer_list>

#include "core/text/ansi_string.h"

namespace {

// The environment's locale, or the neutral one when it is not installed.
locale_t GetUserLocale() {
    // Built on first use and kept until the process ends.
    static const locale_t locale = [] {
        const locale_t user = newlocale(LC_ALL_MASK, "", nullptr);
        return user ? user : newlocale(LC_ALL_MASK, "C", nullptr);
    }();
    return locale;
}

// "en_US.UTF-8". From the variables themselves, since a locale can be asked for that is not
// installed.
const char* FindLocaleName(const char* category) {
    // LC_ALL overrides the category, which overrides LANG. A variable that is set but empty counts
    // as unset.
    for (const char* const variable : {"LC_ALL", category, "LANG"}) {
        const char* const value = getenv(variable);
        if (value && *value) return value;
    }
    return "";
}

String Format(const char* format, time_t time) {
    constexpr int kLongest = 100;
    char text[4 * kLongest];
    tm parts{};
    if (!localtime_r(&time, &parts)) return String();
    // The length is 0 when the text does not fit, and the result is then empty.
    const size_t length = strftime_l(text, sizeof text, format, &parts, GetUserLocale());
    return String(AnsiString(text, static_cast<int>(length)), -1).First(kLongest);
}

} // namespace

String UserLocale::GetMonthName(int month) {
    if (month < 1 || month > 12) return String();
    return String(nl_langinfo_l(MON_1 + month - 1, GetUserLocale()), -1);
}

String UserLocale::GetCountryCode() {
    const char* const country = strchr(FindLocaleName("LC_PAPER"), '_');
    // "en_US.UTF-8" leaves "_US.UTF-8", from which "US" is taken. "C" has no underscore and gives
    // nothing.
    return country && strlen(country) >= 3 ? String(AnsiString(country + 1, 2)) : String();
}

String UserLocale::GetLanguageCode() {
    const char* const name = FindLocaleName("LC_MESSAGES");
    // A letter in third place means a longer word: "ja" and "ja_JP" give "ja", but "POSIX" gives
    // nothing.
    return strlen(name) == 2 || (strlen(name) > 2 && !isalpha(name[2]))
               ? String(AnsiString(name, 2))
               : String();
}

bool IsLetterPaperCountry() {
    const String country = UserLocale::GetCountryCode();
    return country == u"US" || country == u"CA";
}

String FormatDateWithLocale(DateStyle style, time_t time) {
    switch (style) {
    case DateStyle::Short:
        return Format("%x", time);
    case DateStyle::Long:
        // The "-" drops the padding, so the fifth is "5" and not "05".
        return Format("%A, %-d %B %Y", time);
    case DateStyle::ShortWithTime:
        return Format("%x %H:%M", time);
    case DateStyle::LongWithTime:
        return Format("%A, %-d %B %Y %H:%M", time);
    }
    return String();
}

String FormatTimeWithLocale(TimeStyle style, time_t time) {
    return Format(style == TimeStyle::Full ? "%X" : "%H:%M", time);
}
