#pragma once

#include <ctime>

#include "core/text/utf16_string.h"

// The user's language and country, from the environment. The C library's own locale is never
// changed: numbers in files would change with it.
namespace UserLocale {

// Month 1 to 12 in the user's language.
String GetMonthName(int month);
// Two capital letters, such as "US"; empty when the environment names no country.
String GetCountryCode();
// Two small letters, such as "ja"; empty when the environment names no language.
String GetLanguageCode();

} // namespace UserLocale

// True where paper comes in Letter size: the United States and Canada.
bool IsLetterPaperCountry();

enum class DateStyle { Short, Long, ShortWithTime, LongWithTime };
enum class TimeStyle { Full, HoursAndMinutes };
// In local time.
String FormatDateWithLocale(DateStyle style, time_t time);
String FormatTimeWithLocale(TimeStyle style, time_t time);
